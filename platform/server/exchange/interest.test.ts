import { expect, test } from 'vitest';
import { decimalText } from '#exchange/rules/decimal.ts';
import { accruedInterest, couponPeriod } from './interest.ts';

const bond = { name: '', issuer: '', nominal: '1000', couponRate: '4.25', couponsPerYear: 2, maturity: '2029-08-31', dayCount: '30E/360' };

test.each([
  ['2026-12-23', {}, '2026-08-31', '2027-02-28', '13.34'],
  ['2027-02-28', {}, '2027-02-28', '2027-08-31', '0'],
  ['2026-12-23', { dayCount: 'ACT/365' }, '2026-08-31', '2027-02-28', '13.27'],
  ['2026-12-23', { couponsPerYear: 1 }, '2026-08-31', '2027-08-31', '13.34'],
  ['2026-12-23', { couponsPerYear: 12, maturity: '9999-12-31' }, '2026-11-30', '2026-12-31', '2.72'],
  ['2026-12-23', { issued: '2026-12-13' }, '2026-08-31', '2027-02-28', '1.18'],
])('on %s debt with %j has grown since %s', (today, change, last, next, interest) => {
  const terms = { ...bond, ...change };
  expect([couponPeriod(terms, today), decimalText(accruedInterest(terms, today))]).toEqual([{ last, next }, interest]);
});

test('debt that is due pays no more', () => expect(accruedInterest(bond, '2029-08-31')).toBe(0n));
