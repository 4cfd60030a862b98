// What the exchange tells about securities and a member's account. Prices, quantities and amounts travel as decimal texts.
import type { OrderTicket } from './broker-ticket.ts';
import type { ListingSettings } from './listing-records.ts';

/** A decimal text such as "100.0000", or a number; nothing where there is no value. */
export type Figure = string | number | null | undefined;
export type Side = 'buy' | 'sell';

export interface MarketEntry {
  symbol: string;
  name: string;
  shortName: string;
  issuer: string;
  isin: string;
  cusip: string;
  kind: string;
  assetClass: string;
  /** `listed`, `halted` or another word. */
  status: string;
  /** In per cent of the nominal for debt. */
  last: Figure;
  changePct: Figure;
  currency: string;
  quotedIn?: string;
  nominal?: Figure;
  decimals: number;
  network: string;
  ask?: Figure;
  refPrice?: Figure;
  code?: string;
  warehouse?: boolean;
}
export interface MarketsAnswer {
  markets: MarketEntry[];
}

export interface Instrument {
  symbol: string;
  kind: string;
  status: string;
  currency: string;
  name: string;
  issuer: string;
  units: Figure;
  decimals?: number;
  nominal?: Figure;
  couponRate?: Figure;
  couponsPerYear?: number;
  maturity?: string;
  redemption?: Figure;
  dayCount?: string;
  isin?: string;
  cfi?: string;
  spot?: Figure;
  network?: string;
  contract?: string;
  domicile?: string;
  sector?: string;
  listingId?: string;
}

export interface MarketSummary {
  last?: Figure;
  change?: Figure;
  changePct?: Figure;
  prevClose?: Figure;
  open?: Figure;
  bid?: Figure;
  bidQty?: Figure;
  ask?: Figure;
  askQty?: Figure;
  dayLow?: Figure;
  dayHigh?: Figure;
  yearLow?: Figure;
  yearHigh?: Figure;
  volume?: Figure;
  avgVolume?: Figure;
  marketCap?: Figure;
  accrued?: Figure;
  nextCoupon?: string;
  currentYield?: Figure;
  dividend?: Figure;
  dividendYield?: Figure;
  exDividend?: string;
}

export interface BookLevel {
  price: Figure;
  qty: Figure;
}
export interface FeedTrade {
  at: string;
  price: Figure;
  qty: Figure;
  side: Side;
}
export interface DailyCandle {
  /** The day, such as 2026-12-22. */
  d: string;
  o: Figure;
  h: Figure;
  l: Figure;
  c: Figure;
  v: Figure;
}

export interface CorporateAction {
  kind: string;
  date: string;
  status: string;
  /** The rest is there in a member's own view. */
  symbol?: string;
  qty?: Figure;
  issued?: Figure;
  mine?: Figure;
  keeper?: boolean;
  total?: Figure;
  currency?: string;
}

export interface InstrumentFeed {
  instrument: Instrument;
  summary: MarketSummary;
  /** Best levels first on both sides. */
  book: { bids: BookLevel[]; asks: BookLevel[] };
  /** Newest first. */
  trades: FeedTrade[];
  /** Oldest first, as the actions are. */
  candles: DailyCandle[];
  actions: CorporateAction[];
}

export interface BankingOffer {
  side: 'BUY' | 'SELL';
  price: Figure;
  /** Of each order. */
  quantity: Figure;
  orders: number;
}
interface BankingTrade {
  executed_at: string;
  price: Figure;
  quantity: Figure;
}
/** The bank's own book of a security that it trades for its customers. */
export interface BankingBook {
  offers: BankingOffer[];
  /** Newest first. */
  trades: BankingTrade[];
}

