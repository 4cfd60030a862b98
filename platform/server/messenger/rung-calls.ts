// The calls that rang in a conversation, as its members find them in their list.
import { type Database, row, run } from '../base/data/database.ts';

export interface Rung {
  conversation: string;
  caller: string;
  audio: number;
}

/** One that rings, or in whose room somebody is. */
export interface OpenCall {
  code: string;
  rangAt: string;
}

declare module '../base/services.ts' {
  interface Services {
    openCalls(): OpenCall[];
  }
}

/** When it began to ring. */
export const rangAt = (database: Database, id: string): string =>
  row<{ rang_at: string }>(database, 'select rang_at from rung_calls where id = ?', id)?.rang_at ?? '';

export const rungCall = (database: Database, id: string): Rung | undefined =>
  row(database, 'select conversation, caller, audio from rung_calls where id = ?', id);

/** Whether it was this person who rang, of all who use the caller's mailbox: they wrote its message. */
export const wasRungBy = (database: Database, id: string, person: string): boolean =>
  !!row(
    database,
    `select 1 from rung_calls join messages using (conversation)
     where rung_calls.id = ?1 and json_extract(more, '$.call.id') = ?1 and person = ?2`,
    id,
    person,
  );

export function noteRung(database: Database, id: string, { conversation, caller, audio }: Rung, ringsUntil: number): void {
  const values = [id, conversation, caller, new Date().toISOString(), audio, ringsUntil];
  run(database, 'insert into rung_calls (id, conversation, caller, rang_at, audio, rings_until) values (?, ?, ?, ?, ?, ?)', ...values);
}

export const noteRingsUntil = (database: Database, id: string, until: number): number =>
  run(database, 'update rung_calls set rings_until = ? where id = ?', until, id);

/** This member did not miss it, whatever they answered. Others of a group may have. */
export function noteHeard(database: Database, id: string, mailbox: string): void {
  run(database, 'insert or ignore into declined_calls values (?, ?)', id, mailbox);
  // It counts no longer among what is unread.
  run(database, 'update chat_list_changes set changes = changes + 1 where mailbox = ?', mailbox);
}
