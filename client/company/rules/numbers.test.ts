import { describe, expect, test } from 'vitest';
import { centsText, companyCents, companyMoney, companyNumber, decimalNumber, wholeNumber } from './numbers.ts';

test.each([
  ['1234.5', '1,234.50'],
  ['-12', '-12.00'],
  ['0.125', '0.125'],
  ['-0.50', '-0.50'],
  ['12345678901234567890.1', '12,345,678,901,234,567,890.10'],
  [undefined, '0.00'],
])('the money %j reads %s', (value, text) => expect(companyMoney(value)).toBe(text));

test.each([
  ['7.5', 750n],
  ['1 2.5', 1250n],
  ["1'234.56", 123456n],
  ['1,234.56', 123456n],
  ['0.125', 0n],
  ['-5', 0n],
  ['', 0n],
  ['1.234,56', 0n],
  ['12345678901234', 0n],
])('%j typed counts as %s cents', (typed, cents) => expect(companyCents(typed)).toBe(cents));

test('whole numbers are written in the language of the device, and read back from each', () => {
  expect([companyNumber('12.5'), companyNumber(undefined), companyNumber('1000000', 'en')]).toEqual(['12.5', '0', '1,000,000']);
  for (const language of ['en', 'de', 'de-AT', 'de-CH', 'fr', 'en-IN', 'ar-EG', 'fa', 'mr', 'bn', 'my'])
    for (const count of ['7', '1000', '10000000', '123456789012345678901'])
      expect(wholeNumber(companyNumber(count, language)), `${count} in ${language}`).toBe(count);
});

describe('what cannot be read for certain is no number', () => {
  test.each(['', '1.5', '1,50', '1,00', '10.00', '1.000,5', '-3', 'ten', '1,000.000', '𝟘', '1,0000'])('%j is no count', (typed) =>
    expect(wholeNumber(typed)).toBeUndefined(),
  );
  test.each([
    ['1,234.56', 2, '1234.56'],
    ['1 234', 2, '1234'],
    ['1,234', 2, '1234'],
    ['1,234', 6, undefined],
    ['1,234.000001', 6, '1234.000001'],
    ['0.001', 6, '0.001'],
    ['0.001', 2, undefined],
    ['1,50', 2, undefined],
    ['98,5', 2, undefined],
    ['1.234,56', 2, undefined],
    ['.5', 2, undefined],
    ['-5', 2, undefined],
  ])('%j with up to %i decimals is %j', (typed, most, plain) => expect(decimalNumber(typed, most)).toBe(plain));
});

test('cents become a decimal text', () => expect([centsText(250n), centsText(-5), centsText(0)]).toEqual(['2.50', '-0.05', '0.00']));
