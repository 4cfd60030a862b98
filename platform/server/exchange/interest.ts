// The coupons of debt: when the next one comes, how much of it has grown until a day, and what it pays.
import { decimal, roundTo, times } from '#exchange/rules/decimal.ts';
import type { Terms } from './securities.ts';

const DAY = 86_400_000;

/** So many months before a date, on the same day of the month. What ends with a month pays at the end of each. */
function monthsBefore(date: string, months: number): string {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  const lastOf = (at: number): number => new Date(Date.UTC(year, at, 0)).getUTCDate();
  const longest = lastOf(month - months);
  const wanted = day === lastOf(month) ? longest : Math.min(day, longest);
  return new Date(Date.UTC(year, month - 1 - months, wanted)).toISOString().slice(0, 10);
}

interface Period {
  last: string;
  next: string;
}

/** The coupon days around a day: coupons count back from the maturity. Nothing for debt that pays none, or is due. */
export function couponPeriod({ couponsPerYear, maturity }: Terms, today: string): Period | undefined {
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

const yearly = ({ nominal, couponRate }: Terms): bigint => times(decimal(nominal || '0'), decimal(couponRate || '0')) / 100n;

function grown(terms: Terms, { last }: Period, until: string): bigint {
  // The first coupon begins with the debt itself, which may lie ahead.
  const since = terms.issued && terms.issued > last ? terms.issued : last;
  if (until <= since) return 0n;
  const isActual = terms.dayCount?.startsWith('ACT');
  const days = isActual ? Math.round((Date.parse(until) - Date.parse(since)) / DAY) : thirtyDays(since, until);
  const year = terms.dayCount === 'ACT/365' ? 365n : 360n;
  return roundTo((yearly(terms) * BigInt(days)) / year, 2);
}

/** On one unit, to the cent. */
export function accruedInterest(terms: Terms, today: string): bigint {
  const period = couponPeriod(terms, today);
  return period ? grown(terms, period, today) : 0n;
}

interface Coupon {
  day: string;
  /** On one unit. */
  amount: bigint;
}

/** The coupons that fall due after one day and until another. */
export function couponsBetween(terms: Terms, after: string, until: string): Coupon[] {
  const coupons: Coupon[] = [];
  for (let period = couponPeriod(terms, after); period && period.next <= until; period = couponPeriod(terms, period.next)) {
    if (terms.issued && terms.issued >= period.next) continue;
    const isShort = !!terms.issued && terms.issued > period.last;
    const amount = isShort ? grown(terms, period, period.next) : yearly(terms) / BigInt(terms.couponsPerYear!);
    coupons.push({ day: period.next, amount });
  }
  return coupons;
}
