// What the trading screen knows. Whoever changes it tells what changed, and the parts that show it draw themselves again.

import type { Interval } from './rules/candles.ts';
import { bankKind } from './rules/kinds.ts';
import type { ListingBankState } from './rules/listing-records.ts';
import type { BankingBook, ExchangeAdminView, InstrumentFeed, MarketEntry, MarketPageConfig, Side, XchgMember } from './rules/records.ts';

interface ReadFailure {
  error: string;
  status?: number;
}

interface MarketPageState {
  markets: MarketEntry[];
  /** What the last try to read the list said, where none has been read yet; nothing while the first try runs. */
  unavailable?: string;
  isRead: boolean;
  symbol: string;
  /** With the bank's picture laid over it where the bank trades the security. */
  data?: InstrumentFeed;
  banking?: BankingBook;
  bankingError?: string;
  me?: XchgMember;
  /** Why the account could not be read, where it never was. */
  meFailure?: string;
  side: Side;
  iv: Interval;
  filter: string;
  query: string;
  tab: string;
  admin?: ExchangeAdminView;
  listings?: ListingBankState | ReadFailure;
  openListing: string;
  /** The session can end, and begin again, while the page is open. */
  isSignedIn: boolean;
}

const WITHOUT_CONFIG: MarketPageConfig = {
  signedIn: false,
  symbol: '',
  banking: false,
  debtKinds: [],
  kinds: {},
  listing: { statuses: [], templates: {}, gateways: [], documents: [] },
  world: [],
};
export const config: MarketPageConfig = { ...WITHOUT_CONFIG };

const START = {
  markets: [],
  symbol: '',
  side: 'buy',
  iv: '1D',
  filter: 'all',
  query: '',
  tab: 'orders',
  openListing: '',
  isRead: false,
} as const;
export const state: MarketPageState = { ...START, markets: [], isSignedIn: false };

export function begin(read: Partial<MarketPageConfig>): void {
  Object.assign(config, WITHOUT_CONFIG, read);
  Object.assign(state, START, { markets: [], symbol: config.symbol || '', isSignedIn: config.signedIn });
}

/** Of the selected security, also while its figures are still to come: an order for it must not go to the exchange meanwhile. */
export function bankingSecurity(): boolean {
  const kind = state.data?.instrument.kind ?? state.markets.find(({ symbol }) => symbol === state.symbol)?.kind;
  return !!kind && bankKind(config, kind);
}
export const isDebt = (): boolean => !!state.data && config.debtKinds.includes(state.data.instrument.kind);
export const kindLabel = (kind: string): string => config.kinds[kind] ?? kind;
export const mayTrade = (): boolean => state.isSignedIn && !!state.me?.registered;

type Subject = 'markets' | 'selection' | 'instrument' | 'member' | 'listings' | 'admin' | 'signed-out';
const listeners = new Map<Subject, (() => void)[]>();

export const listen = (subject: Subject, draw: () => void): void => void listeners.set(subject, [...(listeners.get(subject) ?? []), draw]);

export function tell(subject: Subject): void {
  for (const draw of listeners.get(subject) ?? []) draw();
}
