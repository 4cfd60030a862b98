// Which calls ring, for whom, and how they ended.
import { randomUUID } from 'node:crypto';
import { inOneStep, row, rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import type { Person } from '../base/sessions.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';
import { type Conversation, hasBlocked, membersOf, nameOf } from '../messenger/conversations.ts';
import { addMessage } from '../messenger/store.ts';
import { tellChange } from './changes.ts';
import { makeLink } from './rooms.ts';

const RINGS_MS = 45_000;

export interface RungCall {
  id: string;
  code: string;
  conversation: string;
  caller: string;
  audio: number;
  rings_until: number;
}
const CALL = 'select office_calls.*, conversation, caller, audio from office_calls join rung_calls on rung_calls.id = office_calls.id';

export const isGroupCall = ({ conversation }: RungCall): boolean => conversation.startsWith('group:');

export function ring(platform: Platform, conversation: Conversation, person: Person, audio: boolean): { id: string; code: string } {
  const { database } = platform;
  const id = randomUUID();
  const code = makeLink(platform, { host: nameOf(platform, conversation.mailbox), audio });
  addMessage(platform, conversation, { person: person.id, body: '', call: { id, code, audio } });
  const now = Date.now();
  const rung = [id, conversation.id, conversation.mailbox, new Date(now).toISOString(), audio ? 1 : 0];
  run(database, 'insert into rung_calls (id, conversation, caller, rang_at, audio) values (?, ?, ?, ?, ?)', ...rung);
  run(database, 'insert into office_calls values (?, ?, ?)', id, code, now + RINGS_MS);
  return { id, code };
}

export const findCall = ({ database }: Platform, id: string): RungCall | undefined =>
  row(database, `${CALL} where office_calls.id = ?`, id);

export const calledMailboxes = ({ database }: Platform, { conversation, caller }: RungCall): string[] =>
  membersOf(database, conversation).filter((mailbox) => mailbox !== caller);

/** How it stands for the one who calls. */
export function stateOf(platform: Platform, call: RungCall): { accepted: boolean; declined: boolean; ringing: boolean } {
  const answers = rows<{ accepted: number }>(platform.database, 'select accepted from office_call_answers where call = ?', call.id);
  const accepted = answers.some((answer) => answer.accepted === 1);
  const declined = !accepted && answers.length > 0 && answers.length === calledMailboxes(platform, call).length;
  return { accepted, declined, ringing: !accepted && !declined && call.rings_until > Date.now() };
}

/** The calls that ring for a mailbox now, the first one first. */
export function ringingFor(platform: Platform, mailbox: string): RungCall[] {
  const ringing = rows<RungCall>(
    platform.database,
    `${CALL} where caller <> ?1 and rings_until > ?2
       and not exists (select 1 from office_call_answers where call = office_calls.id and mailbox = ?1) order by rings_until`,
    mailbox,
    Date.now(),
  );
  return ringing.filter(
    (call) =>
      membersOf(platform.database, call.conversation).includes(mailbox) &&
      (isGroupCall(call) || !hasBlocked(platform, mailbox, call.caller)),
  );
}

export function answer(platform: Platform, call: RungCall, mailbox: string, accepted: boolean): void {
  const { database } = platform;
  inOneStep(database, () => {
    // Who has accepted on one device is in the call, whatever another device says.
    const sql = `insert into office_call_answers values (?, ?, ?) on conflict do update set accepted = max(accepted, excluded.accepted)`;
    run(database, sql, call.id, mailbox, accepted ? 1 : 0);
    // Who declined has missed nothing; in a group the others may have.
    if (accepted || !isGroupCall(call)) run(database, 'update rung_calls set answered = 1 where id = ?', call.id);
  });
  tellChange(call.id);
}

export function endRinging({ database }: Platform, code: string): void {
  const ringing = rows<{ id: string }>(database, 'select id from office_calls where code = ? and rings_until > ?', code, Date.now());
  for (const { id } of ringing) {
    run(database, 'update office_calls set rings_until = ? where id = ?', Date.now(), id);
    tellChange(id);
  }
}

/** Somebody came into the room by its link, such as from the call's message, instead of accepting where it rings. */
export function noteJoined(platform: Platform, code: string, person: Person | undefined, isWithOthers: boolean): void {
  const call = row<RungCall>(platform.database, `${CALL} where code = ? and rings_until > ?`, code, Date.now());
  if (!call || !isWithOthers) return;
  const called = calledMailboxes(platform, call);
  const own = person ? mailboxesOf(platform, person).map(({ id }) => id) : [];
  if (own.includes(call.caller)) return;
  for (const mailbox of called) if (own.includes(mailbox) || !isGroupCall(call)) answer(platform, call, mailbox, true);
}
