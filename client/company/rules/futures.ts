// Contracts on commodities that a company defines: each trades in delivery months, which are settled and expire one by one.

/** As they are typed and sent. */
export interface FuturesTerms {
  commodity: string;
  unit: string;
  /** A lot, in units. */
  size: string;
  tick: string;
  reference: string;
  margin: string;
  settlement: string;
  location: string;
  quality: string;
}
export interface FuturesSeries {
  symbol: string;
  /** Such as `2027-03`. */
  month: string;
  status: string;
  /** The last day of trading. */
  lastDay: string;
  settle?: string;
  finalSettle?: string;
  last?: string;
  interest?: number;
}
export interface FuturesContract extends FuturesTerms {
  id: string;
  /** The symbol of all its months. */
  root: string;
  status: string;
  /** Why counsel returned it. */
  note?: string;
  series: FuturesSeries[];
}
export interface CompanyFutures {
  units: string[];
  contracts: FuturesContract[];
}

export const FUTURE_STATUS: Record<string, string> = {
  draft: 'Draft',
  review: 'With counsel',
  returned: 'Returned by counsel',
  live: 'Trading',
};

const OFFERED = 12;
const TICKED = [1, 2, 3];
const monthAfter = (now: Date, count: number): string =>
  new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + count)).toISOString().slice(0, 7);

/** The delivery months to choose from, and which of them are ticked at first. */
export function deliveryMonths(now: Date, contract?: Pick<FuturesContract, 'series'>): { months: string[]; ticked: string[] } {
  const next = Array.from({ length: OFFERED }, (_, count) => monthAfter(now, count));
  const ticked = contract ? contract.series.map(({ month }) => month) : TICKED.map((count) => monthAfter(now, count));
  return { months: [...new Set([...next, ...ticked])].sort(), ticked };
}

/** Five years on; after a leap day it is 1 March. */
export const usualMaturity = (now: Date): string =>
  new Date(Date.UTC(now.getUTCFullYear() + 5, now.getUTCMonth(), now.getUTCDate())).toISOString().slice(0, 10);
