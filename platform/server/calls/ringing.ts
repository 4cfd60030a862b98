// Which calls ring, for whom, and how they ended.
import { randomUUID } from 'node:crypto';
import type { OfficeCall } from '#messenger/rules/office-calls.ts';
import { type Database, inOneStep, rows, run } from '../base/database.ts';
import { kept } from '../base/kept.ts';
import type { Platform } from '../base/platform.ts';
import type { Person } from '../base/sessions.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';
import { type Conversation, hasBlocked, membersOf, nameOf } from '../messenger/conversations.ts';
import { noteAnswered, noteDeclined, noteRingsUntil, noteRung, type Rung, rungCall } from '../messenger/rung-calls.ts';
import { addMessage } from '../messenger/store.ts';
import { tellChange } from './changes.ts';
import { makeLink } from './rooms.ts';

const RINGS_MS = 45_000;

interface RingingCall {
  id: string;
  code: string;
  rings_until: number;
}
export type RungCall = RingingCall & Rung;

const callsWhere = (database: Database, condition: string, ...values: (string | number)[]): RungCall[] =>
  rows<RingingCall>(database, `select * from office_calls where ${condition}`, ...values).flatMap((call) => {
    const rung = rungCall(database, call.id);
    return rung ? { ...call, ...rung } : [];
  });

export const isGroupCall = ({ conversation }: RungCall): boolean => conversation.startsWith('group:');

export function ring(platform: Platform, conversation: Conversation, person: Person, audio: boolean): { id: string; code: string } {
  const { database } = platform;
  const id = randomUUID();
  const code = makeLink(platform, { host: nameOf(platform, conversation.mailbox), audio });
  addMessage(platform, conversation, { person: person.id, body: '', call: { id, code, audio } });
  const ringsUntil = Date.now() + RINGS_MS;
  noteRung(database, id, { conversation: conversation.id, caller: conversation.mailbox, audio: audio ? 1 : 0 }, ringsUntil);
  run(database, 'insert into office_calls values (?, ?, ?)', id, code, ringsUntil);
  return { id, code };
}

export const findCall = ({ database }: Platform, id: string): RungCall | undefined => callsWhere(database, 'id = ?', id)[0];

export const calledMailboxes = ({ database }: Platform, { conversation, caller }: RungCall): string[] =>
  membersOf(database, conversation).filter((mailbox) => mailbox !== caller);

/** As it is kept. Who has accepted on one device is in the call, whatever another device says. */
const ANSWERS = { accept: 1, decline: 0, unable: -1 };

/** How it stands for the one who calls. */
export function stateOf(platform: Platform, call: RungCall): OfficeCall {
  const answers = rows<{ accepted: number }>(platform.database, 'select accepted from office_call_answers where call = ?', call.id);
  const accepted = answers.some((answer) => answer.accepted === 1);
  const declined = !accepted && answers.length > 0 && answers.length === calledMailboxes(platform, call).length;
  const unable = declined && answers.every((answer) => answer.accepted === ANSWERS.unable);
  return { accepted, declined, unable, ringing: !accepted && !declined && call.rings_until > Date.now() };
}

const lastRing = (database: Database): number =>
  kept(
    database,
    'the last ring',
    () => rows<{ until: number | null }>(database, 'select max(rings_until) as until from office_calls')[0]?.until ?? 0,
  );

/** The calls that ring for a mailbox now, the first one first. */
export function ringingFor(platform: Platform, mailbox: string): RungCall[] {
  // Everybody asks every few seconds, and mostly nobody calls.
  if (lastRing(platform.database) <= Date.now()) return [];
  const ringing = callsWhere(
    platform.database,
    `rings_until > ? and not exists (select 1 from office_call_answers where call = office_calls.id and mailbox = ?) order by rings_until`,
    Date.now(),
    mailbox,
  );
  return ringing.filter(
    (call) =>
      call.caller !== mailbox &&
      membersOf(platform.database, call.conversation).includes(mailbox) &&
      (isGroupCall(call) || !hasBlocked(platform, mailbox, call.caller)),
  );
}

export function answer(platform: Platform, call: RungCall, mailbox: string, word: keyof typeof ANSWERS): void {
  const { database } = platform;
  inOneStep(database, () => {
    const sql = `insert into office_call_answers values (?, ?, ?) on conflict do update set accepted = max(accepted, excluded.accepted)`;
    run(database, sql, call.id, mailbox, ANSWERS[word]);
    // Who declined has missed nothing; in a group the others may have.
    if (word === 'accept' || !isGroupCall(call)) noteAnswered(database, call.id);
    else noteDeclined(database, call.id, mailbox);
  });
  tellChange(call.id);
}

export function endRinging({ database }: Platform, code: string): void {
  const ringing = rows<{ id: string }>(database, 'select id from office_calls where code = ? and rings_until > ?', code, Date.now());
  for (const { id } of ringing) {
    const now = Date.now();
    run(database, 'update office_calls set rings_until = ? where id = ?', now, id);
    noteRingsUntil(database, id, now);
    tellChange(id);
  }
}

/** Somebody came into the room by its link, such as from the call's message, instead of accepting where it rings. */
export function noteJoined(platform: Platform, code: string, person: Person | undefined, isWithOthers: boolean): void {
  const [call] = callsWhere(platform.database, 'code = ? and rings_until > ?', code, Date.now());
  if (!call || !isWithOthers) return;
  const called = calledMailboxes(platform, call);
  const own = person ? mailboxesOf(platform, person).map(({ id }) => id) : [];
  if (own.includes(call.caller)) return;
  for (const mailbox of called) if (own.includes(mailbox) || !isGroupCall(call)) answer(platform, call, mailbox, 'accept');
}
