// Digital assets that are pledged for a card's credit. They lie in the holder's securities account, whose keeper says what it is worth.
import type { PledgeableAsset } from '#bank/rules/records.ts';
import { decimal, decimalText, typedDecimal } from '#exchange/rules/decimal.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { servicesOf } from '../../base/services.ts';

export const pledgeTables = `
  create table bank_pledges (credit text primary key references bank_credits (id), owner text not null, symbol text not null, units text not null);
  create index bank_pledges_of_owner on bank_pledges (owner, symbol);`;

/** What units that somebody owns and may sell are worth in a currency, in cents; refused when they have not so many. */
export type ValueOfPledge = (owner: string, symbol: string, units: bigint, currency: string) => number;

declare module '../../base/services.ts' {
  interface Services {
    /** The keeper of securities accounts. */
    pledges: {
      value: ValueOfPledge;
      /** What somebody could pledge. */
      free(owner: string): PledgeableAsset[];
    };
  }
}

/** Nobody sells these until the credit has ended. */
export const pledgedUnits = (database: Database, owner: string, symbol: string): bigint =>
  rows<{ units: string }>(database, 'select units from bank_pledges where owner = ? and symbol = ?', owner, symbol).reduce(
    (sum, { units }) => sum + decimal(units),
    0n,
  );

/** The same by symbol. */
export function allPledgedUnits(database: Database, owner: string): Map<string, bigint> {
  const pledged = new Map<string, bigint>();
  for (const { symbol, units } of rows<{ symbol: string; units: string }>(
    database,
    'select symbol, units from bank_pledges where owner = ?',
    owner,
  ))
    pledged.set(symbol, (pledged.get(symbol) ?? 0n) + decimal(units));
  return pledged;
}

const PLACES = 8;

interface Pledge {
  owner: string;
  symbol: string;
  units: bigint;
}

/** Reads what staff typed, with what it is worth. */
export function pledgeOf(
  database: Database,
  owner: string,
  typed: { symbol: string; units: string },
  currency: string,
): Pledge & { worth: number } {
  const units = typedDecimal(typed.units, PLACES) ?? refuse(400, 'Enter the units such as 0.25', { field: 'units' });
  const symbol = typed.symbol.trim().toUpperCase();
  const { value } = servicesOf(database).pledges ?? refuse(503, 'The securities accounts are not available');
  return { owner, symbol, units, worth: value(owner, symbol, units, currency) };
}

export const pledge = (database: Database, credit: string, { owner, symbol, units }: Pledge): number =>
  run(database, 'insert into bank_pledges values (?, ?, ?, ?)', credit, owner, symbol, decimalText(units));

export const isPledgedFor = (database: Database, credit: string): boolean =>
  !!row(database, 'select 1 from bank_pledges where credit = ?', credit);

export const freePledge = (database: Database, credit: string): number =>
  run(database, 'delete from bank_pledges where credit = ?', credit);
