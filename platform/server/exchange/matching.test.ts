// Random orders, through the real book and through a plain slow one that keeps everything in lists.
import { expect, test } from 'vitest';
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import type { Side } from '#exchange/rules/records.ts';
import { rows } from '../base/data/database.ts';
import { testPlatform } from '../platform.fixture.ts';
import { cancelOrder, type OrderWish, placeOrder } from './orders.ts';
import { accruedOn, listSecurity, securityOf } from './securities.ts';
import { addCash, addUnits } from './wallets.ts';

const { platform } = testPlatform();
const { database } = platform;
const OWNERS = ['one', 'two', 'three', 'four'];

interface Order {
  no: number;
  owner: string;
  side: Side;
  /** In units of 10^-12, as everything here. */
  price: bigint;
  remaining: bigint;
  unit: bigint;
}
const SCALE = 10n ** 12n;

/** The rules in their plainest form: look at every order each time. */
function slowMarket(places: number, costOf: (price: bigint) => bigint) {
  let open: Order[] = [];
  const cash = new Map(OWNERS.map((owner) => [owner, 1000n * SCALE]));
  const units = new Map(OWNERS.map((owner) => [owner, 50n * SCALE]));
  const add = (to: Map<string, bigint>, owner: string, change: bigint) => to.set(owner, to.get(owner)! + change);
  const smallest = SCALE / 10n ** BigInt(places);

  function place(no: number, owner: string, side: Side, price: bigint | undefined, wanted: bigint): [status: string, filled: bigint] {
    const mine = open.filter((order) => order.owner === owner);
    const sold = mine.filter((order) => order.side === 'sell').reduce((sum, order) => sum + order.remaining, 0n);
    const bound = mine.filter((order) => order.side === 'buy').reduce((sum, order) => sum + (order.remaining * order.unit) / SCALE, 0n);
    let money = cash.get(owner)! - bound;
    if (side === 'sell' && wanted > units.get(owner)! - sold) return ['refused', 0n];
    if (side === 'buy' && price !== undefined && (wanted * costOf(price)) / SCALE > money) return ['refused', 0n];
    let left = wanted;
    let stopped = false;
    while (left > 0n && !stopped) {
      const [best] = open
        .filter((order) => order.side !== side && (price === undefined || (side === 'buy' ? order.price <= price : order.price >= price)))
        .sort((a, b) => Number(side === 'buy' ? a.price - b.price : b.price - a.price) || a.no - b.no);
      if (!best) break;
      stopped = best.owner === owner;
      if (stopped) break;
      const cost = costOf(best.price);
      let filled = best.remaining;
      if (left < filled) filled = left;
      const affordable = ((money * SCALE) / cost / smallest) * smallest;
      if (side === 'buy' && affordable < filled) {
        filled = affordable;
        stopped = true;
      }
      const paid = (filled * cost) / SCALE;
      money -= paid;
      const [buyer, seller] = side === 'buy' ? [owner, best.owner] : [best.owner, owner];
      add(cash, buyer, -paid);
      add(cash, seller, paid);
      add(units, buyer, filled);
      add(units, seller, -filled);
      best.remaining -= filled;
      left -= filled;
      open = open.filter((order) => order.remaining > 0n);
    }
    if (!left) return ['filled', wanted];
    if (price === undefined || stopped) return ['cancelled', wanted - left];
    open.push({ no, owner, side, price, remaining: left, unit: costOf(price) });
    return ['open', wanted - left];
  }
  return { place, cash, units, open: () => open, cancel: (no: number) => (open = open.filter((order) => order.no !== no)) };
}

const random = (() => {
  let state = 20_261_223;
  return (most: number): number => {
    state = (state * 48_271) % 2_147_483_647;
    return state % most;
  };
})();

test.each([
  ['share', 0, {}],
  ['token', 8, {}],
  ['bond', 0, { nominal: '10', couponRate: '4.25', couponsPerYear: 2, maturity: '2040-03-31' }],
])('1,000 random orders for a %s end as in the slow book', (kind, places, more) => {
  const symbol = `TEST${kind.toUpperCase()}`;
  // Money of its own, so that no order of another security holds any.
  const currency = symbol;
  listSecurity(database, {
    symbol,
    kind,
    currency,
    units: '200',
    keeper: 'one',
    listing: null,
    terms: { name: kind, issuer: kind, ...more },
  });
  for (const owner of OWNERS) {
    addCash(database, owner, currency, decimal(1000));
    addUnits(database, owner, symbol, decimal(50));
  }
  const at = Date.parse('2026-12-23T10:00:00Z');
  const accrued = accruedOn(securityOf(database, symbol), at);
  expect(accrued > 0n).toBe(kind === 'bond');
  const slow = slowMarket(places, (price) => (kind === 'bond' ? price / 10n + accrued : price));

  const tried = (owner: string, wish: OrderWish): [status: string, filled: unknown] => {
    try {
      const { status, filled } = placeOrder(database, owner, wish, at);
      return [status, filled];
    } catch (failure) {
      if ((failure as { status?: number }).status !== 409) throw failure;
      return ['refused', '0'];
    }
  };
  let trades = 0;
  for (let step = 0; step < 1000; step += 1) {
    const owner = OWNERS[random(4)]!;
    const waiting = slow.open().filter((order) => order.owner === owner);
    if (waiting.length && random(4) === 0) {
      const { no } = waiting[random(waiting.length)]!;
      cancelOrder(database, owner, String(no), at);
      slow.cancel(no);
      continue;
    }
    const side = random(2) ? 'buy' : 'sell';
    const price = random(5) ? decimal(`${17 + random(6)}.${random(100)}`) : undefined;
    const wanted = places ? decimal(`${random(9)}.${1 + random(99_999_999)}`) : decimal(1 + random(12));
    const no = rows<{ seq: number }>(database, `select seq from sqlite_sequence where name = 'exchange_orders'`)[0]!.seq + 1;
    const [status, filled] = slow.place(no, owner, side, price, wanted);
    const wish = {
      symbol,
      side,
      type: price === undefined ? 'market' : 'limit',
      price: decimalText(price ?? 0n),
      qty: decimalText(wanted),
    } as const;
    expect(tried(owner, wish)).toEqual([status, decimalText(filled)]);
    if (filled) trades += 1;
  }
  expect(trades).toBeGreaterThan(150);

  const book = rows<{ no: number; remaining: string }>(
    database,
    `select no, remaining from exchange_orders where symbol = ? and status = 'open' order by no`,
    symbol,
  );
  expect(book).toEqual(slow.open().map(({ no, remaining }) => ({ no, remaining: decimalText(remaining) })));
  const wallets = rows<{ owner: string; balance: string; units: string }>(
    database,
    'select owner, balance, units from exchange_cash join exchange_holdings using (owner) where currency = ? and symbol = ?',
    currency,
    symbol,
  );
  expect(Object.fromEntries(wallets.map(({ owner, balance, units }) => [owner, [balance, units]]))).toEqual(
    Object.fromEntries(OWNERS.map((owner) => [owner, [decimalText(slow.cash.get(owner)!), decimalText(slow.units.get(owner)!)]])),
  );
  // Nothing came into being and nothing was lost.
  expect(wallets.reduce((sum, { balance }) => sum + decimal(balance), 0n)).toBe(decimal(4000));
  expect(wallets.reduce((sum, { units }) => sum + decimal(units), 0n)).toBe(decimal(200));
});
