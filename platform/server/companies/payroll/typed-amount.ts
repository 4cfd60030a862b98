import { MONEY, readAmount, wantedAmount } from '#page/rules/amounts.ts';
import { refuse } from '../../base/refusal.ts';

/** An amount as somebody typed it, with two decimals; refused at its field when it could mean another. */
export function typedAmount(typed: string, what: string, field: string): string {
  const [whole = '', decimals = ''] = (readAmount(typed, MONEY) ?? '').split('.');
  if (!whole || whole.length > 11) refuse(400, wantedAmount(`Write ${what} with a point, such as 3200.00`, typed, MONEY), { field });
  return `${whole}.${decimals.padEnd(2, '0')}`;
}
