// A member's account at the exchange, and payments between it and the member's accounts at the bank.
import type { MiddlewareHandler } from 'hono';
import { accountRef } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import { cutTo, decimal, decimalText, roundTo, times } from '#exchange/rules/decimal.ts';
import type {
  ExchangeWallet,
  OrderOutcome,
  Side,
  WalletMovement,
  WalletOrder,
  WalletPosition,
  WalletTrade,
  XchgMember,
} from '#exchange/rules/records.ts';
import { fmt as figure } from '#exchange/rules/values.ts';
import { accountOf, accountsOf } from '../bank/accounts.ts';
import { balanceOf, book } from '../bank/book.ts';
import { allPledgedUnits } from '../bank/cards/pledges.ts';
import { amountOf } from '../bank/fields.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { kept, keptWhile } from '../base/data/kept.ts';
import { type Person, signedIn } from '../base/people/sessions.ts';
import type { Asked, AskedWith, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answeredBefore } from '../base/requests/once.ts';
import { servicesOf } from '../base/services.ts';
import { ownMailbox } from '../mail/mailboxes.ts';
import { actionsOf } from './actions.ts';
import { allSecurities, assetClass, costOf, isDebt, priceNow, priceText, type Security, shortNameOf } from './securities.ts';
import { ticketsOf } from './tickets.ts';
import { addCash, freeCash, offeredUnits } from './wallets.ts';

export const paymentTables = `
  create table exchange_accounts (no integer primary key autoincrement, owner text not null unique);
  create table exchange_payments (
    no integer primary key autoincrement, owner text not null, kind text not null, account text not null, amount text not null,
    currency text not null, at integer not null);
  create index exchange_payments_of_owner on exchange_payments (owner, no);`;

export const ME = '/marketplace/api/xchg/me';

declare module '../base/services.ts' {
  interface Services {
    /** Each room that keeps something valuable for members says whether it does for one. */
    keepers: ((person: string) => boolean)[];
  }
}
export function whoeverHas(database: Database, has: (person: string) => boolean): void {
  servicesOf(database).keepers ??= [];
  servicesOf(database).keepers?.push(has);
}

/** Who has a mailbox of their own is a registered member, and may trade. Without one they still reach what is theirs here. */
export const isRegistered = ({ database }: Platform, { id }: Person): boolean =>
  !!ownMailbox(database, id) || !!securitiesAccountOf(database, id) || !!servicesOf(database).keepers?.some((has) => has(id));

export function requireRegistered(platform: Platform, person: Person, otherwise = 'Only a registered user trades here.'): void {
  if (!isRegistered(platform, person)) refuse(403, otherwise);
}

/** The same before every route of an area. At an address without one nobody was let in, and nothing answers. */
export const registeredOnly =
  (platform: Platform, otherwise?: string): MiddlewareHandler<AskedWith> =>
  async (asked, next) => {
    const person: Person | undefined = asked.get('person');
    if (person) requireRegistered(platform, person, otherwise);
    await next();
  };

/** The exchange is administered with the administrator's session that a device holds beside the member's. */
export const administers = (asked: Asked, platform: Platform): boolean => !!signedIn(asked, platform, 'admin')?.isAdmin;

/** Whoever trades all day finds the whole day in the evening. */
const SHOWN = 1000;
const orderNo = (no: number): string => `4-${no}`;
const timeText = (at: number): string => new Date(at).toISOString();

interface OrderRow {
  no: number;
  symbol: string;
  side: Side;
  type: 'limit' | 'market';
  price: number | null;
  units: string;
  remaining: string;
  status: string;
  reason: string;
  at: number;
  closed_at: number | null;
}

function ordersOf(database: Database, owner: string, isOpen: boolean): WalletOrder[] {
  return rows<OrderRow>(
    database,
    `select no, symbol, side, type, price, units, remaining, status, reason, at, closed_at from exchange_orders
     where owner = ? and status ${isOpen ? '=' : '<>'} 'open' order by ${isOpen ? 'no' : 'closed_at'} desc limit ${SHOWN}`,
    owner,
  ).map(({ no, price, units, remaining, status, reason, at, closed_at, ...order }) => ({
    id: String(no),
    no: orderNo(no),
    ...order,
    price: price === null ? '' : priceText(price),
    qty: units,
    filled: decimalText(decimal(units) - decimal(remaining)),
    at: timeText(at),
    ...(isOpen ? { remaining } : { status, reason, closedAt: timeText(closed_at ?? at) }),
  }));
}

