import { costOf } from '#bank/rules/money.ts';
import type { Fee, FeeKind } from '#bank/rules/records.ts';
import { type Database, rows } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';

export const allFees = (database: Database): Fee[] => rows(database, 'select kind, label, fixed, bps from bank_fees order by rowid');

/** What the bank takes for an amount. */
export const costAt = (database: Database, kind: FeeKind, amount: number): number => costOf(allFees(database), kind, amount);

/** Whoever was shown another fee is asked about the new one. A request that names none takes what holds. */
export function checkShownFee(shown: string, now: string): void {
  if (shown && shown !== now) refuse(409, `The fee is now ${now}, not ${shown}. Press again if you agree.`, { fee: now });
}
