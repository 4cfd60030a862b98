// What debt pays by itself on the days of its sheet: coupons, and at the end its redemption. The money comes from the trading cash of
// whoever keeps its record. What that does not cover stays due until it does; for the house's own notes the bank sees to it.
import { decimal, decimalText, PLACES, roundTo, times } from '#exchange/rules/decimal.ts';
import { book } from '../bank/book.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { bookCustody, CUSTODY, issuedBy, paidHolders } from './custody.ts';
import { couponsBetween } from './interest.ts';
import { allSecurities, dayOf, isDebt, type Security, securityOf } from './securities.ts';
import { addCash, freeCash, unitsOf } from './wallets.ts';

/** Until which day it is known what debt has to pay. */
export const debtColumn = `
  alter table exchange_securities add column paid_until text not null default '';
  update exchange_securities set paid_until = date('now');`;

const REDEMPTION = 'redemption';
const CENT = 10n ** BigInt(PLACES - 2);

const startOf = (database: Database, symbol: string): string =>
  row<{ paid_until: string }>(database, 'select paid_until from exchange_securities where symbol = ?', symbol)!.paid_until;

/** Writes down who receives how much. */
function noteShares(database: Database, action: number, security: Security, perUnit: bigint): void {
  const holders = paidHolders(database, security).map((holder) => ({
    ...holder,
    amount: roundTo(times(perUnit, decimal(holder.units)), 2),
  }));
  for (const { owner, units, amount } of holders)
    run(database, 'insert into exchange_action_shares values (?, ?, ?, ?)', action, owner, units, decimalText(amount, 2));
  const total = holders.reduce((sum, { amount }) => sum + amount, 0n);
  run(database, 'update exchange_actions set total = ? where no = ?', decimalText(total, 2), action);
}

function fallDue(database: Database, security: Security, kind: string, day: string, perUnit: bigint): void {
  const { no } = row<{ no: number }>(
    database,
    `insert into exchange_actions (symbol, kind, date, status) values (?, ?, ?, 'due') returning no`,
    security.symbol,
    kind,
    day,
  )!;
  noteShares(database, no, security, perUnit);
}

function lookAt(database: Database, security: Security, today: string): void {
  const { symbol, terms } = security;
  for (const { day, amount } of couponsBetween(terms, startOf(database, symbol), today))
    if (amount) fallDue(database, security, 'coupon', day, amount);
  run(database, 'update exchange_securities set paid_until = ? where symbol = ?', today, symbol);
  if (!terms.maturity || terms.maturity > today) return;
  fallDue(database, security, REDEMPTION, terms.maturity, times(decimal(terms.nominal || '0'), decimal(terms.redemption || '100')) / 100n);
  run(database, `update exchange_securities set status = 'matured' where symbol = ?`, symbol);
  run(
    database,
    `update exchange_orders set status = 'cancelled', reason = ?, closed_at = ? where symbol = ? and status = 'open'`,
    `${symbol} has matured`,
    Date.parse(today),
    symbol,
  );
}

interface Due {
  no: number;
  symbol: string;
  kind: string;
  total: string;
}

/** The house's notes pay even when their buyers' money is used up: the bank puts in what the house's trading cash lacks. */
function fillUp(database: Database, currency: string, missing: bigint, symbol: string, at: number): void {
  if (missing <= 0n) return;
  const cents = Number((missing + CENT - 1n) / CENT);
  const text = `For what ${symbol} pays`;
  const takenBack = 'This has been paid to the holders';
  book(database, { debit: 'gl:house', credit: 'gl:xchg', amount: cents, currency, text, takenBack }, { as: 'bank' }, { at });
  addCash(database, CUSTODY, currency, BigInt(cents) * CENT);
}

function payOut(database: Database, { no, symbol, kind, total }: Due, at: number): void {
  const { keeper, currency, terms } = securityOf(database, symbol);
  // Interest was once counted before its start: nobody owes that.
  if (decimal(total) < 0n) {
    run(database, 'delete from exchange_action_shares where action = ?', no);
    run(database, 'delete from exchange_actions where no = ?', no);
    return;
  }
  if (keeper === CUSTODY) fillUp(database, currency, decimal(total) - freeCash(database, keeper, currency), symbol, at);
  if (decimal(total) > freeCash(database, keeper, currency)) return;
  addCash(database, keeper, currency, -decimal(total));
  for (const { owner, amount } of rows<{ owner: string; amount: string }>(
    database,
    'select owner, amount from exchange_action_shares where action = ?',
    no,
  ))
    addCash(database, owner, currency, decimal(amount));
  run(database, `update exchange_actions set status = 'done' where no = ?`, no);
  if (kind !== REDEMPTION) return;
  // Its units end with it, wherever they are.
  const units = unitsOf(database, CUSTODY, symbol);
  const end = { symbol, source: CUSTODY, destination: issuedBy(terms.issuer), units, reference: 'Redemption' };
  if (units) bookCustody(database, end, at);
  run(database, `update exchange_holdings set units = '0' where symbol = ?`, symbol);
  run(database, `update exchange_securities set units = '0' where symbol = ?`, symbol);
}

/** Notes who is owed what on a security until now, and whether it has matured. Whoever buys it afterwards has no part in that. */
export function noteDebt(database: Database, security: Security, at: number): void {
  const today = dayOf(at);
  const isDue = isDebt(security.kind) && security.status !== 'matured' && startOf(database, security.symbol) < today;
  if (isDue) lookAt(database, security, today);
}

/** Pays whatever has fallen due by now, as far as it is covered. Each is a step of its own: one that fails stays due, and stops no other. */
export function payDebt(database: Database, at = Date.now()): void {
  const alone = (name: string, work: () => void): void => {
    try {
      inOneStep(database, work);
    } catch (failure) {
      console.error(`What ${name} pays waits for its next try:`, failure);
    }
  };
  for (const security of allSecurities(database)) alone(security.symbol, () => noteDebt(database, security, at));
  const due = `select no, symbol, kind, total from exchange_actions where status = 'due' order by no`;
  for (const one of rows<Due>(database, due)) alone(one.symbol, () => payOut(database, one, at));
}
