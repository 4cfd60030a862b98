// The calls that rang in a conversation, as its members find them in their list.
import { type Database, row, run } from '../base/database.ts';

export interface Rung {
  conversation: string;
  caller: string;
  audio: number;
}

export const rungCall = (database: Database, id: string): Rung | undefined =>
  row(database, 'select conversation, caller, audio from rung_calls where id = ?', id);

export function noteRung(database: Database, id: string, { conversation, caller, audio }: Rung): void {
  const values = [id, conversation, caller, new Date().toISOString(), audio];
  run(database, 'insert into rung_calls (id, conversation, caller, rang_at, audio) values (?, ?, ?, ?, ?)', ...values);
}

/** Nobody missed it. */
export const noteAnswered = (database: Database, id: string): number =>
  run(database, 'update rung_calls set answered = 1 where id = ?', id);
