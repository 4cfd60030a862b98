// What a currency costs in another. An outside service would know today's rates; these are examples.
import type { Rate } from '#bank/rules/records.ts';
import { refuse } from '../base/refusal.ts';

/** For one euro. */
const REFERENCE: Record<string, number> = {
  EUR: 1,
  USD: 1.0825,
  GBP: 0.8412,
  CHF: 0.9412,
  CAD: 1.4875,
  AUD: 1.6481,
  NZD: 1.7893,
  AED: 3.9755,
  SAR: 4.0594,
  SGD: 1.4432,
  HKD: 8.4311,
  CNY: 7.8044,
};
const FIXED_AT = '2026-12-22T15:00:00.000Z';

export const CURRENCIES = Object.keys(REFERENCE);

/** The price of one unit of a currency in another. */
export function rateOf(from: string, to: string): Rate {
  const price = (currency: string): number =>
    Object.hasOwn(REFERENCE, currency) ? REFERENCE[currency]! : refuse(400, 'No exchange rate just now');
  // People see eight digits, and these are what is booked.
  return { rate: Number((price(to) / price(from)).toPrecision(8)), source: from === to ? 'same' : 'ecb', at: FIXED_AT };
}