/** What a security's price says whoever has it. A record of a security never changes: another price is a new one. */
const pricesOf = new WeakMap<Security, { price: string; last: string; cost: bigint }>();

function pricedBy(security: Security): { price: string; last: string; cost: bigint } {
  const known = pricesOf.get(security);
  if (known) return known;
  const price = priceNow(security);
  const last = security.last === null ? '' : priceText(security.last);
  const found = { price: decimalText(price, 2), last, cost: costOf(security, price, 0n) };
  pricesOf.set(security, found);
  return found;
}

function positionOf(owner: string, account: string, security: Security, units: string, held: bigint): WalletPosition {
  const { symbol, kind, currency, decimals, terms, keeper } = security;
  const { price, last, cost } = pricedBy(security);
  const amount = decimal(units);
  return {
    symbol,
    account,
    name: terms.name,
    shortName: shortNameOf(terms),
    isin: terms.isin ?? '',
    cusip: terms.cusip ?? '',
    kind,
    assetClass: assetClass(kind),
    currency,
    network: terms.network ?? '',
    decimals,
    ...(isDebt(kind) && { nominal: terms.nominal, quotedIn: 'percent' }),
    price,
    last,
    qty: units,
    available: held === 0n ? units : decimalText(amount - held),
    value: decimalText(roundTo(times(cost, amount), 2), 2),
    keeper: keeper === owner,
  };
}

/** Where a member's securities lie. It is opened once. */
export function openSecuritiesAccount(database: Database, owner: string): void {
  run(database, 'insert into exchange_accounts (owner) values (?) on conflict do nothing', owner);
}

/** Empty until one is opened. */
export function securitiesAccountOf(database: Database, owner: string): string {
  const found = row<{ no: number }>(database, 'select no from exchange_accounts where owner = ?', owner);
  return found ? `S-${100_000 + found.no}` : '';
}

function tradesOf(database: Database, owner: string): WalletTrade[] {
  return rows<{
    no: number;
    symbol: string;
    price: number;
    units: string;
    worth: string;
    accrued: string;
    buyer: string;
    at: number;
    currency: string;
  }>(
    database,
    `select no, symbol, price, exchange_trades.units, worth, accrued, buyer, at, currency
     from exchange_trades join exchange_securities using (symbol)
     where no in (select no from exchange_trades where buyer = ?1 union select no from exchange_trades where seller = ?1)
     order by at desc, no desc limit ${SHOWN}`,
    owner,
  ).map(({ no, price, units, worth, accrued, buyer, at, ...trade }) => ({
    no: String(no),
    ...trade,
    side: buyer === owner ? 'buy' : 'sell',
    price: priceText(price),
    qty: units,
    value: decimalText(roundTo(decimal(worth), 2), 2),
    accrued: decimalText(roundTo(decimal(accrued), 2), 2),
    total: decimalText(roundTo(decimal(worth) + decimal(accrued), 2), 2),
    at: timeText(at),
  }));
}

/** Each trade changes an order of both sides. */
const ordersMark = (database: Database, owner: string): string =>
  String(row<{ count: number }>(database, 'select count from exchange_order_changes where owner = ?', owner)?.count ?? 0);

