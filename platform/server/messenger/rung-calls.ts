// The calls that rang in a conversation, as its members find them in their list.
import { type Database, row, run } from '../base/database.ts';

export interface Rung {
  conversation: string;
  caller: string;
  audio: number;
}

export const rungCall = (database: Database, id: string): Rung | undefined =>
  row(database, 'select conversation, caller, audio from rung_calls where id = ?', id);

export function noteRung(database: Database, id: string, { conversation, caller, audio }: Rung, ringsUntil: number): void {
  const values = [id, conversation, caller, new Date().toISOString(), audio, ringsUntil];
  run(database, 'insert into rung_calls (id, conversation, caller, rang_at, audio, rings_until) values (?, ?, ?, ?, ?, ?)', ...values);
}

export const noteRingsUntil = (database: Database, id: string, until: number): number =>
  run(database, 'update rung_calls set rings_until = ? where id = ?', until, id);

/** Nobody missed it. */
export const noteAnswered = (database: Database, id: string): number =>
  run(database, 'update rung_calls set answered = 1 where id = ?', id);

/** This member did not miss it; others of the group may have. */
export const noteDeclined = (database: Database, id: string, mailbox: string): number =>
  run(database, 'insert or ignore into declined_calls values (?, ?)', id, mailbox);