interface WalletCash {
  currency: string;
  balance: Figure;
  /** Free for orders. */
  available: Figure;
}
export interface WalletPosition {
  symbol: string;
  account: string;
  name: string;
  shortName: string;
  isin: string;
  cusip: string;
  kind: string;
  assetClass: string;
  currency: string;
  network: string;
  decimals: number;
  nominal?: Figure;
  price: Figure;
  quotedIn?: string;
  last: Figure;
  qty: Figure;
  /** Free to sell. */
  available: Figure;
  value: Figure;
  keeper: boolean;
}
export interface WalletOrder {
  id: string;
  no: string;
  symbol: string;
  side: Side;
  type: 'limit' | 'market';
  /** Empty for a market order. */
  price: Figure;
  qty: Figure;
  filled: Figure;
  at: string;
  /** What is left to fill, as the bank's screens read it. */
  remaining?: Figure;
  /** Of a closed order. */
  status?: string;
  reason?: string;
  closedAt?: string;
}
export interface WalletTrade {
  no: string;
  symbol: string;
  side: Side;
  price: Figure;
  qty: Figure;
  value: Figure;
  accrued: Figure;
  total: Figure;
  currency: string;
  at: string;
}
export interface WalletMovement {
  /** `deposit` into the wallet; anything else is a payment to the bank. */
  kind: string;
  account: string;
  amount: Figure;
  currency: string;
  status: string;
  at: string;
}
export interface KeptListing {
  symbol: string;
  name: string;
  kind: string;
  status: string;
  currency: string;
}
export interface ExchangeWallet {
  securitiesAccount: string;
  cash: WalletCash[];
  positions: WalletPosition[];
  open: WalletOrder[];
  history: WalletOrder[];
  trades: WalletTrade[];
  movements: WalletMovement[];
  listings: KeptListing[];
  actions: CorporateAction[];
}

export interface XchgMember {
  signedIn: boolean;
  registered: boolean;
  name?: string;
  admin?: boolean;
  /** The member's bank accounts, to pay in from and out to. */
  accounts?: { id: string; number: string; currency: string; balance: string }[];
  wallet?: ExchangeWallet;
  /** What the member sent and was carried out, by its request id; an order with what became of it. */
  answered?: Record<string, OrderOutcome | null>;
  tickets?: OrderTicket[];
  shares?: CompanyShare[];
  crypto?: { coins: unknown[]; transfers: unknown[] };
}
/** Shares of a company in the corporate register, held under one of the member's addresses. */
export interface CompanyShare {
  /** Where the exchange keeps them; empty while they stand in the register alone. */
  account: string;
  /** The company's number. */
  no: string;
  name: string;
  isin: string;
  kind: string;
  shares: string;
  currency: string;
  nominal: string;
  value: string;
}
export interface OrderOutcome {
  /** `filled`, `open`, `cancelled` or another closing word. */
  status: string;
  filled: Figure;
  /** Why the rest was not filled. */
  reason: string;
}
export type OrderAnswer = XchgMember & OrderOutcome;

export interface ExchangeAdminView {
  counts: { wallets: number; open: number; today: number; trades: number };
  instruments: {
    symbol: string;
    kind: string;
    issuer: string;
    keeperName: string;
    units: Figure;
    holders: number;
    open: number;
    status: string;
  }[];
  listings: {
    listings: {
      no: number;
      symbol: string;
      name: string;
      kind: string;
      keeperName: string;
      status: string;
      updatedAt: string;
    }[];
    keepers: { name: string; email: string; acceptedAt: string }[];
    counsel: { profileId: string; name: string; email: string; addedAt: string }[];
  };
  due: { kind: string; symbol: string; date: string; total: Figure }[];
}

/** What the trading screen's page says of itself. */
export interface MarketPageConfig {
  signedIn: boolean;
  symbol: string;
  /** Only `true` hands bonds, notes, certificates of deposit, shares and funds to the bank. */
  banking: boolean;
  debtKinds: string[];
  kinds: Record<string, string>;
  listing: ListingSettings;
  world: { title: string; symbols: unknown[] }[];
}
