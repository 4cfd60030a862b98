// Which calls ring, for whom, and how they ended.
import { randomUUID } from 'node:crypto';
import type { OfficeCall } from '#messenger/rules/office-calls.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { kept } from '../base/data/kept.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { mailboxesOf, ownMailboxes } from '../mail/mailboxes.ts';
import { type Conversation, hasBlocked, membersOf, nameOf } from '../messenger/conversations.ts';
import { noteHeard, noteRingsUntil, noteRung, type OpenCall, type Rung, rangAt, rungCall, wasRungBy } from '../messenger/rung-calls.ts';
import { addMessage } from '../messenger/store.ts';
import { tellChange } from './changes.ts';
import { isAnybodyIn, makeLink } from './rooms.ts';

const RINGS_MS = 45_000;
/** Between the two moments that are kept of a call's beginning. */
const SLACK_MS = 1000;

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

/** For which of the called mailboxes somebody answers: as themselves, and only where they aren't called for those whose mailbox they read. */
export function calledAs(platform: Platform, call: RungCall, person: Person): string[] {
  const called = calledMailboxes(platform, call);
  const [own, read] = [ownMailboxes(platform.database, person.id), mailboxesOf(platform, person)].map((mailboxes) =>
    called.filter((mailbox) => mailboxes.some(({ id }) => id === mailbox)),
  ) as [string[], string[]];
  return own.length > 0 ? own : read;
}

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

/**
 * The calls that ring for somebody with this mailbox open, each once, the first one first: those for their own mailboxes, whichever they
 * read, and those for this one. Nobody is rung by themselves.
 */
export function ringingForPerson(platform: Platform, person: Person, open: string): { call: RungCall; mailbox: string }[] {
  const mailboxes = new Set([...ownMailboxes(platform.database, person.id).map(({ id }) => id), open]);
  const ringing = new Map<string, { call: RungCall; mailbox: string }>();
  for (const mailbox of mailboxes)
    for (const call of ringingFor(platform, mailbox))
      if (!ringing.has(call.id) && !isCaller(platform, call, person) && calledAs(platform, call, person).includes(mailbox))
        ringing.set(call.id, { call, mailbox });
  return [...ringing.values()].sort((one, other) => one.call.rings_until - other.call.rings_until);
}

export function answer(platform: Platform, call: RungCall, mailbox: string, word: keyof typeof ANSWERS): void {
  const { database } = platform;
  inOneStep(database, () => {
    const sql = `insert into office_call_answers values (?, ?, ?) on conflict do update set accepted = max(accepted, excluded.accepted)`;
    run(database, sql, call.id, mailbox, ANSWERS[word]);
    noteHeard(database, call.id, mailbox);
  });
  // There is nothing left to join.
  if (stateOf(platform, call).declined) endRinging(platform, call.code);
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
  // Whoever has accepted waits there.
  if (ringing.length > 0) tellChange(code);
}

/** Whether somebody is on the caller's side. Of those who are on both, such as an assistant whom her manager calls, only who rang is. */
export function isCaller(platform: Platform, call: RungCall, person: Person | undefined): boolean {
  const own = person ? mailboxesOf(platform, person).map(({ id }) => id) : [];
  if (!own.includes(call.caller)) return false;
  const isCalled = calledMailboxes(platform, call).some((mailbox) => own.includes(mailbox));
  return !isCalled || wasRungBy(platform.database, call.id, person!.id);
}

/** Somebody came into the room by its link, such as from the call's message, instead of accepting where it rings. */
export function noteJoined(platform: Platform, code: string, person: Person | undefined, isWithOthers: boolean): void {
  const [call] = callsWhere(platform.database, 'code = ?', code);
  if (!call || !isWithOthers) return;
  if (isCaller(platform, call, person)) return;
  const own = person ? calledAs(platform, call, person) : [];
  const isRinging = call.rings_until > Date.now();
  // Who comes late has missed nothing, and who declined by mistake has accepted after all.
  for (const mailbox of calledMailboxes(platform, call))
    if (own.includes(mailbox) || (isRinging && !isGroupCall(call))) answer(platform, call, mailbox, 'accept');
}

/** Somebody has left: the one who called, or the last with whom a further member could talk. */
export function noteLeft(platform: Platform, code: string, person: Person | undefined): void {
  const [call] = callsWhere(platform.database, 'code = ?', code);
  if (!isAnybodyIn(platform, code) || (call && isCaller(platform, call, person) && !isGroupCall(call))) endRinging(platform, code);
  else noteGivenUp(platform, code, person);
}

/** Somebody accepted and hung up, perhaps before they were in or seen: nobody else will come, except in a group. */
export function noteGivenUp(platform: Platform, code: string, person: Person | undefined): void {
  const [call] = callsWhere(platform.database, 'code = ?', code);
  if (call && person && !isGroupCall(call) && calledAs(platform, call, person).length > 0) endRinging(platform, code);
}

/**
 * Who has hung up on somebody who came too late: the caller, or whoever accepted before the caller's own camera was there. Nobody while it
 * rings, since the other may still be on their way.
 */
export function whoHungUp(platform: Platform, code: string, person: Person | undefined): string | undefined {
  const [call] = person ? callsWhere(platform.database, 'code = ? and rings_until <= ?', code, Date.now()) : [];
  if (!call) return undefined;
  if (isCaller(platform, call, person)) return whoCameAndWent(platform, call);
  return calledAs(platform, call, person!).length > 0 ? nameOf(platform, call.caller) : undefined;
}

/** With the last who leaves a room it rings no longer, before its time. */
function whoCameAndWent(platform: Platform, { id, rings_until }: RungCall): string | undefined {
  const { database } = platform;
  if (rings_until > Date.parse(rangAt(database, id)) + RINGS_MS - SLACK_MS) return undefined;
  const accepted = row<{ mailbox: string }>(database, 'select mailbox from office_call_answers where call = ? and accepted = 1', id);
  return accepted && nameOf(platform, accepted.mailbox);
}

/** Whether it still rings for others of a group whom this person called: until then they wait, though whoever came first has gone. */
export function awaitsOthers(platform: Platform, code: string, person: Person | undefined): boolean {
  const [call] = person ? callsWhere(platform.database, 'code = ? and rings_until > ?', code, Date.now()) : [];
  return (
    !!call &&
    isGroupCall(call) &&
    isCaller(platform, call, person) &&
    calledMailboxes(platform, call).some((mailbox) => ringingFor(platform, mailbox).some(({ id }) => id === call.id))
  );
}

/** Whether people were invited to this room, and nobody was rung: they come and go as they can. */
export const isMeeting = ({ database }: Platform, code: string): boolean =>
  !row(database, 'select id from office_calls where code = ?', code);

/** Whether somebody meets others in this call's room, or may yet. */
export const isCallOpen = (platform: Platform, code: string): boolean =>
  callsWhere(platform.database, 'code = ?', code).some(({ rings_until }) => rings_until > Date.now()) || isAnybodyIn(platform, code);

/** All calls that are open. */
export function openCalls(platform: Platform): OpenCall[] {
  const { database } = platform;
  // Every chat that somebody looks at asks every few seconds.
  const found = kept(database, 'calls that may be open', () =>
    rows<RingingCall>(
      database,
      'select * from office_calls where rings_until > ? or code in (select room from call_participants)',
      Date.now(),
    ).map((call) => ({ ...call, rangAt: rangAt(database, call.id) })),
  );
  return found.filter(({ code, rings_until }) => rings_until > Date.now() || isAnybodyIn(platform, code));
}
