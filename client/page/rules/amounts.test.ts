import { expect, test } from 'vitest';
import { type Notation, readAmount, readCents, wantedAmount } from './amounts.ts';

/** What is typed, and what it is where a point, a comma or either of them stands before up to two and up to six decimals. */
test.each<[typed: string, two: Record<Notation, string | undefined>, six?: Record<Notation, string | undefined>]>([
  ['1250', { point: '1250', comma: '1250', either: '1250' }],
  ['1,50', { point: undefined, comma: '1.50', either: '1.50' }],
  ['1.50', { point: '1.50', comma: '1.50', either: '1.50' }],
  ['1,234', { point: '1234', comma: undefined, either: '1234' }, { point: undefined, comma: '1.234', either: undefined }],
  ['1.234', { point: undefined, comma: '1234', either: '1234' }, { point: '1.234', comma: '1234', either: undefined }],
  ['0.125', { point: undefined, comma: undefined, either: undefined }, { point: '0.125', comma: '0.125', either: '0.125' }],
  ['0,125', { point: undefined, comma: undefined, either: undefined }, { point: undefined, comma: '0.125', either: '0.125' }],
  ['1,234.5', { point: '1234.5', comma: undefined, either: '1234.5' }],
  ['1.234,5', { point: undefined, comma: '1234.5', either: '1234.5' }],
  ['1 234.56', { point: '1234.56', comma: undefined, either: '1234.56' }],
  ["1'234'567", { point: '1234567', comma: '1234567', either: '1234567' }],
  ['12,34,567', { point: '1234567', comma: undefined, either: '1234567' }],
  ['١٬٢٣٤', { point: '1234', comma: '1234', either: '1234' }],
  ['١٬٢٣٤٫٥', { point: '1234.5', comma: '1234.5', either: '1234.5' }],
  ['١٫٢٣٤', { point: undefined, comma: undefined, either: undefined }, { point: '1.234', comma: '1.234', either: '1.234' }],
  ['１２．５', { point: '12.5', comma: '12.5', either: '12.5' }],
  ...['', '-5', '.5', '5.', '1e3', "1'50", '1 50', '1234,567', '1,234 567', '1.000.0', 'ten', '9'.repeat(41)].map(
    (odd): [string, Record<Notation, undefined>] => [odd, { point: undefined, comma: undefined, either: undefined }],
  ),
])('%j is %j', (typed, two, six) => {
  for (const notation of ['point', 'comma', 'either'] as const) {
    expect(readAmount(typed, { notation, decimals: 2 }), `${notation}, two decimals`).toBe(two[notation]);
    if (six) expect(readAmount(typed, { notation, decimals: 6 }), `${notation}, six decimals`).toBe(six[notation]);
  }
});

test('money is read in whole cents', () =>
  expect(['1,234.5', '0.07', '9999999999999.99', '10000000000000', '1,50'].map((typed) => readCents(typed))).toEqual([
    123_450,
    7,
    999_999_999_999_999,
    undefined,
    undefined,
  ]));

test.each<[string, Notation, number, string]>([
  ['12,50', 'point', 2, 'Enter a price. For 12,50 write 12.50.'],
  ['1.234,50', 'point', 2, 'Enter a price. For 1.234,50 write 1234.50.'],
  ['1,234', 'point', 4, 'Enter a price. For 1,234 write 1.234 or 1234.'],
  ['1,234.50', 'comma', 2, 'Enter a price. For 1,234.50 write 1234,50.'],
  ['1.234', 'point', 2, 'Enter a price. For 1.234 write 1234.'],
  ['-5', 'point', 2, 'Enter a price'],
])('%j in a field with a %s is refused with what to write', (typed, notation, decimals, words) =>
  expect(wantedAmount('Enter a price', typed, { notation, decimals })).toBe(words),
);
