// Interest on what a card has drawn: simple, on the days that passed, with a year of 365. Amounts are in cents, interest that is not
// booked yet in millionths of one.
import { fmt } from './money.ts';
import type { CreditLine, CreditPlanRow } from './records.ts';

const CREDIT_YEAR_MS = 31_536_000_000;
export const CREDIT_DEFAULTS = { cash: '90', crypto: '50', rate: '9.5', months: '12' };
const MICRO = 1_000_000;
const DAY_MS = 86_400_000;

/** What runs up on an amount in some time, exactly and rounded down. `rate` is a year's in millionths. */
export const interestOn = (minor: number, rate: number, elapsedMs: number): number =>
  Number((BigInt(minor) * BigInt(rate) * BigInt(Math.max(0, Math.floor(elapsedMs)))) / BigInt(CREDIT_YEAR_MS));

/** The whole cents of an interest, which can be booked, and what of it has to wait. */
export const bookableOf = (micro: number): { cents: number; rest: number } => ({ cents: Math.floor(micro / MICRO), rest: micro % MICRO });

/** The interest as it runs, so long after the bank told what it was. Only shown, never booked. */
export function runningText({ unbookedMicro, drawnMinor, rate }: Pick<CreditLine, 'unbookedMicro' | 'drawnMinor' | 'rate'>, ms: number) {
  return ((unbookedMicro + (drawnMinor * rate * ms) / CREDIT_YEAR_MS) / (100 * MICRO)).toFixed(6);
}

export function monthsAfter(from: Date, months: number): Date {
  const day = from.getUTCDate();
  const due = new Date(Date.UTC(from.getUTCFullYear(), from.getUTCMonth() + months, 1));
  const longest = new Date(Date.UTC(due.getUTCFullYear(), due.getUTCMonth() + 1, 0)).getUTCDate();
  due.setUTCDate(Math.min(day, longest));
  return due;
}

/** What of a debt is paid back with the next instalment. The last one takes what the whole cents of the others left. */
export const principalOf = (drawn: number, monthsLeft: number): number => (monthsLeft > 1 ? Math.floor(drawn / monthsLeft) : drawn);

interface Plan {
  drawn: number;
  rate: number;
  months: number;
  from: Date;
  /** How many instalments were taken of these months. */
  paid?: number;
  /** The interest that waits, in millionths of a cent, and the time until which it is counted. */
  accrued?: number;
  accruedAt?: number;
}

/** Equal parts of what is drawn, a month apart, each with the interest until then: exactly what the bank takes if nothing else happens. */
export function planOf({ drawn, rate, months, from, paid = 0, accrued = 0, accruedAt = from.getTime() }: Plan) {
  const plan: CreditPlanRow[] = [];
  let rest = drawn;
  let cost = 0;
  let [waiting, until] = [accrued, accruedAt];
  for (let no = paid + 1; drawn > 0 && no <= months; no += 1) {
    const due = monthsAfter(from, no);
    const days = Math.round((due.getTime() - monthsAfter(from, no - 1).getTime()) / DAY_MS);
    const { cents: interest, rest: left } = bookableOf(waiting + interestOn(rest, rate, due.getTime() - until));
    const principal = principalOf(rest, months - no + 1);
    rest -= principal;
    cost += interest;
    plan.push({
      ...{ no, due: due.toISOString().slice(0, 10), days, interest: fmt(interest), principal: fmt(principal) },
      ...{ instalment: fmt(principal + interest), rest: fmt(rest) },
    });
    waiting = left;
    until = Math.max(until, due.getTime());
  }
  return { plan, planInterest: fmt(cost), planTotal: fmt(drawn + cost) };
}
