import { expect, test } from 'vitest';
import { identifyNote } from './accounts.ts';
import { accountNumber } from './book.ts';
import { valueAtRate, weiText } from './digital-amounts.ts';
import { cents, commission, converted, feeText, fmt, withPlainAmount } from './money.ts';
import type { BankAccount } from './records.ts';

test.each([
  [-123_456, '-1,234.56'],
  [5, '0.05'],
  [-100, '-1.00'],
  [0, '0.00'],
  [123_456_789, '1,234,567.89'],
])('%i cents are written %s', (minor, text) => expect(fmt(minor)).toBe(text));

test('money is read from what was typed, up to twelve digits before the point', () => {
  expect([cents('1,234.5'), cents('999999999999.99')]).toEqual([123_450, 99_999_999_999_999]);
  for (const odd of ['1234567890123', '']) expect(() => cents(odd)).toThrow(/^Enter an amount such as 250.00$/);
  expect(() => cents('12,50')).toThrow(/^Enter an amount such as 250.00. For 12,50 write 12.50.$/);
});
test.each([
  ['15', 2, '15.00'],
  [' 1,500.5 ', 2, '1500.50'],
  ['0.12300000', 8, '0.123'],
  ['7', 8, '7.00'],
  // It can mean two things where so many decimals are taken.
  ['1,500', 8, '1,500'],
  ['12,50', 2, '12,50'],
])('%j with up to %i decimals is sent as %s', (typed, decimals, amount) =>
  expect(withPlainAmount({ to: 'Anna', amount: typed }, decimals)).toEqual({ to: 'Anna', amount }),
);
test('nothing is no amount either', () => expect(() => cents('0.00')).toThrow('Enter an amount above 0.00'));

test.each([
  [{ fixed: '0.50', bps: '10' }, 100_000, 150],
  [{ fixed: '0.00', bps: '25' }, 199, 0],
  [{ fixed: '0.00', bps: '25' }, 200, 1],
  [{ fixed: '1,000.00', bps: '' }, 1, 100_000],
  [null, 100_000, 0],
])('%j of %i costs %i', (fee, minor, cost) => expect(commission(fee, minor)).toBe(cost));

test('what arrives is exact to the cent', () => {
  expect(converted(100, 1.005)).toBe(101);
  expect(converted(99_999_999_999_999, 0.1)).toBe(10_000_000_000_000);
});

test.each([
  ['1.00', '25', '1.00 + 25 bps'],
  ['0.00', '25', '25 bps'],
  ['EUR 0.00', '0', ''],
])('a fee of %s and %s reads "%s"', (fixed, bps, text) =>
  expect(feeText([{ kind: 'transfer', label: '', fixed, bps }], 'transfer')).toBe(text),
);

test.each([
  [900_001, '07-900001-08'],
  [900_002, '07-900002-05'],
])('account %i is %s', (sequence, number) => expect(accountNumber('07', sequence)).toBe(number));

test('the note to identify oneself names the earliest day, or says that an account is blocked', () => {
  const sponsored = { sponsoredBy: { name: 'Anna', relation: '' }, status: 'active' };
  const later = { ...sponsored, identifyBy: '2026-04-01T12:00' } as BankAccount;
  const sooner = { ...sponsored, identifyBy: '2026-03-05T12:00' } as BankAccount;
  expect(identifyNote([later, sooner])).toContain('by 5 Mar 2026,');
  expect(identifyNote([later, { ...sooner, status: 'blocked' }])).toContain('is blocked until');
  expect(identifyNote([{ ...sooner, identified: true }, { status: 'active' } as BankAccount])).toBe('');
});

test.each<[string, unknown, string | undefined]>([
  ['123.456', 27000.12, '3333326.81472000'],
  ['0.1', 3, '0.30000000'],
  ['1', 5e-9, '0.00000001'],
  ['1', 4.9e-9, '0.00000000'],
  ['1', 1.5e-7, '0.00000015'],
  ['1000000', 1e21, `1${'0'.repeat(27)}.00000000`],
  ['007.5', 1, '7.50000000'],
  ...['.5', '1.', '-1', '1e3', '1,000', '1 ', '1'.repeat(101)].map((amount) => [amount, 1, undefined] as [string, number, undefined]),
  ...[0, -1, Number.NaN, Number.POSITIVE_INFINITY, '2'].map((rate) => ['1', rate, undefined] as [string, unknown, undefined]),
])('%s at %s is %s', (amount, rate, value) => expect(valueAtRate(amount, rate)).toBe(value));

test.each([
  [undefined, '0'],
  ['100', '0.0000000000000001'],
  [21_000_000_000_000, '0.000021'],
  ['1000000000000000000', '1'],
  ['10000000000000000000', '10'],
  ['123456789012345678901', '123.456789012345678901'],
])('%s wei are %s', (wei, coins) => expect(weiText(wei)).toBe(coins));
