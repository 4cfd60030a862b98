// Invented traders, who keep the example market moving while somebody looks at it. They trade by the same rules as everybody, with
// money and securities of their own.
import { decimal, decimalText, times } from '#exchange/rules/decimal.ts';
import type { Side } from '#exchange/rules/records.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { placeOrder } from './orders.ts';
import { accruedOn, allSecurities, costOf, placesOf, priceOf, priceText, type Security, securityOf } from './securities.ts';
import { workTickets } from './tickets.ts';
import { freeCash, freeUnits } from './wallets.ts';

export const TRADERS = ['trader:amber', 'trader:birch', 'trader:cedar', 'trader:delta', 'trader:elm'];

/** For a list of people. */
export const traderName = (id: string): string => `${id.charAt(7).toUpperCase()}${id.slice(8)}, example trader`;

const ROUND_MS = 2000;
/** Nobody looks when nobody has asked for so long. */
const REST_AFTER_MS = 10_000;
const ORDERS_A_SIDE = 18;
/** How many steps of price away from the last one they offer. */
const REACH = 14;
/** In one round: a trade every 20 seconds or so, of the security that is looked at and of the rest. */
const TRADE_CHANCE = { looked: 0.1, other: 0.5 };

export type Random = () => number;
const pick = <One>(random: Random, from: readonly One[]): One => from[Math.floor(random() * from.length)]!;

/** The step between two prices, in ten-thousandths. */
export const tickOf = (price: number): number =>
  price >= 2_000_000 ? 2000 : price >= 500_000 ? 500 : price >= 100_000 ? 200 : price >= 10_000 ? 100 : price >= 1000 ? 10 : 1;

/** A round number of units that is worth some thousands, whatever one costs. */
export function usualUnits(random: Random, price: number, kind: string): string {
  const worth = 800 + random() ** 2 * 60_000;
  const units = worth / (price / (kind === 'bond' || kind === 'note' ? 1000 : 10_000));
  const step = 10 ** Math.max(0, Math.floor(Math.log10(Math.max(units, 1))) - 1);
  return placesOf(kind) && units < 10 ? Math.max(0.05, units).toFixed(2) : String(Math.max(1, Math.round(units / step) * step));
}

function offer(database: Database, security: Security, side: Side, price: number, random: Random, at: number): void {
  const owner = pick(random, TRADERS);
  let qty = usualUnits(random, price, security.kind);
  if (side === 'sell') {
    const free = freeUnits(database, owner, security.symbol);
    if (free <= 0n) return;
    if (free < decimal(qty)) qty = decimalText(free);
  } else {
    const cost = times(costOf(security, priceOf(price), accruedOn(security, at)), decimal(qty));
    if (cost > freeCash(database, owner, security.currency)) return;
  }
  placeOrder(database, owner, { symbol: security.symbol, side, type: 'limit', price: priceText(price), qty }, at);
}

const bestPrice = (database: Database, symbol: string, side: Side): number | null =>
  row<{ price: number | null }>(
    database,
    `select ${side === 'buy' ? 'max' : 'min'}(price) as price from exchange_orders where symbol = ? and side = ? and status = 'open'`,
    symbol,
    side,
  )!.price;

/** One of the traders changes their mind: an offer goes, that furthest away first, and one comes nearer the last price. */
function quote(database: Database, security: Security, random: Random, at: number): void {
  const { symbol, last, terms } = security;
  const middle = last ?? Math.round(Number(terms.refPrice || 1) * 10_000);
  const tick = tickOf(middle);
  const side: Side = random() < 0.5 ? 'buy' : 'sell';
  const own = rows<{ no: number; price: number }>(
    database,
    `select no, price from exchange_orders where symbol = ? and side = ? and status = 'open' and owner like 'trader:%'
     order by price ${side === 'buy' ? 'asc' : 'desc'}`,
    symbol,
    side,
  );
  if (own.length >= ORDERS_A_SIDE) {
    const leaving = Math.abs(own[0]!.price - middle) > REACH * tick ? own[0]! : pick(random, own);
    run(database, 'delete from exchange_orders where no = ?', leaving.no);
  }
  const away = tick * (1 + Math.floor(random() * REACH));
  const onTick = Math.round(middle / tick) * tick;
  // Offers never cross here: who wants to trade at once does so in `take`.
  const other = bestPrice(database, symbol, side === 'buy' ? 'sell' : 'buy');
  const price = side === 'buy' ? Math.min(onTick - away, (other ?? Infinity) - tick) : Math.max(onTick + away, (other ?? 0) + tick);
  if (price > 0) offer(database, security, side, price, random, at);
}

/** A trade at the best price. Prices stray, but are drawn back to where they began. */
function take(database: Database, security: Security, random: Random, at: number): void {
  const { symbol, last, terms } = security;
  const anchor = Number(terms.refPrice || 0) * 10_000 || last || 1;
  const pull = Math.max(-0.3, Math.min(0.3, (4 * (anchor - (last ?? anchor))) / anchor));
  const side: Side = random() < 0.5 + pull ? 'buy' : 'sell';
  const best = row<{ owner: string; price: number; remaining: string }>(
    database,
    `select owner, price, remaining from exchange_orders where symbol = ? and side = ? and status = 'open'
     order by price ${side === 'buy' ? 'asc' : 'desc'}, no limit 1`,
    symbol,
    side === 'buy' ? 'sell' : 'buy',
  );
  if (!best) return;
  const offered = decimal(best.remaining);
  const taker = pick(
    random,
    TRADERS.filter((trader) => trader !== best.owner),
  );
  let units = decimal(usualUnits(random, best.price, security.kind));
  if (offered < units) units = offered;
  if (side === 'sell' && freeUnits(database, taker, symbol) < units) return;
  placeOrder(database, taker, { symbol, side, type: 'market', price: '', qty: decimalText(units) }, at);
}

/** What the traders do with one security in one round. */
export function tradeRound(
  database: Database,
  symbol: string,
  random: Random,
  { chance = TRADE_CHANCE.looked, at = Date.now() } = {},
): void {
  const security = securityOf(database, symbol);
  if (security.status !== 'listed') return;
  quote(database, security, random, at);
  if (random() < chance) take(database, security, random, at);
}

/** Lets the traders work as long as somebody asks for a security, and rest after that. */
export function exampleTraders({ database, settings }: Platform): { lookedAt(symbol?: string): void } {
  const looked = new Map<string, number>();
  let timer: ReturnType<typeof setInterval> | undefined;

  function round(): void {
    const now = Date.now();
    for (const [symbol, at] of looked) if (now - at > REST_AFTER_MS) looked.delete(symbol);
    if (!looked.size) {
      clearInterval(timer);
      timer = undefined;
      return;
    }
    try {
      workTickets(database, now);
      inOneStep(database, () => {
        const others = allSecurities(database).filter(({ symbol }) => !looked.has(symbol));
        for (const symbol of looked.keys()) if (symbol) tradeRound(database, symbol, Math.random, { at: now });
        if (others.length) tradeRound(database, pick(Math.random, others).symbol, Math.random, { chance: TRADE_CHANCE.other, at: now });
        run(
          database,
          `delete from exchange_orders where owner in (select value from json_each(?)) and status <> 'open'`,
          JSON.stringify(TRADERS),
        );
      });
    } catch (failure) {
      // The next round may go better; members' orders do not depend on it.
      console.error('The example traders:', failure);
    }
  }
  return {
    lookedAt(symbol = '') {
      if (!settings.exampleData || !settings.exampleTraders) return;
      looked.set(symbol, Date.now());
      timer ??= setInterval(round, ROUND_MS).unref();
    },
  };
}
