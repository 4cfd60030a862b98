// The bond that the bond page is about. Its sheet is in the exchange's data bank, where administrators change it.
import type { BondFacts } from '#exchange/rules/bond.ts';
import type { Database } from '../base/data/database.ts';
import { couponsBetween } from '../exchange/interest.ts';
import { allSecurities, type Terms } from '../exchange/securities.ts';

export const SYMBOL = 'QCH31';
const ISSUED = '2026-06-30';

/** Where the data bank does not say otherwise. */
const SHEET = {
  name: 'QUORLEN Green Bond 2031',
  issuer: 'QUORLEN Collateral House',
  isin: 'ZZ0005125315',
  cusip: 'Z51253AA1',
  nominal: '1000',
  couponRate: '5.25',
  couponsPerYear: 2,
  maturity: '2031-06-30',
} satisfies Terms;

export interface Bond {
  sheet: Terms & typeof SHEET;
  units: number;
  facts: BondFacts;
  /** The days on which it pays, such as 2026-12-31. */
  payments: string[];
}

export function bondOf(database: Database): Bond {
  const security = allSecurities(database).find(({ symbol }) => symbol === SYMBOL);
  const sheet = { ...SHEET, ...security?.terms };
  const couponsPerYear = Number(sheet.couponsPerYear) || 1;
  const payments = couponsBetween({ ...sheet, couponsPerYear }, ISSUED, sheet.maturity).map(({ day }) => day);
  return {
    sheet,
    units: Number(security?.units ?? 250_000),
    facts: { series: sheet.name, couponRate: Number(sheet.couponRate) / 100, coupons: payments.length, couponsPerYear },
    payments,
  };
}

export const longDay = (day: string): string =>
  new Date(day).toLocaleDateString('en-GB', { day: 'numeric', month: 'long', year: 'numeric', timeZone: 'UTC' });
export const dollars = (value: number): string => `$${value.toLocaleString('en-US')}`;
