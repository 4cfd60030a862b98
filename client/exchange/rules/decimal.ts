// Prices, quantities and amounts, exact to the last place. A price has up to four places and a quantity up to eight, so what a trade is
// worth has up to twelve: whole numbers of that size never round, and no money appears or vanishes.
import { exact, timesAt } from '#bank/rules/exact.ts';
import { readAmount } from '#page/rules/amounts.ts';
import type { Figure } from './records.ts';

export const PLACES = 12;
export const PRICE_PLACES = 4;
export const ONE = 10n ** BigInt(PLACES);

const WHOLE = exact(1);

/** A number or decimal text in units of 10^-12. */
export const decimal = (value: string | number): bigint => timesAt(exact(value), WHOLE, PLACES);

export const times = (one: bigint, other: bigint): bigint => (one * other) / ONE;

/** The plain text of a value, with no more places than it needs but at least so many. */
export function decimalText(value: bigint, fewest = 0): string {
  const digits = String(value < 0n ? -value : value).padStart(PLACES + 1, '0');
  const fraction = digits.slice(-PLACES).replace(/0+$/, '').padEnd(fewest, '0');
  return `${value < 0n ? '-' : ''}${digits.slice(0, -PLACES)}${fraction && `.${fraction}`}`;
}

/** Leaves away what lies behind so many places. */
export function cutTo(value: bigint, places: number): bigint {
  const unit = 10n ** BigInt(PLACES - places);
  return (value / unit) * unit;
}

/** To so many places, halves away from nothing. */
export function roundTo(value: bigint, places: number): bigint {
  const half = 5n * 10n ** BigInt(PLACES - places - 1);
  return cutTo(value < 0n ? value - half : value + half, places);
}

/** A decimal text as the server sends it, or a number; commas in it group digits. What cannot be read counts as nothing. */
export function lenient(value: Figure): bigint {
  const text = String(value ?? '')
    .replaceAll(',', '')
    .trim();
  return text && Number.isFinite(Number(text)) && /^[+-]?[\d.]+(e[+-]?\d{1,2})?$/i.test(text) ? decimal(text) : 0n;
}

/** Money that is free, in whole cents: to round it up would promise a cent that is not there. */
export const wholeCents = (value: Figure): string => decimalText(cutTo(lenient(value), 2), 2);

/** Nothing here costs or counts as much, so that prices stay whole numbers that the database can sort. */
export const MOST = 10n ** 11n * ONE;

/** What somebody typed as a price or quantity: above nothing, with at most so many places. */
export function typedDecimal(text: string, places: number): bigint | undefined {
  const typed = readAmount(text, { notation: 'point', decimals: places });
  const value = typed === undefined ? 0n : decimal(typed);
  return value > 0n && value < MOST ? value : undefined;
}
