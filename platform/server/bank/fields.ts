// What people ask of the bank, read and checked.
import { cents, RefusedAmount } from '#bank/rules/money.ts';
import { refuse } from '../base/refusal.ts';
import { isDay } from '../base/requests/is-day.ts';
import { CURRENCIES } from './rates.ts';

export const ACCOUNT_TYPES = [
  ['private', 'Private'],
  ['business', 'Business'],
] as const;

/** Money that somebody typed into a field, in cents. A refusal names the field, so that the page can explain it there. */
export function amountOf(typed: string, field = 'amount', status: 400 | 422 = 400): number {
  try {
    return cents(typed, field);
  } catch (failure) {
    return failure instanceof RefusedAmount ? refuse(status, failure.message, { field }) : refuse(status, String(failure));
  }
}

export function checkKind(type: string, currency: string): void {
  if (!ACCOUNT_TYPES.some(([key]) => key === type)) refuse(400, 'Choose an account type');
  if (!CURRENCIES.includes(currency)) refuse(400, 'Choose a currency');
}

export function checkValueDate(date: string): void {
  if (!isDay(date)) refuse(400, 'Choose the value date', { field: 'date' });
}
