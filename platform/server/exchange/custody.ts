// What the house keeps for everybody: each of its bookings moves units and is written down in the same step.
import { decimalText } from '#exchange/rules/decimal.ts';
import { type Database, rows, run } from '../base/database.ts';
import { addUnits } from './wallets.ts';

/** Holds what is in nobody's own account. */
export const CUSTODY = 'house:custody';
export const CUSTODY_ACCOUNT = 'S-000001';

export const custodyTables = `
  create table custody_journal (no integer primary key autoincrement, at integer not null, reference text not null, symbol text not null,
    source text not null, destination text not null, quantity text not null);`;

const ISSUER = 'issuer:';
/** Where units come from that did not exist before, and go when they end. */
export const issuedBy = (issuer: string): string => ISSUER + issuer;
/** Nothing when a party of the journal is somebody who holds units. */
export const issuerIn = (party: string): string | undefined => {
  if (party.startsWith(ISSUER)) return party.slice(ISSUER.length);
  return party === 'issue' ? 'Issue' : undefined;
};

/** Who is paid for a security's units: everybody but its keeper. What lies in custody is in nobody's account. */
export const paidHolders = (
  database: Database,
  { symbol, keeper }: { symbol: string; keeper: string },
): { owner: string; units: string }[] =>
  rows(
    database,
    `select owner, units from exchange_holdings where symbol = ? and owner not in (?, ?) and units <> '0'`,
    symbol,
    keeper,
    CUSTODY,
  );

interface CustodyBooking {
  symbol: string;
  source: string;
  destination: string;
  units: bigint;
  reference: string;
}

/** The caller has it within one step with whatever else belongs to it. */
export function bookCustody(database: Database, { symbol, source, destination, units, reference }: CustodyBooking, at: number): void {
  if (issuerIn(source) === undefined) addUnits(database, source, symbol, -units);
  if (issuerIn(destination) === undefined) addUnits(database, destination, symbol, units);
  run(
    database,
    'insert into custody_journal (at, reference, symbol, source, destination, quantity) values (?, ?, ?, ?, ?, ?)',
    at,
    reference,
    symbol,
    source,
    destination,
    decimalText(units),
  );
}
