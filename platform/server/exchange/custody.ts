// What the house keeps for everybody: each of its bookings moves units and is written down in the same step.
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { waitingIn } from './corporate-register.ts';
import { addUnits, freeUnits } from './wallets.ts';

/** Holds what is in nobody's own account. */
export const CUSTODY = 'house:custody';
export const CUSTODY_ACCOUNT = 'S-000001';

export const custodyTables = `
  create table custody_journal (no integer primary key autoincrement, at integer not null, reference text not null, symbol text not null,
    source text not null, destination text not null, quantity text not null);`;

export const receivedFromCustody = 'create index custody_journal_received on custody_journal (destination, symbol);';

const ISSUER = 'issuer:';
/** Where units come from that did not exist before, and go when they end. */
export const issuedBy = (issuer: string): string => ISSUER + issuer;
/** Nothing when a party of the journal is somebody who holds units. */
export const issuerIn = (party: string): string | undefined => {
  if (party.startsWith(ISSUER)) return party.slice(ISSUER.length);
  return party === 'issue' ? 'Issue' : undefined;
};

/** Who is paid for a security's units: everybody but its keeper, and whoever their shares wait for. All else in custody is nobody's. */
export const paidHolders = (
  database: Database,
  { symbol, keeper }: { symbol: string; keeper: string },
): { owner: string; units: string }[] => [
  ...rows<{ owner: string; units: string }>(
    database,
    `select owner, units from exchange_holdings where symbol = ? and owner not in (?, ?) and units <> '0'`,
    symbol,
    keeper,
    CUSTODY,
  ),
  ...waitingIn(database, symbol).map(({ purse, units }) => ({ owner: purse, units: decimalText(units) })),
];

/** What lies in custody, waits for nobody and is not on offer. */
export function unclaimedUnits(database: Database, symbol: string): bigint {
  const waiting = waitingIn(database, symbol).reduce((sum, { units }) => sum + units, 0n);
  const free = freeUnits(database, CUSTODY, symbol) - waiting;
  return free > 0n ? free : 0n;
}

/** All that somebody ever received from custody. */
export const receivedUnits = (database: Database, owner: string, symbol: string): bigint =>
  rows<{ quantity: string }>(database, 'select quantity from custody_journal where destination = ? and symbol = ?', owner, symbol).reduce(
    (sum, { quantity }) => sum + decimal(quantity),
    0n,
  );

/** Who was given just so many last, by hand. */
export const allocatedTo = (database: Database, symbol: string, units: bigint): string | undefined =>
  row<{ destination: string }>(
    database,
    'select destination from custody_journal where symbol = ? and source = ? and reference = ? and quantity = ? order by no desc limit 1',
    ...[symbol, CUSTODY, ALLOCATION, decimalText(units)],
  )?.destination;

/** Staff's booking to somebody by hand. */
export const ALLOCATION = 'Allocation';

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
