import { decimalNumber } from '#company/rules/numbers.ts';
import { refuse } from '../../base/refusal.ts';

/** An amount as somebody typed it, with two decimals; refused when it could mean another. */
export function typedAmount(typed: string, what: string): string {
  const [whole = '', decimals = ''] = (decimalNumber(typed, 2) ?? '').split('.');
  if (!whole || whole.length > 11) refuse(400, `Write ${what} with a point, such as 3200.00`);
  return `${whole}.${decimals.padEnd(2, '0')}`;
}
