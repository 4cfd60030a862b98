// What the exchange asks the corporate register, which stands on it: whose capital is still to be booked, and who holds a company's shares.

import type { CryptoHouse } from '#bank/rules/crypto-records.ts';
import { cutTo, decimal } from '#exchange/rules/decimal.ts';
import type { CustodyCompany } from '#exchange/rules/house-records.ts';
import type { CompanyShare } from '#exchange/rules/records.ts';
import { type Database, row } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';

/** What each shareholder of a company has when trading begins. Without an `owner`, or with an empty one, it waits in custody for them. */
export interface DistributedUnits {
  owner?: string;
  /** The shareholder in the corporate register. */
  holder?: string;
  name: string;
  shares: string;
  to: string;
}

/** A company whose shares trade, with how they were shared out. */
export interface CompanyInTrade {
  listing: string;
  parts: readonly DistributedUnits[];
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
  /** The shareholder with this address, if shares of the listing's company wait for them. */
  holderAt(listing: string, address: string): string | undefined;
  /** Staff have given a shareholder's part to somebody: it is theirs in the register too. */
  handedOver(listing: string, holder: string, owner: string): void;
  /** Its company can have another one. */
  listingWithdrawn(listing: string): void;
}

declare module '../base/services.ts' {
  interface Services {
    corporateRegister: CorporateRegister;
    /** The treasury's own digital assets, which the house's book tells too. */
    cryptoHouse?: () => CryptoHouse;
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

interface WaitingPart {
  listing: string;
  part: DistributedUnits;
  units: bigint;
  /** Under whose name the money lies that their shares have earned meanwhile. */
  purse: string;
}

/** What waits in custody, and for whom. Everybody who gives, takes, pays or counts what lies there asks here. */
export const waitingIn = (database: Database, symbol: string): WaitingPart[] => {
  const company = companyInTrade(database, symbol);
  return (company?.parts ?? [])
    .filter(({ owner }) => !owner)
    .map((part) => ({
      listing: company!.listing,
      part,
      units: cutTo(decimal(part.shares), 0),
      purse: `waiting:${company!.listing}:${part.holder ?? part.name}`,
    }))
    .filter(({ units }) => units > 0n);
};
