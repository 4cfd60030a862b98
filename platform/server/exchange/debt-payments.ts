// What debt pays by itself on the days of its sheet: coupons, and at the end its redemption. The money comes from the trading cash of
// whoever keeps its record. What that does not cover stays due until it does.
import { decimal, decimalText, roundTo, times } from '#exchange/rules/decimal.ts';
import { type Database, inOneStep, row, rows, run } from '../base/database.ts';
import { bookCustody, CUSTODY, issuedBy, paidHolders } from './custody.ts';
import { couponsBetween } from './interest.ts';
import { allSecurities, dayOf, isDebt, type Security, securityOf } from './securities.ts';
import { addCash, freeCash, unitsOf } from './wallets.ts';

/** Until which day it is known what debt has to pay. */
export const debtColumn = `
  alter table exchange_securities add column paid_until text not null default '';
  update exchange_securities set paid_until = date('now');`;

const REDEMPTION = 'redemption';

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

function payOut(database: Database, { no, symbol, kind, total }: Due, at: number): void {
  const { keeper, currency, terms } = securityOf(database, symbol);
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

/** Pays whatever has fallen due by now, as far as it is covered. */
export function payDebt(database: Database, at = Date.now()): void {
  const today = dayOf(at);
  inOneStep(database, () => {
    if (row(database, `select 1 from exchange_securities where paid_until < ? and status in ('listed', 'halted')`, today)) {
      for (const security of allSecurities(database)) {
        if (isDebt(security.kind) && security.status !== 'matured' && startOf(database, security.symbol) < today)
          lookAt(database, security, today);
      }
      run(database, 'update exchange_securities set paid_until = ?1 where paid_until < ?1', today);
    }
    const due = `select no, symbol, kind, total from exchange_actions where status = 'due' order by no`;
    for (const one of rows<Due>(database, due)) payOut(database, one, at);
  });
}
