// Money is whole cents, from the field to the book. `minor` is always an amount in cents.
import { exact, timesAt } from './exact.ts';
import type { Fee } from './records.ts';

export function fmt(minor: number): string {
  const digits = String(Math.abs(minor)).padStart(3, '0');
  const whole = digits.slice(0, -2).replace(/\B(?=(\d{3})+$)/g, ',');
  return `${minor < 0 ? '-' : ''}${whole}.${digits.slice(-2)}`;
}

/** A comma that no three digits follow is somebody's decimal comma: read as a thousands mark it would make a hundred times the amount. */
const COMMA_FOR_POINT = /(?<!\d),|,(?!\d{3}(?:[,.]|$))/;

/** Reads what somebody typed. */
export function cents(text: string): number {
  const typed = text.replace(/[\s'’]/g, '');
  const plain = typed.replaceAll(',', '');
  if (COMMA_FOR_POINT.test(typed) || !/^\d{1,12}(\.\d{1,2})?$/.test(plain)) throw new Error('Enter an amount such as 250.00');
  const [whole = '', fraction = ''] = plain.split('.');
  const minor = Number(whole + fraction.padEnd(2, '0'));
  if (!minor) throw new Error('Enter an amount above 0.00');
  return minor;
}

/** Whether a money text, with or without its currency, says more than nothing. */
export const isSomething = (text: string | undefined): boolean => /[1-9]/.test((text ?? '').replace(/^[A-Z]{3} /, ''));

/** What a kind of transaction costs, in few words. */
export function feeText(fees: readonly Fee[] | undefined, kind: string): string {
  const fee = fees?.find((one) => one.kind === kind);
  if (!fee) return '';
  return [isSomething(fee.fixed) && fee.fixed, isSomething(fee.bps) && `${fee.bps} bps`].filter(Boolean).join(' + ');
}

/** The fixed part and the basis points of the amount, each rounded by itself. */
export function commission(fee: Pick<Fee, 'fixed' | 'bps'> | null | undefined, minor: number): number {
  if (!fee) return 0;
  const fixed = timesAt(exact(fee.fixed.replaceAll(',', '') || '0'), exact(100), 0);
  const share = timesAt(exact(minor), exact(`${fee.bps || '0'}e-4`), 0);
  return Number(fixed + share);
}

/** What an amount is worth in another currency. */
export const converted = (minor: number, rate: number): number => Number(timesAt(exact(minor), exact(rate), 0));

/** What of it arrives at the bank, which keeps the part of a cent: rounded up, it could be earned with every cent sent to and fro. */
export function arrivingOf(minor: number, rate: number): number {
  const { digits, scale } = exact(rate);
  return Number((BigInt(minor) * digits) / 10n ** BigInt(scale));
}

/** A rate as people read it. */
export const rateText = (rate: number): string => rate.toLocaleString('en-US', { maximumSignificantDigits: 8 });
