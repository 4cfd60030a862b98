import { expect, test } from 'vitest';
import { candleLayout } from './candle-layout.ts';
import type { BankAccount, StatementRow } from './records.ts';
import { type BankSheet, layoutSheet, type SheetPage, shortened } from './sheet-layout.ts';
import { statementSheet } from './sheets.ts';

const account = { number: '07-900001-08', holderName: 'Anna Berg', currency: 'EUR', balanceText: 'EUR 1.00' } as BankAccount;
const measure = (text: string, size: number): number => (text.length * size) / 2;
async function laidOut(sheet: BankSheet): Promise<SheetPage[]> {
  const pages: SheetPage[] = [];
  for await (const page of layoutSheet(sheet, measure)) pages.push(page);
  return pages;
}
const pagesOf = (count: number) => {
  const rows = Array.from(
    { length: count },
    (_, index) => ({ booking: index + 1, date: '2026-01-01', text: 'W'.repeat(140), amount: '-1.00' }) as StatementRow,
  );
  return laidOut(statementSheet(account, rows, 'Private', '2026-01-31'));
};
const bookings = (texts: { text: string }[]): number => texts.filter(({ text }) => text === '2026-01-01').length;

test('a statement goes on with the table head', async () => {
  expect((await pagesOf(60)).map(({ texts }) => bookings(texts))).toEqual([40, 20]);
  const pages = await pagesOf(87);
  expect(pages.map(({ texts }) => bookings(texts))).toEqual([40, 46, 1]);
  for (const { texts } of pages) expect(texts.map(({ text }) => text)).toContain('VALUE DATE');
});

test('long texts end within their column, money out is red, and an empty statement says so', async () => {
  const { texts } = (await pagesOf(1))[0]!;
  const long = texts.find(({ text }) => text.startsWith('WW'))!;
  expect(long.text).toMatch(/W…$/);
  expect(measure(long.text, long.size)).toBeLessThanOrEqual(0.32 * 1046 - 12);
  expect(texts.find(({ text }) => text === '-1.00')?.colour).toBe('#a4161a');
  expect((await pagesOf(0))[0]!.texts.some(({ text }) => text === 'No bookings yet.')).toBe(true);
  expect(shortened('ab😀cd', 4, (text) => [...text].length)).toBe('ab😀…');
});

test('a table that would begin at the foot of a page begins on the next', async () => {
  const rows = Array.from({ length: 41 }, () => ['x']);
  const table = { columns: [['One', 1]] as [string, number][], rows };
  const sheet = { file: '', title: '', subject: '', text: '', facts: [], tables: [table, table] };
  const count = (await laidOut(sheet)).map(({ texts }) => texts.filter(({ text }) => text === 'ONE').length);
  expect(count).toEqual([1, 1]);
});

const candle = (at: string, price: number, close = price) => ({ at, open: price, high: price, low: price, close });

test('one candle stands within its half of the plot, and candles of one price get a range around it', () => {
  const one = candleLayout([candle('2026-01-01T00:00:00Z', 100)])!;
  expect(one.candles).toMatchObject([{ x: 211, width: 10, height: 1, isRising: true }]);
  expect(one.times).toMatchObject([{ x: 179 }]);
  expect([one.scale[0]!.value, one.scale[5]!.value].map((value) => value.toFixed(2))).toEqual(['99.88', '100.12']);
  expect([one.scale[0]!.y, one.scale[5]!.y]).toEqual([270, 20]);
  expect(candleLayout([])).toBeUndefined();
});

test.each([
  [2, 2],
  [3, 3],
  [200, 3],
])('%i candles have %i times', (count, times) => {
  const candles = Array.from({ length: count }, (_, index) => candle(new Date(index * 60_000).toISOString(), index + 1));
  expect(candleLayout(candles)!.times).toHaveLength(times);
});
