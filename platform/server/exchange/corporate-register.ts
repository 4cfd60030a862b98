// What the exchange asks the corporate register, which stands on it: whose capital is still to be booked, and who holds a company's shares.
import type { CustodyCompany } from '#exchange/rules/house-records.ts';
import type { CompanyShare } from '#exchange/rules/records.ts';
import { type Database, row } from '../base/database.ts';
import type { Person } from '../base/sessions.ts';

/** A company whose shares trade, with how they were shared out; what has no owner waits in custody for its holder. */
export interface CompanyInTrade {
  listing: string;
  parts: readonly { holder?: string; owner?: string }[];
}

interface CorporateRegister {
  toBook(): CustodyCompany[];
  /** Books the capital of one of them; refused when it has changed since `snapshot`. */
  book(id: string, snapshot: string, reference: string): void;
  sharesOf(person: Person): CompanyShare[];
  /** Somebody has more or fewer shares of a company than before; each with how many whole ones. */
  holdingsChanged(company: CompanyInTrade, holdings: ReadonlyMap<string, bigint>): void;
  /** The company has so many shares from now on. */
  sharesIssued(company: CompanyInTrade, shares: string): void;
}

declare module '../base/services.ts' {
  interface Services {
    corporateRegister: CorporateRegister;
  }
}

/** The company whose shares trade under a symbol, if they are one's. */
export function companyInTrade(database: Database, symbol: string): CompanyInTrade | undefined {
  const found = row<{ id: string; parts: string | null }>(
    database,
    `select id, json_extract(more, '$.distribution') as parts from exchange_securities join exchange_listings on id = listing
     where symbol = ? and exchange_securities.kind = 'share' and exchange_listings.status = 'live'`,
    symbol,
  );
  return found?.parts ? { listing: found.id, parts: JSON.parse(found.parts) as CompanyInTrade['parts'] } : undefined;
}
