// What people ask of the bank, read and checked.
import { cents } from '#bank/rules/money.ts';
import { refuse } from '../base/refusal.ts';
import { CURRENCIES } from './rates.ts';

export const ACCOUNT_TYPES = [
  ['private', 'Private'],
  ['business', 'Business'],
] as const;

export function amountOf(typed: string): number {
  try {
    return cents(typed);
  } catch (failure) {
    return refuse(400, (failure as Error).message);
  }
}

export function checkKind(type: string, currency: string): void {
  if (!ACCOUNT_TYPES.some(([key]) => key === type)) refuse(400, 'Choose an account type');
  if (!CURRENCIES.includes(currency)) refuse(400, 'Choose a currency');
}
