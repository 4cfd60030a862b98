// What an entry that is being written comes to, in whole cents.
import { centsText, companyCents, companyMoney } from './numbers.ts';

export interface TypedLine {
  account: string;
  debit: string;
  credit: string;
}

/** The line below the form: both sums, and whether they are the same. */
export function totalsOf(lines: readonly TypedLine[]): { text: string; balanced: boolean } {
  const sum = (side: 'debit' | 'credit'): bigint => lines.reduce((total, line) => total + companyCents(line[side]), 0n);
  const [debits, credits] = [sum('debit'), sum('credit')];
  const money = (cents: bigint): string => companyMoney(centsText(cents));
  const balanced = debits === credits;
  return { text: `Debits ${money(debits)} · credits ${money(credits)}${balanced ? '' : ' · not balanced'}`, balanced };
}
