import { expect, test } from 'vitest';
import { readAmount } from '#page/rules/amounts.ts';
import { centsText, companyCents, companyMoney, companyNumber, NOMINAL, SHARES } from './numbers.ts';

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
  ['1,50', 0n],
  ['12345678901234', 0n],
])('%j typed counts as %s cents', (typed, cents) => expect(companyCents(typed)).toBe(cents));

test('whole numbers are written in the language of the device, and read back from each', () => {
  expect([companyNumber('12.5'), companyNumber(undefined), companyNumber('1000000', 'en')]).toEqual(['12.5', '0', '1,000,000']);
  for (const language of ['en', 'de', 'de-AT', 'de-CH', 'fr', 'en-IN', 'ar-EG', 'fa', 'mr', 'bn', 'my'])
    for (const count of ['7', '1000', '10000000', '123456789012345678901'])
      expect(readAmount(companyNumber(count, language), SHARES), `${count} in ${language}`).toBe(count);
});

test.each([
  ['1.5', SHARES, undefined],
  ['1,50', SHARES, undefined],
  ['1.000', SHARES, '1000'],
  ['1,234', NOMINAL, undefined],
  ['1,234.000001', NOMINAL, '1234.000001'],
  ['0.0000001', NOMINAL, undefined],
])('%j in the field %j is %j', (typed, field, plain) => expect(readAmount(typed, field)).toBe(plain));

test('cents become a decimal text', () => expect([centsText(250n), centsText(-5), centsText(0)]).toEqual(['2.50', '-0.05', '0.00']));
