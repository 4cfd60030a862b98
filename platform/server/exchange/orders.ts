// The order book. The best price comes first, and among equal prices the oldest order; a trade happens at the price of the order that
// waited. Money and securities change hands in the same step, or nothing happens.
import { cutTo, decimal, decimalText, ONE, PRICE_PLACES, times } from '#exchange/rules/decimal.ts';
import type { OrderOutcome, Side } from '#exchange/rules/records.ts';
import { qty } from '#exchange/rules/values.ts';
import { type Database, inOneStep, row, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { noteDebt } from './debt-payments.ts';
import { accruedOn, costOf, noteTrade, PRICE_UNIT, priceOf, type Security, securityOf, worthOf } from './securities.ts';
import { typedFigure } from './typed.ts';
import { addCash, addUnits, cashOf, freeCash, freeUnits } from './wallets.ts';

export const orderTables = `
  create table exchange_orders (
    no integer primary key autoincrement, owner text not null, symbol text not null references exchange_securities, side text not null,
    type text not null, price integer, unit text not null, units text not null, remaining text not null, status text not null,
    reason text not null default '', at integer not null, closed_at integer);
  create index exchange_book on exchange_orders (symbol, side, price, no) where status = 'open';
  create index exchange_orders_of_owner on exchange_orders (owner, status);
  create table exchange_trades (
    no integer primary key autoincrement, symbol text not null, price integer not null, units text not null, worth text not null,
    accrued text not null, side text not null, buyer text not null, seller text not null, at integer not null);
  create index exchange_trades_of_symbol on exchange_trades (symbol, no);
  create index exchange_trades_of_buyer on exchange_trades (buyer, no);
  create index exchange_trades_of_seller on exchange_trades (seller, no);
  create index exchange_trades_by_time on exchange_trades (at);`;

/** A number for each owner that goes up with every change of their orders: pages ask for these again and again. */
export const orderChanges = `
  create table exchange_order_changes (owner text primary key, count integer not null) without rowid;
  create trigger exchange_order_came after insert on exchange_orders begin
    insert into exchange_order_changes values (new.owner, 1) on conflict do update set count = count + 1; end;
  create trigger exchange_order_became after update on exchange_orders begin
    insert into exchange_order_changes values (new.owner, 1) on conflict do update set count = count + 1; end;
  create trigger exchange_order_left after delete on exchange_orders begin
    insert into exchange_order_changes values (old.owner, 1) on conflict do update set count = count + 1; end;`;

/** What somebody has on offer of one security, where they have many orders. */
export const ownOffers = `create index exchange_offers_of_owner on exchange_orders (owner, symbol) where status = 'open' and side = 'sell';`;

export interface OrderWish {
  symbol: string;
  side: Side;
  type: 'limit' | 'market';
  /** Only of a limit order. */
  price: string;
  qty: string;
}

interface Waiting {
  no: number;
  owner: string;
  price: number;
  remaining: string;
}

const NO_MORE = { buy: 'No more units on offer', sell: 'No more bids in the book' };

const bestOf = (database: Database, symbol: string, side: Side): Waiting | undefined =>
  row(
    database,
    `select no, owner, price, remaining from exchange_orders where symbol = ? and side = ? and status = 'open'
     order by price ${side === 'buy' ? 'desc' : 'asc'}, no limit 1`,
    symbol,
    side,
  );

function close(database: Database, no: number, status: string, reason: string, at: number): void {
  run(database, 'update exchange_orders set status = ?, reason = ?, closed_at = ? where no = ?', status, reason, at, no);
}

interface Fill {
  security: Security;
  price: number;
  units: bigint;
  accrued: bigint;
  side: Side;
  buyer: string;
  seller: string;
  at: number;
}

function settle(database: Database, { security, price, units, accrued, side, buyer, seller, at }: Fill): void {
  const { symbol, currency } = security;
  const worth = worthOf(security, priceOf(price), units);
  const interest = times(accrued, units);
  addCash(database, buyer, currency, -(worth + interest));
  addCash(database, seller, currency, worth + interest);
  addUnits(database, seller, symbol, -units);
  addUnits(database, buyer, symbol, units);
  run(
    database,
    'insert into exchange_trades (symbol, price, units, worth, accrued, side, buyer, seller, at) values (?, ?, ?, ?, ?, ?, ?, ?, ?)',
    symbol,
    price,
    decimalText(units),
    decimalText(worth),
    decimalText(interest),
    side,
    buyer,
    seller,
    at,
  );
  noteTrade(database, symbol, price, units, at);
}

interface Order {
  owner: string;
  security: Security;
  side: Side;
  units: bigint;
  /** None of a market order. */
  limit: bigint | undefined;
  accrued: bigint;
  /** What a buyer can spend. */
  money: bigint;
  at: number;
}

/** Said at the exchange and at the bank: both have it there. */
const notCovered = ({ currency }: Security): string => `Not covered by your free ${currency}. Pay into your trading cash under Portfolio.`;

function requireCovered(database: Database, { owner, security, side, units, limit, accrued, money }: Order): void {
  const { symbol } = security;
  if (side === 'buy') {
    if (limit !== undefined && times(costOf(security, limit, accrued), units) > money) refuse(409, notCovered(security));
    return;
  }
  const free = freeUnits(database, owner, symbol);
  if (units > free)
    refuse(409, free > 0n ? `Only ${qty(decimalText(free))} ${symbol} are free to sell` : `You have no ${symbol} free to sell`);
}

/** Trades with the orders that wait. Tells how much is left, and why it can't stay in the book. */
function match(database: Database, order: Order): { remaining: bigint; reason: string } {
  const { owner, security, side, units, limit, accrued, at } = order;
  let { money } = order;
  let remaining = units;
  while (remaining > 0n) {
    const waiting = bestOf(database, security.symbol, side === 'buy' ? 'sell' : 'buy');
    if (!waiting) return { remaining, reason: limit === undefined ? NO_MORE[side] : '' };
    const price = priceOf(waiting.price);
    if (limit !== undefined && (side === 'buy' ? price > limit : price < limit)) break;
    if (waiting.owner === owner) return { remaining, reason: 'Your own order stands at this price' };
    const offered = decimal(waiting.remaining);
    const cost = costOf(security, price, accrued);
    let filled = remaining;
    if (offered < filled) filled = offered;
    let reason = '';
    if (side === 'buy') {
      const affordable = cutTo((money * ONE) / cost, security.decimals);
      if (affordable < filled) {
        filled = affordable;
        reason = filled || remaining < units ? `Your free ${security.currency} cover no more` : notCovered(security);
        if (!filled) return { remaining, reason };
      }
      money -= times(cost, filled);
    } else if (times(cost, filled) > cashOf(database, waiting.owner, security.currency)) {
      // Interest has grown since this order came.
      close(database, waiting.no, 'cancelled', 'No longer covered', at);
      continue;
    }
    const sides = side === 'buy' ? { buyer: owner, seller: waiting.owner } : { buyer: waiting.owner, seller: owner };
    run(database, 'update exchange_orders set remaining = ? where no = ?', decimalText(offered - filled), waiting.no);
    if (filled === offered) close(database, waiting.no, 'filled', '', at);
    settle(database, { security, price: waiting.price, units: filled, accrued, side, ...sides, at });
    remaining -= filled;
    if (reason) return { remaining, reason };
  }
  return { remaining, reason: '' };
}

/** Takes an order, fills what can be filled at once, and leaves the rest of a limit order in the book. */
export function placeOrder(database: Database, owner: string, wish: OrderWish, at = Date.now()): OrderOutcome & { no: number } {
  return inOneStep(database, () => {
    const { symbol, side, type } = wish;
    // Whoever held it until today gets what it pays today.
    noteDebt(database, securityOf(database, symbol), at);
    const security = securityOf(database, symbol);
    if (security.status === 'matured') refuse(409, `${symbol} has matured and takes no orders`);
    if (security.status !== 'listed') refuse(409, `Trading in ${symbol} is halted`);
    const units = typedFigure(wish.qty, { places: security.decimals, wanted: quantityWanted(security), field: 'qty' });
    const limit =
      type === 'limit'
        ? typedFigure(wish.price, { places: PRICE_PLACES, wanted: 'Enter a price such as 84.20', field: 'price' })
        : undefined;
    const accrued = accruedOn(security, at);
    const money = side === 'buy' ? freeCash(database, owner, security.currency) : 0n;
    const order: Order = { owner, security, side, units, limit, accrued, money, at };
    requireCovered(database, order);
    const { remaining, reason } = match(database, order);

    const status = remaining === 0n ? 'filled' : limit !== undefined && !reason ? 'open' : 'cancelled';
    const { no } = row<{ no: number }>(
      database,
      `insert into exchange_orders (owner, symbol, side, type, price, unit, units, remaining, status, reason, at, closed_at)
       values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) returning no`,
      owner,
      symbol,
      side,
      type,
      limit === undefined ? null : Number(limit / PRICE_UNIT),
      limit === undefined ? '0' : decimalText(costOf(security, limit, accrued)),
      decimalText(units),
      decimalText(remaining),
      status,
      reason,
      at,
      status === 'open' ? null : at,
    )!;
    return { no, status, filled: decimalText(units - remaining), reason };
  });
}

export const quantityWanted = ({ decimals }: Security): string =>
  decimals ? `Enter a quantity with at most ${decimals} decimal places` : 'Enter a whole number of units';

/** What was filled stays filled. An order that is no longer open is left as it is: its fill may have come first. */
export function cancelOrder(database: Database, owner: string, no: string, at = Date.now()): void {
  const found = row<{ status: string }>(database, 'select status from exchange_orders where no = ? and owner = ?', no, owner);
  if (!found) refuse(404, 'This order is not there');
  if (found.status === 'filled') refuse(409, 'This order has been filled meanwhile');
  if (found.status === 'open') close(database, Number(no), 'cancelled', '', at);
}
