// The rooms of calls: who is in them, and the signals by which their devices find each other. They outlast a restart of the server.
import { randomBytes, randomUUID } from 'node:crypto';
import { type ConferenceJoinAnswer, type ConferenceParticipant, MOST_PARTICIPANTS, type SignalsAnswer } from '#calls/rules/room.ts';
import type { ReceivedSignal } from '#calls/rules/signals.ts';
import { inOneStep, row, rows, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { nextChange, tellChange } from './changes.ts';

export interface CallLink {
  code: string;
  room: string;
  /** Who called or invited. */
  host: string;
  audio: number;
  /** The person who invites to a private chat; empty for every other call. */
  chat_host: string;
}

/** A browser slows down hidden pages, and a line can be gone for a while. */
const SILENT_MS = 30_000;
/** Whoever has joined asks for signals right after, and once more where the line swallows that. */
const COMES_IN_MS = 15_000;
const FORGOTTEN_MS = 15 * 60_000;
/** So long a poll waits for something new. In company a device also looks after its connections between two polls. */
const HELD_MS = { alone: 5000, inCompany: 3000, forOffer: 1500 };
/** A device sends several signals in a row; they go out together. */
const GATHER_MS = 25;

/** Nobody fills a call with people whom they made up: the page that a device opened first gives way, and guests of one network share half of the places. */
const MOST_OF_A_DEVICE = 2;
const MOST_OF_A_NETWORK = MOST_PARTICIPANTS / 2;
/** What may wait for a participant, each signal with what its row takes, and how many that were handled are remembered. */
const MOST_WAITING = 500_000;
const ROW_SIZE = 300;
const MOST_REMEMBERED = 1000;
/** A page that is loaded again is back by then. */
const RETURNS_MS = 8000;
/** One that was not in yet opens its camera anew, too. */
const COMES_LATE_MS = 15_000;

const GONE = 'You are no longer in this call.';

/** What is known of a participant besides their place in the room, which the database keeps over a restart. */
interface Stay {
  cameAt: number;
  /** When they were heard of last. */
  heardAt: number;
  /** They know that they are in, for they have asked or sent something since. The answer to anybody else's join may have been lost. */
  isIn: boolean;
  /** They took the place of their own earlier stay: for the others nobody has come or gone. */
  hasReturned: boolean;
  /** Their page has ended, and may be loaded again. */
  isAway: boolean;
  /** They were there together with others. */
  hasMet: boolean;
  /** Whom they know to be in the room. */
  told: string;
}
const stays = new Map<string, Stay>();

/** Set by the first question: building the pages, and waiting for a server that is just ending, can take a while. */
let startedAt = 0;

/** Whoever came before this server began is in: taken for somebody still coming, they would be hidden from the others. */
function stayOf(id: string): Stay {
  startedAt ||= Date.now();
  return stays.get(id) ?? { cameAt: startedAt, heardAt: startedAt, isIn: true, hasReturned: false, isAway: false, hasMet: false, told: '' };
}
const note = (id: string, news: Partial<Stay>): void => void stays.set(id, { ...stayOf(id), ...news });

/** Those whose page ended before they were in, each with what it does once that is there again. */
const awaited = new Map<string, () => void>();

const silence = (id: string): number => Date.now() - stayOf(id).heardAt;
const idsOf = (participants: readonly ConferenceParticipant[]): string => participants.map(({ id }) => id).join();

export function findLink({ database }: Platform, code: string): CallLink | undefined {
  return row(database, 'select * from call_links where code = ?', code);
}

/** A link that nobody can guess, to a room of its own or to one that has a name. */
export function makeLink(
  { database }: Platform,
  { host, room, audio = false, chatHost = '' }: { host: string; room?: string; audio?: boolean; chatHost?: string },
): string {
  const code = randomBytes(5).toString('hex');
  run(
    database,
    'insert into call_links (code, room, host, audio, chat_host) values (?, ?, ?, ?, ?)',
    code,
    room || code,
    host,
    audio ? 1 : 0,
    chatHost,
  );
  return code;
}

const everybodyIn = ({ database }: Platform, room: string): string[] =>
  rows<{ id: string }>(database, 'select id from call_participants where room = ?', room).map(({ id }) => id);

function rosterOf({ database }: Platform, room: string): ConferenceParticipant[] {
  const all = rows<ConferenceParticipant>(database, 'select id, name from call_participants where room = ? order by rowid', room);
  return all.filter(({ id }) => silence(id) < (stayOf(id).isIn ? SILENT_MS : COMES_IN_MS));
}

/** Those who are not heard of any more, and have not left: they may still talk with the others, whose devices know it. */
function silentIn({ database }: Platform, room: string): ConferenceParticipant[] {
  const all = rows<ConferenceParticipant>(database, 'select id, name from call_participants where room = ? order by rowid', room);
  return all.filter(({ id }) => silence(id) >= SILENT_MS && silence(id) < FORGOTTEN_MS);
}

/** Beside those on one device. */
export function isAnybodyElseIn(platform: Platform, room: string, device: string): boolean {
  const own = rows<{ id: string }>(platform.database, 'select id from call_participants where room = ? and device = ?', room, device);
  return rosterOf(platform, room).some(({ id }) => own.every((one) => one.id !== id));
}

export const isAnybodyIn = (platform: Platform, room: string): boolean => rosterOf(platform, room).length > 0;

/** Whether this participant has met nobody, and can't any more unless somebody comes: the others have left, or were silent before. */
export function meetsNobody(platform: Platform, { id, room }: Participant): boolean {
  const { cameAt, hasMet } = stayOf(id);
  const others = [...rosterOf(platform, room), ...silentIn(platform, room).filter((one) => stayOf(one.id).heardAt > cameAt)];
  return !hasMet && others.every((one) => one.id === id);
}

interface Entering {
  /** A page, also after it was loaded again. */
  client: string;
  name: string;
  device: string;
  /** Where a guest comes from, when that is known. Members are known by themselves. */
  network?: string;
}

/** A page is in a room once: whoever loads it again takes the place of their earlier stay. */
export function enter(platform: Platform, room: string, { client, name, device, network = '' }: Entering): ConferenceJoinAnswer {
  const { database } = platform;
  const others = (id?: string): ConferenceParticipant[] => rosterOf(platform, room).filter((other) => other.id !== id);
  const before = row<{ id: string }>(database, 'select id from call_participants where room = ? and client = ?', room, client)?.id;
  if (before && !stayOf(before).isIn) {
    note(before, { isAway: false });
    return { participantId: before, room, participants: others(before) };
  }
  const othersFrom = (column: 'device' | 'network', value: string): ConferenceParticipant[] => {
    const its = new Set(
      rows<{ id: string }>(database, `select id from call_participants where room = ? and ${column} = ?`, room, value).map((one) => one.id),
    );
    return others(before).filter((one) => its.has(one.id));
  };
  if (others(before).length >= MOST_PARTICIPANTS) refuse(409, `This call is full: ${MOST_PARTICIPANTS} people are in it.`);
  if (network && othersFrom('network', network).length >= MOST_OF_A_NETWORK)
    refuse(409, `Up to ${MOST_OF_A_NETWORK} guests from one place can be in a call.`);
  const id = randomUUID();
  inOneStep(database, () => {
    forgetSilent(platform);
    for (const earlier of othersFrom('device', device).slice(0, 1 - MOST_OF_A_DEVICE)) remove(platform, earlier.id);
    if (before) run(database, 'update call_participants set client = id where id = ?', before);
    run(
      database,
      'insert into call_participants (id, room, client, name, device, network) values (?, ?, ?, ?, ?, ?)',
      ...[id, room, client, name, device, network],
    );
    if (before) {
      // What the others wrote meanwhile still arrives, and what this page sent before is not taken again.
      for (const side of ['recipient', 'sender'])
        run(database, `update or ignore call_signals set ${side} = ? where ${side} = ? and type = 'chat'`, id, before);
      note(id, { hasReturned: true, hasMet: stayOf(before).hasMet });
      remove(platform, before);
    }
  });
  const now = Date.now();
  note(id, { cameAt: now, heardAt: now, isIn: false });
  tellChange(room);
  const participants = others(id);
  note(id, { told: idsOf([...participants, { id, name }]) });
  return { participantId: id, room, participants };
}

function forgetSilent(platform: Platform): void {
  for (const { id } of rows<{ id: string }>(platform.database, 'select id from call_participants'))
    if (silence(id) > FORGOTTEN_MS) remove(platform, id);
}

function remove({ database }: Platform, id: string): void {
  run(database, 'delete from call_participants where id = ?', id);
  // Their last words still arrive.
  run(database, "delete from call_signals where sender = ? and type <> 'chat'", id);
  stays.delete(id);
}

export interface Participant {
  id: string;
  room: string;
  name: string;
}

/** As which a page is in a room. */
export const participantOf = ({ database }: Platform, room: string, client: string): Participant | undefined =>
  row(database, 'select id, room, name from call_participants where room = ? and client = ?', room, client);

/** The participant that a request names, when it comes from their device. */
export function requireParticipant({ database }: Platform, room: string, client: string, id: string): Participant {
  const sql = 'select id, room, name from call_participants where id = ? and room = ? and client = ?';
  const participant = row<Participant>(database, sql, id, room, client) ?? refuse(410, GONE);
  if (!stayOf(id).isIn) tellChange(room);
  note(id, { isIn: true, heardAt: Date.now() });
  return participant;
}

export function leave(platform: Platform, { id, room }: Participant): void {
  inOneStep(platform.database, () => remove(platform, id));
  tellChange(room);
}

/** Their page has ended, and may be there again in a moment: only if it is not, they leave. True when they have. */
export async function leaveUnlessBack(platform: Platform, participant: Participant): Promise<boolean> {
  const { id } = participant;
  note(id, { isAway: true });
  await new Promise((resolve) => setTimeout(resolve, RETURNS_MS).unref());
  const isStillAway = stayOf(id).isAway;
  if (isStillAway) leave(platform, participant);
  return isStillAway;
}

/** Whether a page that ended before it was in is not there after a while either. */
export async function staysAway(platform: Platform, room: string, client: string): Promise<boolean> {
  const isBack = await new Promise<boolean>((resolve) => {
    awaited.set(client, () => resolve(true));
    setTimeout(resolve, COMES_LATE_MS, false).unref();
  });
  awaited.delete(client);
  if (isBack) return false;
  const id = participantOf(platform, room, client)?.id;
  return rosterOf(platform, room).every((one) => one.id !== id);
}

/** A page that ended before it was in is there again. Its person may be asked for the camera for long. */
export const noteBack = (client: string): void => awaited.get(client)?.();

interface NewSignal {
  type: ReceivedSignal['type'];
  payload: unknown;
  request: string;
}

/** Hands a signal to another in the room, or to all others: to each of them, or to nobody. One that came before is not taken again. */
export function post(platform: Platform, { id, room }: Participant, { type, payload, request }: NewSignal, to?: string): void {
  const { database } = platform;
  const words = JSON.stringify(payload ?? null);
  const hasRoom = (recipient: string): boolean => waitingSize(platform, recipient) + words.length <= MOST_WAITING;
  if (to && !hasRoom(to)) refuse(429, 'Too much waits for this participant.');
  // Who has been silent for long may be gone, and holds up nobody.
  const full = to ? undefined : rosterOf(platform, room).find((one) => one.id !== id && !hasRoom(one.id));
  if (full) refuse(429, `${full.name} has not received the last messages yet. Send this one again in a moment.`);
  const sql = `insert or ignore into call_signals (recipient, sender, request, type, payload)
    select id, ?, ?, ?, ? from call_participants where room = ? and id = ?`;
  // Who has left meanwhile misses nothing.
  for (const recipient of to ? [to] : everybodyIn(platform, room))
    if (recipient !== id && (to || hasRoom(recipient))) run(database, sql, id, request, type, words, room, recipient);
  tellChange(room);
}

/**
 * What waits for a participant, as soon as there is something new: signals, or somebody who came or went. `mayStay` is asked meanwhile,
 * and refuses the participant whose call is over.
 */
export async function news(
  platform: Platform,
  { id, room }: Participant,
  handled: readonly string[],
  mayStay = (): void => {},
): Promise<SignalsAnswer> {
  const { database } = platform;
  inOneStep(database, () => {
    const done = "update call_signals set is_handled = 1, payload = '' where id = ? and recipient = ?";
    for (const signal of handled) run(database, done, signal, id);
    const last = `select id from call_signals where recipient = ? and is_handled = 1 order by id desc limit 1 offset ?`;
    if (handled.length > 0)
      run(database, `delete from call_signals where recipient = ? and is_handled = 1 and id <= (${last})`, id, id, MOST_REMEMBERED);
  });
  const began = Date.now();
  for (;;) {
    mayStay();
    const signals = waitingFor(platform, id);
    const known = new Set([id, ...stayOf(id).told.split(','), ...signals.map(({ from }) => from)]);
    // Whoever comes in is told of together with their offer, or the offer would wait for the next poll.
    const present = rosterOf(platform, room);
    const participants = present.filter((one) => known.has(one.id) || stayOf(one.id).hasReturned || stayOf(one.id).isIn);
    if (participants.every((one) => one.id !== id)) refuse(410, GONE);
    if (participants.length > 1) note(id, { hasMet: true });
    const silent = silentIn(platform, room);
    const shown = idsOf([...participants, ...silent]);
    const held = participants.length > 1 ? HELD_MS.inCompany : HELD_MS.alone;
    const left = began + held + (present.length > participants.length ? HELD_MS.forOffer : 0) - Date.now();
    if (signals.length > 0 || shown !== stayOf(id).told || left <= 0) {
      note(id, { told: shown });
      return { participants, silent, signals };
    }
    if (await nextChange(room, left)) await new Promise((resolve) => setTimeout(resolve, GATHER_MS));
  }
}

const waitingSize = ({ database }: Platform, id: string): number =>
  row<{ size: number }>(
    database,
    'select coalesce(sum(length(payload) + ?), 0) as size from call_signals where recipient = ? and is_handled = 0',
    ROW_SIZE,
    id,
  )!.size;

function waitingFor({ database }: Platform, id: string): ReceivedSignal[] {
  const found = rows<{ id: number; sender: string; type: ReceivedSignal['type']; payload: string }>(
    database,
    'select id, sender, type, payload from call_signals where recipient = ? and is_handled = 0 order by id',
    id,
  );
  return found.map(({ id, sender, type, payload }) => ({ id, from: sender, type, payload: JSON.parse(payload) }));
}
