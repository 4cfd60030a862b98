// Gives the example market its past and its members their wallets. Long lists go in as one statement each: every test begins with them.
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import type { Side } from '#exchange/rules/records.ts';
import { CURRENCIES } from '../bank/rates.ts';
import { type Database, row, run } from '../base/data/database.ts';
import { type Person, personById } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { dueLater, EXAMPLES, type Example } from './examples.ts';
import { goLive } from './going-live.ts';
import { listingOf, newListing, reviewListing, submitListing } from './listings.ts';
import { openSecuritiesAccount } from './members.ts';
import { placeOrder } from './orders.ts';
import { costOf, dayOf, isDebt, priceOf, securityOf, worthOf } from './securities.ts';
import { OWN_GATEWAY } from './templates.ts';
import { type Random, TRADERS, tickOf, usualUnits } from './traders.ts';
import { addCash, addUnits } from './wallets.ts';

const DAY = 86_400_000;
const DAYS = 250;
const TRADES = 240;
const OFFERS_A_SIDE = 13;

/** Always the same for a name: every fresh system shows the same past. */
function randomOf(name: string): Random {
  let state = [...name].reduce((sum, character) => (sum * 31 + character.charCodeAt(0)) >>> 0, 17);
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

const onTick = (price: number): number => Math.max(1, Math.round(price / tickOf(price))) * tickOf(price);

/** Newest first: prices that end with the one given. */
function walkBack(random: Random, last: number, count: number, stride: number): number[] {
  const prices = [last];
  while (prices.length < count) prices.push(Math.max(last / 3, prices.at(-1)! * (1 + (random() - 0.52) * stride)));
  return prices.map(onTick);
}

interface PastTrade {
  price: number;
  units: string;
  side: Side;
  at: number;
}

/** Close to each other lately, and further apart the longer ago. */
function pastTrades(random: Random, { kind, refPrice }: Example, now: number): PastTrade[] {
  const last = Math.round(Number(refPrice) * 10_000);
  const prices = walkBack(random, last, TRADES, isDebt(kind) ? 0.0008 : 0.0026);
  let at = now;
  return prices
    .map((price, index): PastTrade => {
      at -= Math.round(1000 * (6 + random() * (20 + index * 9)));
      const before = prices[index + 1] ?? price;
      const side = price === before ? (random() < 0.5 ? 'buy' : 'sell') : price > before ? 'buy' : 'sell';
      return { price, units: usualUnits(random, last, kind), side, at };
    })
    .reverse();
}

type Day = [day: string, o: number, h: number, l: number, c: number, v: number];

/** The days of these trades, and a year of working days before them. */
function pastDays(random: Random, { kind }: Example, trades: readonly PastTrade[]): Day[] {
  const traded = new Map<string, Day>();
  for (const { price, units, at } of trades) {
    const day = dayOf(at);
    const [, o, h, l, , v] = traded.get(day) ?? [day, price, price, price, price, 0];
    traded.set(day, [day, o, Math.max(h, price), Math.min(l, price), price, v + Number(units)]);
  }
  const days = [...traded.values()];
  const usual = Math.max(...days.map(([, , , , , volume]) => volume));
  const reach = isDebt(kind) ? 0.001 : 0.008;
  const prices = walkBack(random, days[0]![1], DAYS, isDebt(kind) ? 0.004 : 0.036);
  let date = Date.parse(days[0]![0]);
  for (const [index, close] of prices.slice(0, -1).entries()) {
    do date -= DAY;
    while ([0, 6].includes(new Date(date).getUTCDay()));
    const open = prices[index + 1]!;
    const [high, low] = [Math.max(open, close) * (1 + random() * reach), Math.min(open, close) * (1 - random() * reach)];
    days.unshift([dayOf(date), open, onTick(high), onTick(low), close, Math.round(usual * (0.5 + random()))]);
  }
  return days;
}

function seedMarket(database: Database, example: Example, now: number): void {
  const { symbol, kind } = example;
  const random = randomOf(symbol);
  const security = securityOf(database, symbol);
  const trades = pastTrades(random, example, now);
  const last = trades.at(-1)!.price;
  run(
    database,
    `insert into exchange_trades (symbol, price, units, worth, accrued, side, buyer, seller, at)
     select ?1, value ->> 0, value ->> 1, value ->> 2, '0', value ->> 3, value ->> 4, value ->> 5, value ->> 6 from json_each(?2)`,
    symbol,
    JSON.stringify(
      trades.map(({ price, units, side, at }, index) => {
        const [buyer, seller] = [TRADERS[index % TRADERS.length], TRADERS[(index + 1) % TRADERS.length]];
        return [price, units, decimalText(worthOf(security, priceOf(price), decimal(units))), side, buyer, seller, at];
      }),
    ),
  );
  run(
    database,
    `insert into exchange_days select ?1, value ->> 0, value ->> 1, value ->> 2, value ->> 3, value ->> 4, value ->> 5 from json_each(?2)`,
    symbol,
    JSON.stringify(pastDays(random, example, trades).map(([day, o, h, l, c, v]) => [day, o, h, l, c, String(Number(v.toFixed(8)))])),
  );
  const offers = (['buy', 'sell'] as const).flatMap((side) => {
    let price = last;
    return Array.from({ length: OFFERS_A_SIDE }, (_, index) => {
      price += (side === 'buy' ? -1 : 1) * tickOf(last) * (1 + Math.floor(random() * 1.6));
      const unit = decimalText(costOf(security, priceOf(price), 0n));
      return [TRADERS[index % TRADERS.length], side, price, unit, usualUnits(random, last, kind)];
    });
  });
  run(
    database,
    `insert into exchange_orders (owner, symbol, side, type, price, unit, units, remaining, status, at)
     select value ->> 0, ?1, value ->> 1, 'limit', value ->> 2, value ->> 3, value ->> 4, value ->> 4, 'open', ?2 from json_each(?3)`,
    symbol,
    now,
    JSON.stringify(offers),
  );
  const status = example.isHalted ? 'halted' : 'listed';
  run(database, 'update exchange_securities set last = ?, status = ? where symbol = ?', last, status, symbol);
}

/** Through the data bank, as every security comes to the exchange. */
function seedSecurity(database: Database, example: Example, keeper: Person, counsel: Person, now: number): void {
  const { kind, symbol, dividend, keeper: _, isHalted, ...sheet } = example;
  const listed = now - 500 * DAY;
  const data = { domicile: 'AT', ...sheet, symbol } as Record<string, string>;
  if (data.maturity) data.maturity = dueLater(data.maturity);
  const id = newListing(database, keeper, { kind, data }, listed);
  submitListing(database, listingOf(database, id), keeper, listed);
  reviewListing(database, counsel, id, { action: 'green-light', note: '' }, listed + DAY);
  goLive(database, listingOf(database, id), keeper, [OWN_GATEWAY], listed + 2 * DAY);
  if (dividend) {
    const terms = { ...securityOf(database, symbol).terms, dividend, exDividend: dayOf(now + 79 * DAY) };
    run(database, 'update exchange_securities set terms = ? where symbol = ?', JSON.stringify(terms), symbol);
  }
  // What it has paid until today is long spent.
  run(database, 'update exchange_securities set paid_until = ? where symbol = ?', dayOf(now), symbol);
  for (const trader of TRADERS) hand(database, symbol, keeper.id, trader, String(Math.floor(Number(example.units) * 0.15)));
}

function hand(database: Database, symbol: string, from: string, to: string, units: string): void {
  addUnits(database, from, symbol, -decimal(units));
  addUnits(database, to, symbol, decimal(units));
}

/** One of the past trades was a member's. */
function seedFill(database: Database, owner: string, symbol: string, side: Side, units: string, before: number): void {
  const trade = row<{ no: number; price: number; at: number }>(
    database,
    'select no, price, at from exchange_trades where symbol = ? order by no desc limit 1 offset ?',
    symbol,
    before,
  )!;
  const worth = decimalText(worthOf(securityOf(database, symbol), priceOf(trade.price), decimal(units)));
  const party = side === 'buy' ? 'buyer' : 'seller';
  run(database, `update exchange_trades set ${party} = ?, units = ?, worth = ? where no = ?`, owner, units, worth, trade.no);
  run(
    database,
    `insert into exchange_orders (owner, symbol, side, type, price, unit, units, remaining, status, at, closed_at)
     values (?, ?, ?, 'limit', ?, '0', ?, '0', 'filled', ?, ?)`,
    owner,
    symbol,
    side,
    trade.price,
    units,
    trade.at - 40_000,
    trade.at,
  );
}

const HOLDINGS: [owner: string, symbol: string, units: string][] = [
  ['member', 'OSTR', '420'],
  ['member', 'VELA', '2100'],
  ['member', 'TMSL', '120'],
  ['member', 'VELA29', '6'],
  ['member', 'AURE', '12.5'],
  ['second', 'HLVT', '60'],
  ['second', 'GREEN', '250'],
];
const CASH: [owner: string, currency: string, amount: string][] = [
  ['member', 'CHF', '28476'],
  ['member', 'EUR', '14450'],
  ['second', 'EUR', '25000'],
  ['third', 'EUR', '5000'],
  // What the bonds that they keep pay until the last of them is redeemed.
  ['seller', 'EUR', '150000000'],
  ['seller', 'USD', '250000000'],
];
const ORDERS: [symbol: string, side: Side, price: string, qty: string, minutesAgo: number][] = [
  ['TMSL', 'sell', '131.00', '45', 98],
  ['CITY', 'buy', '102.50', '80', 71],
  ['VELA', 'sell', '18.40', '1500', 45],
  ['OSTR', 'buy', '83.80', '120', 30],
];

export function seedExchange({ database }: Platform): void {
  const now = Date.now();
  const person = (id: string): Person => personById(database, id)!;
  run(database, 'insert into exchange_counsel values (?, ?)', 'second', now);
  run(
    database,
    'insert into exchange_cash select one.value, other.value, ?1 from json_each(?2) as one, json_each(?3) as other',
    '100000000',
    JSON.stringify(TRADERS),
    JSON.stringify(CURRENCIES),
  );
  for (const example of EXAMPLES) {
    seedSecurity(database, example, person(example.keeper ?? 'seller'), person('second'), now);
    seedMarket(database, example, now);
  }
  for (const owner of ['member', 'second', 'third', 'seller']) openSecuritiesAccount(database, owner);
  for (const [owner, symbol, units] of HOLDINGS) hand(database, symbol, securityOf(database, symbol).keeper, owner, units);
  for (const [owner, currency, amount] of CASH) addCash(database, owner, currency, decimal(amount));
  seedFill(database, 'member', 'OSTR', 'buy', '120', 60);
  seedFill(database, 'member', 'AURE', 'buy', '12.5', 90);
  seedFill(database, 'member', 'LNTN', 'sell', '75', 120);
  for (const [symbol, side, price, qty, minutesAgo] of ORDERS) {
    placeOrder(database, 'member', { symbol, side, type: 'limit', price, qty }, now - minutesAgo * 60_000);
  }
}
