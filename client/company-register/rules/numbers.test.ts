import { expect, test } from 'vitest';
import { capitalOf, europe, isPlainNumber, money, ownedPart, plainNumber } from './numbers.ts';

/** What is typed, what is sent for it, and how that is shown again. */
test.each([
  ['1.234,5', '1234.5', '1.234,5'],
  ['100.000', '100000', '100.000'],
  ['1.000', '1000', '1.000'],
  ['-1.000', '-1000', '-1.000'],
  ['1000', '1000', '1.000'],
  ['0,5', '0.5', '0,5'],
  ['1,5', '1.5', '1,5'],
  ['1.5', '1.5', '1,5'],
  ['0.125', '0.125', '0,125'],
  ['0.001', '0.001', '0,001'],
  ['1234.567', '1234.567', '1.234,567'],
  [" 1'000 ", '1000', '1.000'],
  ['1 234 567,89', '1234567.89', '1.234.567,89'],
  ['0', '0', '0'],
  ['', '', ''],
  ['1,234.56', '1,234.56', '1,234.56'],
  ['1.000.0', '1.000.0', '1.000.0'],
  ['0.125,5', '0.125,5', '0.125,5'],
  ['many', 'many', 'many'],
  ['1e5', '1e5', '1e5'],
])('%j is sent as %j and shown as %j', (typed, plain, shown) => {
  expect([plainNumber(typed), europe(plain)]).toEqual([plain, shown]);
  // What is shown can be sent again without becoming another number.
  if (isPlainNumber(plain)) expect(plainNumber(shown)).toBe(plain);
});

test.each([
  ['100000', '1', '100000.00'],
  ['100000000', '0.001', '100000.00'],
  ['3', '0.005', '0.01'],
  ['3', '0.333333', '0.99'],
  ['1000', '0.0125', '12.50'],
  ['1000000', '0.0000001', '0.00'],
  ['9007199254740993', '1', '9007199254740993.00'],
  ['1.5', '1', undefined],
  ['3', 'much', undefined],
])('%s shares of %s are worth %s', (shares, nominal, capital) => expect(capitalOf(shares, nominal)).toBe(capital));

test('an owner has a part in percent, which is never rounded up', () =>
  expect([ownedPart('1', '3'), ownedPart('2', '3'), ownedPart('3', '3'), ownedPart('1', '0'), ownedPart('x', '3')]).toEqual([
    '33,33 %',
    '66,66 %',
    '100,00 %',
    '',
    '',
  ]));

test('money is in euro', () => expect([money(1234), money('1599.00'), money('')]).toEqual(['€ 1.234,00', '€ 1.599,00', '€ 0,00']));
