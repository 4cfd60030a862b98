// A member's account in digital assets, as the exchange's server tells of it. Amounts are decimal texts.
import type { CryptoCandle } from './candle-layout.ts';

export interface WalletCoin {
  /** The key of every action. */
  symbol: string;
  displaySymbol?: string;
  name: string;
  icon?: string;
  network?: string;
  balance: string;
  /** What was paid for it. */
  value: string;
  currency: string;
  /** Only of a tokenized security. */
  standard?: string;
  /** Only of the platform's own tokens: `ZGI` or `ZG`. */
  greens?: string;
}
interface WalletPosition {
  network: string;
  balance: string;
  value?: string;
  currency?: string;
}
export interface WalletAsset {
  id: string;
  symbol: string;
  name: string;
  networks: { network: string }[];
  positions: WalletPosition[];
}
export interface WalletActivity {
  at: string;
  /** `bought`, `sold`, `received`, `sent` or another word. */
  kind: string;
  symbol: string;
  quantity: string;
  /** What was paid or received for it, in `currency`. */
  fiatAmount?: string;
  rate?: string;
  currency?: string;
  fee?: string;
  status: string;
  transactionHash?: string;
  reference?: string;
}
export interface CryptoAccountState {
  account: { code: string };
  coins: WalletCoin[];
  wallet: { assets: WalletAsset[] };
  bindings: { network: string; address: string }[];
  activity: WalletActivity[];
  selectedAssets: { assetId: string; network: string }[];
}
export interface ReceivingAddress {
  network: string;
  address: string;
  /** A picture's address. */
  qr: string;
  payload?: string;
}
export interface ProviderAsset {
  id: string;
  symbol: string;
  name: string;
  networks: string[];
  /** For staff: whether members may add it. */
  accepted?: boolean;
}
export interface ProviderAnswer {
  assets: ProviderAsset[];
  total: number;
  /** For staff. */
  acceptedCount?: number;
}
export interface WalletPurchase {
  symbol: string;
  currency: string;
  fiatSpent: string;
  purchases: number;
}

export interface OutgoingTransfer {
  id: string;
  status: 'quoted' | 'authorized' | 'signed' | 'submitted' | 'confirmed' | 'failed';
  amount: string;
  symbol: string;
  network: string;
  recipient: string;
  /** `sponsored`: the treasury pays the network's fee. */
  feeMode: string;
  maximumNetworkFeeWei: string;
  actualNetworkFeeWei?: string;
  feeCurrency: string;
  transactionHash?: string;
  /** What the coins that left stood for in the sender's account. */
  bookValue?: string;
  error?: string;
}

export interface MarketBoard {
  at: string;
  catalogue: { symbol: string; name: string }[];
  assets: { id: string; symbol: string; rates: Record<string, number>; error?: string; at: string }[];
}
export interface WalletValues {
  assets: { id: string; quote: string; at: string; positions: { network: string; value: string }[] }[];
}
export interface MarketChart {
  candles: CryptoCandle[];
}

/** Only on these can something be sent. */
export const SENDING_NETWORKS = ['Ethereum', 'BNB Smart Chain', 'Polygon', 'Avalanche'];

// What the bank's staff read.
export interface RegisteredAsset {
  id: string;
  symbol: string;
  name: string;
  network: string;
  /** `listed`, `halted` or another word. */
  status: string;
  active: boolean;
}
export interface CryptoHouse {
  cryptoAssets: RegisteredAsset[];
  /** The treasury's own. */
  cryptoAccount: { coins: WalletCoin[]; transfers: { at: string; symbol: string; network: string; qty: string; hash: string }[] };
}
export interface StaffAccounts {
  accounts: { owner: string; name: string }[];
  selected?: CryptoAccountState & { owner: string; name: string; purchases: WalletPurchase[] };
  /** What the exchange trades. */
  markets: string[];
  /** On which an address that exists already can be assigned. */
  networks: { network: string }[];
}
export interface ActivatedNetwork {
  network: string;
  /** The token's contract or mint address there. */
  contract: string;
  enabled: boolean;
}
export interface ActivationEntry {
  id: string;
  symbol: string;
  name: string;
  ownAsset: boolean;
  networks: ActivatedNetwork[];
}
export interface CatalogueAsset {
  id: string;
  symbol: string;
  name: string;
  ownAsset: boolean;
  /** `security-token` or another word. */
  kind: string;
  /** Absent where the exchange has no market for it. */
  marketSymbol?: string;
  network?: string;
}
export interface CatalogueAnswer {
  assets: CatalogueAsset[];
  total: number;
  catalogueSource?: string;
}

/** On which a currency can be activated. */
export const NETWORKS = [
  'Bitcoin',
  'Ethereum',
  'Polygon',
  'Base',
  'Arbitrum',
  'Optimism',
  'Avalanche',
  'BNB Smart Chain',
  'Solana',
  'Tron',
];
