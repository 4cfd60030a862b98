// Money is whole cents, from the field to the book. `minor` is always an amount in cents.
import { MONEY, readAmount, readCents, wantedAmount } from '#page/rules/amounts.ts';
import { exact, timesAt } from './exact.ts';
import type { Fee, FeeKind } from './records.ts';

export function fmt(minor: number): string {
  const digits = String(Math.abs(minor)).padStart(3, '0');
  const whole = digits.slice(0, -2).replace(/\B(?=(\d{3})+$)/g, ',');
  return `${minor < 0 ? '-' : ''}${whole}.${digits.slice(-2)}`;
}

/** 15 and 15.00 are one amount, and so one booking. What can't be read for certain goes as typed, to be refused. */
export function withPlainAmount(typed: Record<string, unknown>, decimals = MONEY.decimals): Record<string, unknown> {
  const read = readAmount(String(typed.amount ?? ''), { ...MONEY, decimals });
  if (read === undefined) return typed;
  const [whole, part = ''] = read.split('.');
  return { ...typed, amount: `${whole}.${part.replace(/0+$/, '').padEnd(MONEY.decimals, '0')}` };
}

const DIGITS = 12;

/** Why an amount was refused, and the field that it stood in. */
export class RefusedAmount extends Error {
  readonly field: string;
  constructor(words: string, field: string) {
    super(words);
    this.field = field;
  }
}

/** Reads what somebody typed into a field. */
export function cents(text: string, field = 'amount'): number {
  const minor = readCents(text);
  if (minor === undefined || minor >= 10 ** (DIGITS + 2)) {
    throw new RefusedAmount(wantedAmount('Enter an amount such as 250.00', text, MONEY), field);
  }
  if (!minor) throw new RefusedAmount('Enter an amount above 0.00', field);
  return minor;
}

/** Whether a money text, with or without its currency, says more than nothing. */
export const isSomething = (text: string | undefined): boolean => /[1-9]/.test((text ?? '').replace(/^[A-Z]{3} /, ''));

type Fees = readonly Fee[] | undefined;
export const feeFor = (fees: Fees, kind: FeeKind): Fee | undefined => fees?.find((fee) => fee.kind === kind);

/** What a kind of transaction costs, in few words. */
export function feeText(fees: Fees, kind: FeeKind): string {
  const fee = feeFor(fees, kind);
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

/** What the bank takes for an amount: page, example bank, terminal and server ask here. */
export const costOf = (fees: Fees, kind: FeeKind, minor: number): number => commission(feeFor(fees, kind), minor);

/** What an amount is worth in another currency. */
export const converted = (minor: number, rate: number): number => Number(timesAt(exact(minor), exact(rate), 0));

/** What of it arrives at the bank, which keeps the part of a cent: rounded up, it could be earned with every cent sent to and fro. */
export function arrivingOf(minor: number, rate: number): number {
  const { digits, scale } = exact(rate);
  return Number((BigInt(minor) * digits) / 10n ** BigInt(scale));
}

/** A rate as people read it. */
export const rateText = (rate: number): string => rate.toLocaleString('en-US', { maximumSignificantDigits: 8 });
