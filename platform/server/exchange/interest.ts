// The coupons of debt: when the next one comes, and how much of it has grown until a day.
import { decimal, roundTo, times } from '#exchange/rules/decimal.ts';
import type { Terms } from './securities.ts';

const DAY = 86_400_000;

/** So many months before a date, on the same day of the month or its last. */
function monthsBefore(date: string, months: number): string {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  const first = new Date(Date.UTC(year, month - 1 - months, 1));
  const longest = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + 1, 0)).getUTCDate();
  first.setUTCDate(Math.min(day, longest));
  return first.toISOString().slice(0, 10);
}

/** The coupon days around a day: coupons count back from the maturity. Nothing for debt that pays none, or is due. */
export function couponPeriod({ couponsPerYear, maturity }: Terms, today: string): { last: string; next: string } | undefined {
  if (!couponsPerYear || !maturity || maturity <= today) return undefined;
  const step = 12 / couponsPerYear;
  const monthOf = (date: string): number => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7));
  // Most of the way in one step: debt without an end is due in the year 9999.
  let coupons = Math.max(0, Math.floor((monthOf(maturity) - monthOf(today) - 1) / step));
  while (monthsBefore(maturity, (coupons + 1) * step) > today) coupons += 1;
  return { last: monthsBefore(maturity, (coupons + 1) * step), next: monthsBefore(maturity, coupons * step) };
}

/** Every month counts as 30 days. */
function thirtyDays(from: string, to: string): number {
  const count = (date: string): number => {
    const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
    return year * 360 + month * 30 + Math.min(day, 30);
  };
  return count(to) - count(from);
}

/** On one unit, to the cent. */
export function accruedInterest(terms: Terms, today: string): bigint {
  const period = couponPeriod(terms, today);
  if (!period) return 0n;
  const yearly = times(decimal(terms.nominal || '0'), decimal(terms.couponRate || '0')) / 100n;
  // The first coupon begins with the debt itself.
  const since = terms.issued && terms.issued > period.last ? terms.issued : period.last;
  const isActual = terms.dayCount?.startsWith('ACT');
  const days = isActual ? Math.round((Date.parse(today) - Date.parse(since)) / DAY) : thirtyDays(since, today);
  const year = terms.dayCount === 'ACT/365' ? 365n : 360n;
  return roundTo((yearly * BigInt(days)) / year, 2);
}
