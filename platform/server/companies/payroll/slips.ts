// How a month's pay is worked out, in whole cents. A year's tax follows from twelve such months.
import { centsText } from '#company/rules/numbers.ts';
import type { PayrollAmounts, PayrollRates, PayrollSlip } from '#company/rules/payroll.ts';

/** A rate of 18.12 per cent counts 18,120. */
const FULL = 100_000n;
export const RATE_DECIMALS = 3;

const scaled = (text: string, decimals: number): bigint => {
  const [whole = '0', fraction = ''] = (text || '0').split('.');
  return BigInt(whole + fraction.padEnd(decimals, '0'));
};
const cents = (amount: string): bigint => scaled(amount, 2);
const rate = (percent: string): bigint => scaled(percent, RATE_DECIMALS);

/** Halves are rounded up; no amount here is negative. */
const divided = (amount: bigint, by: bigint): bigint => (amount + by / 2n) / by;
const share = (amount: bigint, percent: string): bigint => divided(amount * rate(percent), FULL);

function yearlyTax(income: bigint, { brackets }: PayrollRates): bigint {
  let from = 0n;
  let tax = 0n;
  for (const [upTo, percent] of brackets) {
    const to = upTo ? cents(upTo) : income;
    if (income > from) tax += ((to < income ? to : income) - from) * rate(percent);
    from = to;
  }
  return divided(tax, FULL);
}

interface Employment {
  /** A month, in cents. */
  gross: number;
  start: string;
  end: string;
}

/** The days of a month that somebody is employed, of all its days. */
export function daysIn(month: string, { start, end }: Omit<Employment, 'gross'>): { days: number; of: number } {
  const of = new Date(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)), 0)).getUTCDate();
  const first = start.slice(0, 7) < month ? 1 : start.slice(0, 7) > month ? of + 1 : Number(start.slice(8));
  const last = !end || end.slice(0, 7) > month ? of : end.slice(0, 7) < month ? 0 : Number(end.slice(8));
  return { days: Math.max(0, last - first + 1), of };
}

/** In cents. */
type Amounts = Record<keyof PayrollAmounts, bigint>;

export function monthlyPay({ gross: full, ...employment }: Employment, month: string, rates: PayrollRates): Amounts {
  const { days, of } = daysIn(month, employment);
  const gross = divided(BigInt(full) * BigInt(days), BigInt(of));
  const employeeSocial = share(gross, rates.employee);
  const employerSocial = share(gross, rates.employer);
  const expenses = share(gross * 12n, rates.deduction);
  const cap = cents(rates.deductionCap);
  const taxable = (gross - employeeSocial) * 12n - (rates.deductionCap && expenses > cap ? cap : expenses) - cents(rates.allowance);
  let tax = divided(yearlyTax(taxable > 0n ? taxable : 0n, rates), 12n);
  // High rates together could take more than there is.
  const owed = gross - employeeSocial;
  if (tax > owed) tax = owed;
  return { gross, employeeSocial, tax, net: owed - tax, employerSocial, cost: gross + employerSocial };
}

export const sumOf = (all: readonly Amounts[]): Amounts => {
  const sum: Amounts = { gross: 0n, employeeSocial: 0n, tax: 0n, net: 0n, employerSocial: 0n, cost: 0n };
  for (const one of all) for (const key of Object.keys(sum) as (keyof Amounts)[]) sum[key] += one[key];
  return sum;
};

export const amountTexts = (amounts: Amounts): PayrollAmounts =>
  Object.fromEntries(Object.entries(amounts).map(([key, amount]) => [key, centsText(amount)])) as unknown as PayrollAmounts;

export const slipOf = (name: string, employment: Employment, month: string, amounts: Amounts): PayrollSlip => ({
  name,
  ...daysIn(month, employment),
  ...amountTexts(amounts),
});
