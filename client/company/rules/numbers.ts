// How numbers are written for a company, and what its fields take. No amount passes through a floating-point number.
import { type AmountField, readCents } from '#page/rules/amounts.ts';
import { NOMINAL_DECIMALS } from './conversion.ts';

/** A whole number as the device's language writes it; what is none stays as it is. */
export function companyNumber(value: string | number | undefined, language?: string): string {
  const text = String(value ?? '0');
  return /^-?\d+$/.test(text) ? BigInt(text).toLocaleString(language) : text;
}

/** A decimal text as money: groups of three, and at least two decimals. */
export function companyMoney(value: string | undefined): string {
  const [, sign, whole, decimals = ''] = /^(-?)(\d+)(?:\.(\d*))?$/.exec(value ?? '0') ?? [];
  if (whole === undefined) return value ?? '';
  return `${sign}${BigInt(whole).toLocaleString('en-US')}.${decimals.padEnd(2, '0')}`;
}

/** Money that a person types, in cents; 0 for what is no amount. Marks between the digits of a group may stand anywhere but a comma, which could be a decimal one. */
export const companyCents = (typed: string): bigint => BigInt(readCents(typed) ?? readCents(typed.replace(/['’\s]/g, '')) ?? 0);

/** Cents as a decimal text. */
export function centsText(cents: bigint | number): string {
  const digits = String(cents).replace('-', '').padStart(3, '0');
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** A count of shares, in the grouping of any device. */
export const SHARES: AmountField = { notation: 'either', decimals: 0 };
/** The nominal value of a share. */
export const NOMINAL: AmountField = { notation: 'point', decimals: NOMINAL_DECIMALS };

/** What one of so many shares is worth, to six decimals and no fewer than two; what lies behind them is dropped. */
export function valuePerShare(total: string, shares: string): string {
  const [whole = '0', decimals = ''] = total.split('.');
  const millionths = String(BigInt(whole + decimals.slice(0, 6).padEnd(6, '0')) / BigInt(shares)).padStart(7, '0');
  return `${millionths.slice(0, -6)}.${millionths.slice(-6).replace(/0{1,4}$/, '')}`;
}

/** The share capital as a decimal text, from plain numbers: the nominal value counts with six decimals, and what is less than a cent is dropped. */
export function capitalOf(shares: string, nominal: string): string {
  const [whole = '0', decimals = ''] = nominal.split('.');
  return centsText((BigInt(whole + decimals.slice(0, 6).padEnd(6, '0')) * BigInt(shares)) / 10_000n);
}
