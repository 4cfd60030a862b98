// Who did what in the treasury. Each record carries the mark of the one before it, so that none can be changed or taken out unseen.
import { createHash } from 'node:crypto';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { bookerNames } from '../statements.ts';

export const auditTables = `
  create table bank_treasury_audit (
    no integer primary key autoincrement, action text not null, body text not null, result text not null, by text not null,
    at integer not null, mark text not null);`;

const SHOWN = 50;

interface KeptRecord {
  no: number;
  action: string;
  body: string;
  result: string;
  by: string;
  at: number;
  mark: string;
}

const markAfter = (before: string, { action, body, result, by, at }: Omit<KeptRecord, 'no' | 'mark'>): string =>
  createHash('sha256')
    .update(JSON.stringify([before, action, body, result, by, at]))
    .digest('hex');

export function record(database: Database, by: string, action: string, body: unknown, result: unknown): void {
  const before = row<{ mark: string }>(database, 'select mark from bank_treasury_audit order by no desc limit 1')?.mark ?? '';
  const entry = { action, body: JSON.stringify(body), result: JSON.stringify(result), by, at: Date.now() };
  const mark = markAfter(before, entry);
  const values = [entry.action, entry.body, entry.result, by, entry.at, mark];
  run(database, 'insert into bank_treasury_audit (action, body, result, by, at, mark) values (?, ?, ?, ?, ?, ?)', ...values);
}

/** How far the chain was last found whole. */
const checked = new WeakMap<Database, { no: number; mark: string }>();

/** After a write only what came since the last look is checked; whoever opens the treasury has all of it looked through. */
export function isChainWhole(database: Database, fromTheStart: boolean): boolean {
  let { no, mark } = (!fromTheStart && checked.get(database)) || { no: 0, mark: '' };
  for (const entry of rows<KeptRecord>(database, 'select * from bank_treasury_audit where no > ? order by no', no)) {
    if (entry.no !== no + 1 || entry.mark !== markAfter(mark, entry)) return false;
    ({ no, mark } = entry);
  }
  checked.set(database, { no, mark });
  return true;
}

export function auditRecords(database: Database): { audit: Record<string, unknown>[]; earlierAudit: number } {
  const nameOf = bookerNames(database);
  const kept = rows<KeptRecord>(database, 'select * from bank_treasury_audit order by no desc limit ?', SHOWN).reverse();
  return {
    earlierAudit: (kept[0]?.no ?? 1) - 1,
    audit: kept.map(({ no, action, body, by, at, mark }) => {
      return { no, action, body: JSON.parse(body), by: nameOf(by), at: new Date(at).toISOString(), mark };
    }),
  };
}
