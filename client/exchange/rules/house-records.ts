// What the bank's staff read of the exchange's house book: the securities it booked, what it keeps in custody, and members' order tickets.
import type { OrderTicket } from './broker-ticket.ts';

export interface HouseInstrument {
  symbol: string;
  name: string;
  shortName: string;
  assetClass: string;
  isin: string;
  cusip: string;
  wkn: string;
  commonCode: string;
  /** `listed`, `halted`, or `pending` while its units lie in custody and nobody trades them. */
  status: string;
  last: string;
  refPrice: string;
  units: string;
  holders: number;
}
interface CustodyPosition {
  account: string;
  symbol: string;
  shortName: string;
  isin: string;
  cusip: string;
  qty: string;
  available: string;
}
interface CustodyAllocation {
  at: string;
  symbol: string;
  shortName: string;
  holder: string;
  qty: string;
  back: boolean;
}
export interface LedgerAsset {
  symbol: string;
  issuer: string;
  issued: string;
  custody: string;
  /** In members' accounts. */
  allocated: string;
  /** Nothing is lost or made up while this is 0. */
  difference: string;
  correction?: CustodyCorrection;
}
/** Units that a registration left outside custody. */
export interface CustodyCorrection {
  /** Whose account they lie in. */
  name: string;
  qty: string;
  source: string;
  /** What staff looked at: it is sent back with the booking. */
  snapshot: string;
}
/** A registered company whose capital is still outside custody. */
export interface CustodyCompany {
  id: string;
  name: string;
  shares: string;
  currency: string;
  nominal: string;
  /** The first of them. */
  shareholders: { name: string; shares: string }[];
  shareholderCount: number;
  snapshot: string;
}
export interface LedgerEntry {
  at: string;
  reference: string;
  symbol: string;
  sourceName: string;
  destinationName: string;
  quantity: string;
}
export interface HouseBook {
  instruments: HouseInstrument[];
  tickets: OrderTicket[];
  custody: { account: string; positions: CustodyPosition[]; allocations: CustodyAllocation[] };
  custodyLedger: { assets: LedgerAsset[]; entries: LedgerEntry[] };
  custodyCompanies: CustodyCompany[];
  /** The symbol that was just booked. */
  listed?: string;
  /** What this person sent and was carried out, by its request id. */
  answered?: Record<string, unknown>;
}
