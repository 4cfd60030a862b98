import { expect, test } from 'vitest';
import { zuntPortfolioMarket } from './bank-view.ts';
import { candleAt, candlesOf, chartLayout, priceRange } from './candles.ts';
import { decimal, decimalText, typedDecimal } from './decimal.ts';
import { estimate, isPositive, shareOf, unitCost } from './ticket.ts';
import { fmt, num, pct, qty } from './values.ts';

test('figures are read leniently and written in one way', () => {
  expect([num('1,234.5'), num('abc'), num(''), num(undefined)]).toEqual([1234.5, 0, 0, 0]);
  expect([fmt(0), fmt(''), fmt(0.123456), fmt('84.2'), fmt(7, 0, 0)]).toEqual(['0.00', '—', '0.1235', '84.20', '7']);
  expect([qty('42.19520000'), qty(1250), pct(0), pct(-1.5), pct('1.125'), pct(null)]).toEqual([
    '42.1952',
    '1,250',
    '0.00%',
    '-1.50%',
    '+1.13%',
    '—',
  ]);
});

test('the picture of a security that the bank trades', () => {
  const offer = (side: 'BUY' | 'SELL', price: number, quantity: number, orders: number) => ({ side, price, quantity, orders });
  const trade = (executed_at: string, price: string, quantity: number) => ({ executed_at, price, quantity });
  const view = zuntPortfolioMarket({
    offers: [offer('BUY', 99.5, 10, 2), offer('BUY', 99.5, 5, 1), offer('BUY', 99, 100, 1), offer('SELL', 100.5, 3, 4)],
    trades: [trade('2024-05-02T09:00:00Z', '101', 2), trade('2024-05-01T10:00:00Z', '99', 1), trade('2024-05-01T09:00:00Z', '100', 3)],
  });
  expect(view.summary).toEqual({ bid: 99.5, bidQty: 25, ask: 100.5, askQty: 12, last: '101', volume: 6 });
  expect(view.candles).toEqual([
    { d: '2024-05-01', o: 100, h: 100, l: 99, c: 99, v: 4 },
    { d: '2024-05-02', o: 101, h: 101, l: 101, c: 101, v: 2 },
  ]);
  expect(zuntPortfolioMarket()).toEqual({
    trades: [],
    candles: [],
    summary: { last: null, bid: null, ask: null, bidQty: 0, askQty: 0, volume: 0 },
  });
});

test('what an order costs, and what the free money buys', () => {
  const debt = { isDebt: true, nominal: '1,000', accrued: '12.34' };
  const unit = unitCost(debt, decimal('98.5'));
  expect([decimalText(unit), estimate('3', unit)]).toEqual(['997.34', '2992.02']);
  expect(decimalText(unitCost({ ...debt, accrued: 0 }, decimal('98.5')))).toBe('985');
  expect(shareOf('1,000', 50, 0, decimal(300))).toBe('1');
  // In binary fractions 0.29 × 100 is a little less than 29.
  expect([shareOf('0.29', 100, 2), shareOf('0.123456789', 100, 8), shareOf('5', 50, 0), shareOf('-1', 100, 0)]).toEqual([
    '0.29',
    '0.12345678',
    '2',
    '0',
  ]);
  // Without a price nothing can be bought, although interest has grown.
  expect(unitCost(debt, 0n)).toBe(0n);
  expect([shareOf('1000', 100, 0, 0n), estimate('', unit)]).toEqual(['0', undefined]);
  expect(['0.5', '1e3', '-1', '0', '0.0', ''].map(isPositive)).toEqual([true, false, false, false, false, false]);
});

test.each([
  ['84.20', '84.2'],
  ['1,234.5', '1234.5'],
  ['98,5', undefined],
  ['1,50', undefined],
  ['1.23456', undefined],
  ['0', undefined],
  ['1e3', undefined],
  ['-5', undefined],
  ['100000000000', undefined],
  ['', undefined],
])('%j typed as a price is %j', (text, read) => {
  const value = typedDecimal(text, 4);
  expect(value && decimalText(value)).toBe(read);
});

test('candles from trades, in steps since the epoch', () => {
  const trade = (at: string, price: number, units: number) => ({ at: `2024-05-01T${at}Z`, price, qty: units, side: 'buy' as const });
  const feed = { candles: [], trades: [trade('10:01:10', 9, 4), trade('10:00:50', 12, 2), trade('10:00:20', 10, 1)] };
  const [first, second] = candlesOf(feed, '1m');
  expect(first).toEqual({ t: Date.parse('2024-05-01T10:00:00Z'), o: 10, h: 12, l: 10, c: 12, v: 3 });
  expect(second).toMatchObject({ o: 9, v: 4 });
  expect(candlesOf(feed, '1h')).toMatchObject([{ o: 10, h: 12, l: 9, c: 9, v: 7 }]);
});

test('the chart holds what fits, newest at the right', () => {
  const candles = (count: number) => Array.from({ length: count }, (_, t) => ({ t, o: 100, h: 100, l: 100, c: 100, v: 1 }));
  const few = chartLayout(candles(10), 100, { width: 666, height: 320 });
  const many = chartLayout(candles(500), 100, { width: 666, height: 320 });
  expect([few.slot, few.shown.length, many.slot, many.shown.length, many.shown[0]!.t]).toEqual([15, 10, 5, 120, 380]);
  expect([candleAt(few, 599)?.t, candleAt(few, 460)?.t, candleAt(few, 440), candleAt(few, 610)]).toEqual([9, 0, undefined, undefined]);
  const { low, high } = priceRange(candles(3), 100);
  expect([low.toFixed(2), high.toFixed(2)]).toEqual(['97.68', '102.32']);
  // The middle line's label would lie under the last price.
  expect(few.grid.map(({ label }) => label)).toEqual(['97.68', '98.84', '', '101.16', '102.32']);
  const timesOf = (count: number) => chartLayout(candles(count), 100, { width: 666, height: 320 }).times.map(({ t }) => t);
  expect([timesOf(2), timesOf(5), timesOf(40)]).toEqual([[1], [0, 4], [0, 10, 20, 29, 39]]);
  expect(chartLayout([], 0, { width: 0, height: 0 })).toMatchObject({ width: 600, height: 320, shown: [], times: [] });
});
