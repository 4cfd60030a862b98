import type { Fee } from '#bank/rules/records.ts';
import { type Database, row, rows } from '../../base/database.ts';

export const allFees = (database: Database): Fee[] => rows(database, 'select kind, label, fixed, bps from bank_fees order by rowid');

export const feeOf = (database: Database, kind: string): Fee | undefined =>
  row(database, 'select kind, label, fixed, bps from bank_fees where kind = ?', kind);