function walletOf(database: Database, owner: string): ExchangeWallet {
  // As one row: each row that leaves the database costs more than it takes to find it.
  const { held } = row<{ held: string }>(
    database,
    `select json_group_object(symbol, units) as held from exchange_holdings where owner = ? and units <> '0'`,
    owner,
  )!;
  const holdings = new Map(Object.entries(JSON.parse(held) as Record<string, string>));
  const { open, history, trades, offered } = keptWhile(database, `orders of ${owner}`, ordersMark(database, owner), () => ({
    open: ordersOf(database, owner, true),
    history: ordersOf(database, owner, false),
    trades: tradesOf(database, owner),
    offered: offeredUnits(database, owner),
  }));
  const pledged = allPledgedUnits(database, owner);
  const heldOf = (symbol: string): bigint => (offered.get(symbol) ?? 0n) + (pledged.get(symbol) ?? 0n);
  const securities = kept(database, 'securities', () => allSecurities(database));
  const account = securitiesAccountOf(database, owner);
  return {
    securitiesAccount: account,
    cash: rows<{ currency: string; balance: string }>(
      database,
      'select currency, balance from exchange_cash where owner = ? order by currency',
      owner,
    ).map(({ currency, balance }) => ({ currency, balance, available: decimalText(freeCash(database, owner, currency)) })),
    positions: securities
      .filter(({ symbol }) => holdings.has(symbol))
      .map((security) => positionOf(owner, account, security, holdings.get(security.symbol)!, heldOf(security.symbol))),
    open,
    history,
    trades,
    movements: rows<Omit<WalletMovement, 'at'> & { at: number }>(
      database,
      `select kind, account, amount, currency, 'booked' as status, at from exchange_payments where owner = ? order by no desc limit ${SHOWN}`,
      owner,
    ).map((movement) => ({ ...movement, at: timeText(movement.at) })),
    listings: securities
      .filter(({ keeper }) => keeper === owner)
      .map(({ symbol, kind, status, currency, terms }) => ({ symbol, name: terms.name, kind, status, currency })),
    actions: kept(database, `actions of ${owner}`, () => actionsOf(database, owner)),
  };
}

export function memberOf(asked: Asked, platform: Platform): XchgMember {
  const { database } = platform;
  const person = asked.get('person');
  const member = { signedIn: true, name: person.name, admin: administers(asked, platform) };
  if (!isRegistered(platform, person)) return { ...member, registered: false };
  const accounts = accountsOf(database, person.id).filter(({ status }) => status === 'active');
  return {
    ...member,
    registered: true,
    accounts: accounts.map(({ id, number, currency }) => ({ id, number, currency, balance: fmt(balanceOf(database, { id, currency })) })),
    wallet: walletOf(database, person.id),
    answered: answeredBefore<OrderOutcome>(database, person.id, `${ME}/`),
    tickets: ticketsOf(database, person.id),
    shares: servicesOf(database).corporateRegister!.sharesOf(person),
    crypto: { coins: [], transfers: [] },
  };
}

/** Pays whole cents from an account at the bank into the wallet, or back. */
export function pay(
  database: Database,
  owner: string,
  way: 'in' | 'out',
  wish: { account: string; amount: string },
  at = Date.now(),
): void {
  const account = accountOf(database, owner, wish.account) ?? refuse(404, 'Choose one of your accounts');
  if (account.status !== 'active') refuse(422, 'This account is blocked');
  const { currency } = account;
  const minor = amountOf(wish.amount, 'amount', 422);
  const amount = decimal(`${minor}e-2`);
  const own = accountRef(account.id);
  const isIn = way === 'in';
  if (!isIn) {
    const free = cutTo(freeCash(database, owner, currency), 2);
    if (amount > free) refuse(422, `Only ${currency} ${figure(decimalText(free), 2, 2)} are free`);
  }
  const payment = {
    ...(isIn ? { debit: own, credit: 'gl:xchg' } : { debit: 'gl:xchg', credit: own }),
    amount: minor,
    currency,
    text: isIn ? 'Into the trading wallet' : 'From the trading wallet',
    reference: 'ZUNT XCHG',
    takenBack: 'The customer pays this back in the trading wallet',
  };
  book(database, payment, { as: 'member', by: owner }, { at });
  addCash(database, owner, currency, isIn ? amount : -amount);
  run(
    database,
    'insert into exchange_payments (owner, kind, account, amount, currency, at) values (?, ?, ?, ?, ?, ?)',
    owner,
    way === 'in' ? 'deposit' : 'withdrawal',
    account.number,
    decimalText(amount, 2),
    currency,
    at,
  );
}
