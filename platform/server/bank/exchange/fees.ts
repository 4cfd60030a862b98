import type { Fee } from '#bank/rules/records.ts';
import { type Database, row, rows } from '../../base/database.ts';
import { refuse } from '../../base/refusal.ts';

export const allFees = (database: Database): Fee[] => rows(database, 'select kind, label, fixed, bps from bank_fees order by rowid');

export const feeOf = (database: Database, kind: string): Fee | undefined =>
  row(database, 'select kind, label, fixed, bps from bank_fees where kind = ?', kind);

/** Whoever was shown another fee is asked about the new one. A request that names none takes what holds. */
export function checkShownFee(shown: string, now: string): void {
  if (shown && shown !== now) refuse(409, `The fee is now ${now}, not ${shown}. Press again if you agree.`, { fee: now });
}
