// What the keeper of a security's record does for all who hold it: paying a dividend, issuing further units.
import { decimal, decimalText, MOST, times } from '#exchange/rules/decimal.ts';
import type { CorporateAction } from '#exchange/rules/records.ts';
import { fmt } from '#exchange/rules/values.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { companyInTrade } from './corporate-register.ts';
import { paidHolders } from './custody.ts';
import { dayOf, isDebt, type Security, securityOf } from './securities.ts';
import { typedFigure } from './typed.ts';
import { addCash, addUnits, freeCash } from './wallets.ts';

export const actionTables = `
  create table exchange_actions (
    no integer primary key autoincrement, symbol text not null references exchange_securities, kind text not null, date text not null,
    status text not null, total text, issued text);
  create table exchange_action_shares (
    action integer not null references exchange_actions, owner text not null, units text not null, amount text not null,
    primary key (action, owner)) without rowid;`;

function keptBy(database: Database, keeper: string, symbol: string): Security {
  const security = securityOf(database, symbol);
  // Whoever does not keep it learns no more than that.
  return security.keeper === keeper ? security : refuse(403, 'You do not keep the record of this security');
}

const newAction = (database: Database, symbol: string, kind: string, at: number, total: string | null, issued: string | null): number =>
  row<{ no: number }>(
    database,
    `insert into exchange_actions (symbol, kind, date, status, total, issued) values (?, ?, ?, 'done', ?, ?) returning no`,
    symbol,
    kind,
    dayOf(at),
    total,
    issued,
  )!.no;

/** The keeper pays everybody else who holds units; to pay oneself moves nothing. */
export function payDividend(database: Database, keeper: string, symbol: string, typed: string, at = Date.now()): void {
  const security = keptBy(database, keeper, symbol);
  const { currency, kind, terms } = security;
  if (isDebt(kind)) refuse(409, 'Debt pays coupons, not dividends');
  const perUnit = typedFigure(typed, { places: 4, wanted: 'Enter a dividend such as 0.50', field: 'perUnit' });
  const shares = paidHolders(database, security).map((holder) => ({ ...holder, amount: times(perUnit, decimal(holder.units)) }));
  const total = shares.reduce((sum, { amount }) => sum + amount, 0n);
  if (!total) refuse(409, 'Nobody else holds units yet');
  if (total > freeCash(database, keeper, currency)) {
    refuse(409, `${currency} ${fmt(decimalText(total), 2, 2)} are needed. Pay more into your trading wallet first.`);
  }
  const action = newAction(database, symbol, 'dividend', at, decimalText(total, 2), null);
  addCash(database, keeper, currency, -total);
  for (const { owner, units, amount } of shares) {
    addCash(database, owner, currency, amount);
    run(database, 'insert into exchange_action_shares values (?, ?, ?, ?)', action, owner, units, decimalText(amount, 2));
  }
  const paid: Security['terms'] = { ...terms, dividend: decimalText(perUnit, 2), exDividend: dayOf(at) };
  run(database, 'update exchange_securities set terms = ? where symbol = ?', JSON.stringify(paid), symbol);
}

export function issueUnits(database: Database, keeper: string, symbol: string, typed: string, at = Date.now()): void {
  const security = keptBy(database, keeper, symbol);
  if (security.status === 'matured') refuse(409, `${symbol} has matured`);
  const issued = typedFigure(typed, { places: 0, wanted: 'Enter a whole number of units', field: 'qty' });
  const units = decimal(security.units) + issued;
  if (units >= MOST) refuse(400, `A security has fewer than ${fmt(decimalText(MOST), 0, 0)} units`);
  run(database, 'update exchange_securities set units = ? where symbol = ?', decimalText(units), symbol);
  run(database, `update exchange_listings set data = json_set(data, '$.units', ?) where id = ?`, decimalText(units), security.listing);
  const company = companyInTrade(database, symbol);
  if (company) servicesOf(database).corporateRegister!.sharesIssued(company, decimalText(units));
  addUnits(database, keeper, symbol, issued);
  const action = newAction(database, symbol, 'issue', at, null, decimalText(issued));
  run(database, `insert into exchange_action_shares values (?, ?, ?, '')`, action, keeper, decimalText(issued));
}

/** What lay under a name of its own for shares that waited comes to whoever has them now, also what is still to be paid. */
export function takeOverPayments(database: Database, purse: string, owner: string): void {
  const lying = rows<{ currency: string; balance: string }>(database, 'select currency, balance from exchange_cash where owner = ?', purse);
  for (const { currency, balance } of lying) addCash(database, owner, currency, decimal(balance));
  run(database, 'delete from exchange_cash where owner = ?', purse);
  interface Share {
    action: number;
    units: string;
    amount: string;
  }
  const all = 'select action, units, amount from exchange_action_shares where owner = ?';
  const own = new Map(rows<Share>(database, all, owner).map((share) => [share.action, share]));
  for (const { action, units, amount } of rows<Share>(database, all, purse)) {
    const before = own.get(action);
    run(
      database,
      'insert or replace into exchange_action_shares values (?, ?, ?, ?)',
      action,
      owner,
      decimalText(decimal(units) + decimal(before?.units ?? '0')),
      decimalText(decimal(amount) + decimal(before?.amount || '0'), 2),
    );
  }
  run(database, 'delete from exchange_action_shares where owner = ?', purse);
}

/** Those of a member's securities, with what the member received. */
export function actionsOf(database: Database, owner: string): CorporateAction[] {
  return rows<Omit<CorporateAction, 'keeper'> & { keeper: number }>(
    database,
    `select symbol, one.kind, date, one.status, total, issued, currency, keeper = ?1 as keeper, share.units as qty, share.amount as mine
     from exchange_actions as one join exchange_securities using (symbol)
     left join exchange_action_shares as share on share.action = one.no and share.owner = ?1
     where keeper = ?1 or share.owner is not null order by one.no`,
    owner,
  ).map(({ keeper, ...action }) => ({ ...action, keeper: keeper === 1 }));
}
