// Who owns which money and securities at the exchange. What an open order needs is held: it is there, but not free.
import { cutTo, decimal, decimalText, ONE, times } from '#exchange/rules/decimal.ts';
import { pledgedUnits } from '../bank/cards/pledges.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { servicesOf } from '../base/services.ts';
import { companyInTrade } from './corporate-register.ts';

export const walletTables = `
  create table exchange_cash (owner text not null, currency text not null, balance text not null, primary key (owner, currency)) without rowid;
  create table exchange_holdings (owner text not null, symbol text not null, units text not null, primary key (owner, symbol)) without rowid;
  create index exchange_holders on exchange_holdings (symbol);`;

export const cashOf = (database: Database, owner: string, currency: string): bigint =>
  decimal(
    row<{ balance: string }>(database, 'select balance from exchange_cash where owner = ? and currency = ?', owner, currency)?.balance ??
      '0',
  );

export const unitsOf = (database: Database, owner: string, symbol: string): bigint =>
  decimal(
    row<{ units: string }>(database, 'select units from exchange_holdings where owner = ? and symbol = ?', owner, symbol)?.units ?? '0',
  );

/** The symbols of what somebody has. */
export const holdingsOf = (database: Database, owner: string): string[] =>
  rows<{ symbol: string }>(database, `select symbol from exchange_holdings where owner = ? and units <> '0' order by symbol`, owner).map(
    ({ symbol }) => symbol,
  );

const cashOfAll = (database: Database, owner: string): { currency: string; balance: string }[] =>
  rows(database, "select currency, balance from exchange_cash where owner = ? and balance <> '0'", owner);

/** What would be nobody's if its owner went. */
export function keptAtExchange(database: Database, owner: string): string {
  if (holdingsOf(database, owner).length > 0) return 'securities';
  if (cashOfAll(database, owner).some(({ balance }) => cutTo(decimal(balance), 2) > 0n)) return 'trading cash';
  const due = `select 1 from exchange_action_shares join exchange_actions on no = action where owner = ? and status = 'due'`;
  if (row(database, due, owner)) return 'money due from securities';
  return row(database, `select 1 from exchange_listings where keeper = ? and not ${IS_UNUSED}`, owner) ? 'a listing at the exchange' : '';
}
const IS_UNUSED = `(status in ('draft', 'returned', 'withdrawn')
  or exists (select 1 from exchange_securities as ended where ended.listing = exchange_listings.id and ended.status = 'matured' and ended.units = '0'))`;

/** What nobody has seen goes with its keeper, and less than a cent, which nobody can pay out, passes to the house. */
export function leaveExchange(database: Database, owner: string, house: string): void {
  run(database, `delete from exchange_listings where keeper = ? and ${IS_UNUSED}`, owner);
  for (const { currency, balance } of cashOfAll(database, owner)) addCash(database, house, currency, decimal(balance));
  run(database, 'delete from exchange_cash where owner = ?', owner);
}

/** Whatever went wrong before: nobody ever has less than nothing. */
function atLeastNothing(value: bigint, owner: string, what: string): string {
  if (value < 0n) throw new Error(`${owner} would owe ${what}`);
  return decimalText(value);
}

export function addCash(database: Database, owner: string, currency: string, change: bigint): void {
  const balance = atLeastNothing(cashOf(database, owner, currency) + change, owner, currency);
  run(
    database,
    'insert into exchange_cash values (?, ?, ?) on conflict do update set balance = excluded.balance',
    owner,
    currency,
    balance,
  );
}

export function addUnits(database: Database, owner: string, symbol: string, change: bigint): void {
  const units = atLeastNothing(unitsOf(database, owner, symbol) + change, owner, symbol);
  run(database, 'insert into exchange_holdings values (?, ?, ?) on conflict do update set units = excluded.units', owner, symbol, units);
  const company = companyInTrade(database, symbol);
  if (company) servicesOf(database).corporateRegister?.holdingsChanged(company, new Map([[owner, decimal(units) / ONE]]));
}

/** Everybody's, for a register that begins to follow them. */
export function tellHoldings(database: Database): void {
  const companies = `select symbol from exchange_securities where kind = 'share' and listing is not null`;
  for (const { symbol } of rows<{ symbol: string }>(database, companies)) {
    const company = companyInTrade(database, symbol);
    if (!company) continue;
    const held = rows<{ owner: string; units: string }>(database, 'select owner, units from exchange_holdings where symbol = ?', symbol);
    servicesOf(database).corporateRegister!.holdingsChanged(
      company,
      new Map(held.map(({ owner, units }) => [owner, decimal(units) / ONE])),
    );
  }
}

/** What open orders hold: money by `unit`, which is what each unit of an order to buy may cost at most. */
function heldCash(database: Database, owner: string, currency: string): bigint {
  return rows<{ unit: string; remaining: string }>(
    database,
    `select unit, remaining from exchange_orders join exchange_securities using (symbol)
     where owner = ? and exchange_orders.status = 'open' and side = 'buy' and currency = ?`,
    owner,
    currency,
  ).reduce((sum, { unit, remaining }) => sum + times(decimal(unit), decimal(remaining)), 0n);
}

/** What open orders to sell hold, and what is pledged at the bank. */
function heldUnits(database: Database, owner: string, symbol: string): bigint {
  const pledged = pledgedUnits(database, owner, symbol);
  return rows<{ remaining: string }>(
    database,
    `select remaining from exchange_orders where owner = ? and status = 'open' and side = 'sell' and symbol = ?`,
    owner,
    symbol,
  ).reduce((sum, { remaining }) => sum + decimal(remaining), pledged);
}

/** What somebody's open orders hold of each security. */
export function offeredUnits(database: Database, owner: string): ReadonlyMap<string, bigint> {
  const offered = new Map<string, bigint>();
  const orders = rows<{ symbol: string; remaining: string }>(
    database,
    `select symbol, remaining from exchange_orders where owner = ? and status = 'open' and side = 'sell'`,
    owner,
  );
  for (const { symbol, remaining } of orders) offered.set(symbol, (offered.get(symbol) ?? 0n) + decimal(remaining));
  return offered;
}

/** Interest on debt grows from day to day, and with it what a waiting order needs: what is free never goes below nothing. */
export function freeCash(database: Database, owner: string, currency: string): bigint {
  const free = cashOf(database, owner, currency) - heldCash(database, owner, currency);
  return free > 0n ? free : 0n;
}

export const freeUnits = (database: Database, owner: string, symbol: string): bigint =>
  unitsOf(database, owner, symbol) - heldUnits(database, owner, symbol);
