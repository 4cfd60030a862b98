// The messages of all conversations: as a member reads them, and what members do to them.
import { randomUUID } from 'node:crypto';
import type { KindName } from '#messenger/rules/message-kinds.ts';
import type { ChatAttachment, ChatMessage } from '#messenger/rules/records.ts';
import { type Database, inOneStep, noteInPassing, row, rows, run, type Value } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { SENDERS } from '../mail/house-addresses.ts';
import { nameOfMailbox } from '../mail/mailboxes.ts';
import { tellDevices } from './alerts.ts';
import { beginConversation, type Conversation, hasBlocked, markReadUpTo, requirePresent, touchConversation } from './conversations.ts';
import { wordsOf } from './words.ts';

/** The folder of the files that messages carry. */
export const FILES = 'messages';
/** That of the sides of business cards. */
export const CARDS = 'message-cards';
const PAGE = 100;
const CALL_BEGINS_MS = 5000;

interface MessageRow {
  place: number;
  id: string;
  person: string;
  sender: string;
  body: string;
  sent_at: string;
  edited_at: string | null;
  deleted_at: string | null;
  reply_to: string | null;
  more: string;
  was_blocked: number;
}
export interface MessageFile {
  id: string;
  name: string;
  content_type: string;
  size: number;
  digest: string;
  voice: number;
  duration: number | null;
}
/** What a message can hold beside its words and files. */
export type Contents = Pick<ChatMessage, 'forwarded' | 'fromBank' | KindName>;

const MESSAGE = `select messages.rowid as place, messages.id, person, sender, body, sent_at, edited_at, deleted_at, reply_to, more,
  exists (select 1 from hidden_messages where message = messages.id and was_blocked = 1) as was_blocked from messages`;
/** Takes the conversation, the moment up to which it is cleared, and the reading mailbox. */
const SEEN_BY = `conversation = ? and sent_at > ? and not exists (select 1 from hidden_messages where message = messages.id and mailbox = ?)`;
const reader = ({ id, clearedUpTo, mailbox }: Conversation): Value[] => [id, clearedUpTo, mailbox];
const marks = (list: readonly unknown[]): string => list.map(() => '?').join(', ');

/** The latest messages, oldest first, or those before the one named. */
export function readPage(platform: Platform, conversation: Conversation, before?: string): { messages: ChatMessage[]; more: boolean } {
  const { database } = platform;
  const next =
    before &&
    row<{ place: number; sent_at: string }>(
      database,
      'select rowid as place, sent_at from messages where id = ? and conversation = ?',
      before,
      conversation.id,
    );
  if (before && !next) return { messages: [], more: false };
  const found = rows<MessageRow>(
    database,
    `${MESSAGE} where ${SEEN_BY} ${next ? 'and (sent_at, messages.rowid) < (?, ?)' : ''} order by sent_at desc, messages.rowid desc limit ?`,
    ...reader(conversation),
    ...(next ? [next.sent_at, next.place] : []),
    PAGE + 1,
  );
  return { messages: complete(platform.database, found.slice(0, PAGE).reverse()), more: found.length > PAGE };
}

/** The codes of the calls in this conversation, forwarded ones too, that can still be joined. */
export function openCallsIn({ database }: Platform, conversation: Conversation): string[] {
  const open = servicesOf(database).openCalls?.() ?? [];
  return open.flatMap(({ code, rangAt }) => {
    // The call's own message stands there a moment before it rings.
    const since = new Date(Date.parse(rangAt) - CALL_BEGINS_MS).toISOString();
    const sql = `select 1 from messages where ${SEEN_BY} and sent_at >= ? and json_extract(more, '$.call.code') = ? limit 1`;
    return row(database, sql, ...reader(conversation), since, code) ? [code] : [];
  });
}

/** There are messages before the latest page. */
export const hasMore = ({ database }: Platform, conversation: Conversation): boolean =>
  rows(database, `select 1 from messages where ${SEEN_BY} limit ?`, ...reader(conversation), PAGE + 1).length > PAGE;

/** Notes that a member has the latest message on screen. */
export function readToTheEnd(platform: Platform, conversation: Conversation): void {
  const last = row<{ at: string | null }>(
    platform.database,
    `select max(sent_at) as at from messages where ${SEEN_BY}`,
    ...reader(conversation),
  );
  const { at } = last ?? {};
  if (at) noteInPassing(() => markReadUpTo(platform, conversation, at));
}

export function findMessage(platform: Platform, conversation: Conversation, id: string): ChatMessage | undefined {
  return complete(
    platform.database,
    rows<MessageRow>(platform.database, `${MESSAGE} where ${SEEN_BY} and messages.id = ?`, ...reader(conversation), id),
  )[0];
}

export const requireMessage = (platform: Platform, conversation: Conversation, id: string): ChatMessage =>
  findMessage(platform, conversation, id) ?? refuse(404, 'This message is no longer there.');

/** Adds to messages what lies in other tables: their files and reactions, and the words that they answer. */
function complete(database: Database, found: readonly MessageRow[]): ChatMessage[] {
  if (found.length === 0) return [];
  const ids = found.map(({ id }) => id);
  const files = byMessage(
    rows<MessageFile & { message: string; is_card: number }>(
      database,
      `select message_files.*, (select count(*) from message_card_sides where media = id) as is_card from message_files
       where message in (${marks(ids)}) order by place`,
      ...ids,
    ),
  );
  const reactions = byMessage(
    rows<{ message: string; mailbox: string; emoji: string }>(
      database,
      `select * from message_reactions where message in (${marks(ids)}) order by rowid`,
      ...ids,
    ),
  );
  const answered = [...new Set(found.flatMap(({ reply_to }) => reply_to ?? []))];
  const quotes = new Map(
    answered.length === 0
      ? []
      : complete(
          database,
          rows<MessageRow>(database, `${MESSAGE} where messages.id in (${marks(answered)})`, ...answered).map((one) => ({
            ...one,
            reply_to: null,
          })),
        ).map((quoted) => [quoted.id, quoted]),
  );
  return found.map((message) => {
    const quoted = quotes.get(message.reply_to ?? '');
    const contents = JSON.parse(message.more) as Contents;
    return {
      id: message.id,
      senderId: message.person,
      senderProfileId: message.sender,
      sender: contents.fromBank ? SENDERS.bank : (nameOfMailbox(database, message.sender) ?? ''),
      body: message.body,
      sentAt: message.sent_at,
      editedAt: message.edited_at ?? undefined,
      deletedAt: message.deleted_at ?? undefined,
      neverCame: message.was_blocked === 1 || undefined,
      ...contents,
      sealed: contents.sealed && wayTo(contents.sealed.token),
      replyTo: quoted && { id: quoted.id, senderProfileId: quoted.senderProfileId, sender: quoted.sender, text: wordsOf(quoted) },
      // The files of an encrypted message lie on its own page.
      attachments: contents.sealed ? undefined : files.get(message.id)?.map(attachment),
      reactions: reactions.has(message.id)
        ? Object.fromEntries(reactions.get(message.id)!.map(({ mailbox, emoji }) => [mailbox, emoji]))
        : undefined,
    };
  });
}

/** What the conversation shows in the place of an encrypted message: a code to scan, and the way to its own page. */
const wayTo = (token: string): ChatMessage['sealed'] => ({ token, qr: `/mail/encrypted/${token}/code` });

function byMessage<Row extends { message: string }>(found: readonly Row[]): Map<string, Row[]> {
  const groups = new Map<string, Row[]>();
  for (const one of found) groups.set(one.message, [...(groups.get(one.message) ?? []), one]);
  return groups;
}

const attachment = (file: MessageFile & { is_card: number }): ChatAttachment => ({
  name: file.name,
  contentType: file.content_type,
  media: file.id,
  voice: file.voice === 1 || undefined,
  duration: file.duration ?? undefined,
  faces: file.is_card ? ['front', 'back'] : undefined,
});

export interface NewMessage extends Contents {
  person: string;
  body: string;
  replyTo?: string;
  clientMessageId?: string;
  files?: readonly MessageFile[];
  /** For example data; else now. */
  sentAt?: string;
}

/** What this mailbox sent under this id before, whatever has become of it since. */
export function sentBefore({ database }: Platform, mailbox: string, clientMessageId: string): ChatMessage | undefined {
  if (!clientMessageId) return undefined;
  return complete(database, rows<MessageRow>(database, `${MESSAGE} where sender = ? and client_id = ?`, mailbox, clientMessageId))[0];
}

/** Adds a message to its conversation and answers its id. */
export function addMessage(
  platform: Platform,
  conversation: Conversation,
  { person, body, replyTo, clientMessageId, files = [], sentAt, ...contents }: NewMessage,
): string {
  const { database } = platform;
  const id = randomUUID();
  requirePresent(platform, conversation);
  inOneStep(database, () => {
    beginConversation(platform, conversation);
    run(
      database,
      'insert into messages (id, conversation, sender, person, body, sent_at, reply_to, client_id, more) values (?, ?, ?, ?, ?, ?, ?, ?, ?)',
      id,
      conversation.id,
      conversation.mailbox,
      person,
      body,
      sentAt ?? nextMoment(platform, conversation.id),
      replyTo || null,
      clientMessageId || null,
      JSON.stringify(contents),
    );
    files.forEach((file, place) => {
      run(
        database,
        'insert into message_files (message, place, id, name, content_type, size, digest, voice, duration) values (?, ?, ?, ?, ?, ?, ?, ?, ?)',
        id,
        place,
        file.id,
        file.name,
        file.content_type,
        file.size,
        file.digest,
        file.voice,
        file.duration,
      );
    });
    const [partner = ''] = conversation.others;
    if (!conversation.isGroup && hasBlocked(platform, partner, conversation.mailbox))
      run(database, 'insert into hidden_messages values (?, ?, 1)', id, partner);
    touchConversation(platform, conversation.id);
  });
  // Example data is no news.
  if (!sentAt) {
    const message = messageById(database, id)!;
    tellDevices(platform, conversation, message.sender, wordsOf(message));
  }
  return id;
}

const messageById = (database: Database, id: string): ChatMessage | undefined =>
  complete(database, rows<MessageRow>(database, `${MESSAGE} where messages.id = ?`, id))[0];

/** Receipts name a moment up to which somebody has read, so no two messages of a conversation share one. */
function nextMoment({ database }: Platform, conversation: string): string {
  const last = row<{ at: string | null }>(database, 'select max(sent_at) as at from messages where conversation = ?', conversation)?.at;
  return new Date(Math.max(Date.now(), last ? Date.parse(last) + 1 : 0)).toISOString();
}

export function changeWords(platform: Platform, conversation: Conversation, id: string, body: string): void {
  inOneStep(platform.database, () => {
    run(platform.database, 'update messages set body = ?, edited_at = ? where id = ?', body, new Date().toISOString(), id);
    touchConversation(platform, conversation.id);
  });
}

/** Takes a message back from everybody: its words, files and reactions are gone for good. */
export function deleteForAll(platform: Platform, conversation: Conversation, id: string): void {
  const { database } = platform;
  inOneStep(database, () => {
    run(database, "update messages set body = '', more = '{}', reply_to = null, deleted_at = ? where id = ?", new Date().toISOString(), id);
    run(database, 'delete from message_files where message = ?', id);
    run(database, 'delete from message_reactions where message = ?', id);
    run(database, 'delete from sealed_messages where message = ?', id);
    touchConversation(platform, conversation.id);
  });
}

/** Takes a conversation that nobody has any more out of the house. */
export function dropConversation({ database }: Platform, id: string): void {
  run(database, 'delete from messages where conversation = ?', id);
  run(database, 'delete from conversations where id = ?', id);
}

export function hideMessage(platform: Platform, conversation: Conversation, id: string): void {
  run(platform.database, 'insert or ignore into hidden_messages values (?, ?, 0)', id, conversation.mailbox);
  touchConversation(platform, conversation.id);
}

/** Each member has one reaction to a message. Whoever does not say what is `wanted` takes it back with the same again. */
export function react(
  platform: Platform,
  conversation: Conversation,
  message: ChatMessage,
  emoji: string,
  wanted = message.reactions?.[conversation.mailbox] !== emoji,
): void {
  const { database } = platform;
  inOneStep(database, () => {
    const isTaken = wanted || message.reactions?.[conversation.mailbox] === emoji;
    if (isTaken) run(database, 'delete from message_reactions where message = ? and mailbox = ?', message.id, conversation.mailbox);
    if (wanted) run(database, 'insert into message_reactions values (?, ?, ?)', message.id, conversation.mailbox, emoji);
    touchConversation(platform, conversation.id);
  });
}

/** What was said so far is gone for this member alone. What came after `upTo` they haven't seen yet. */
export function clearConversation(platform: Platform, { id, mailbox }: Conversation, upTo = ''): void {
  const written = row<{ at: string | null }>(platform.database, 'select max(sent_at) as at from messages where conversation = ?', id)?.at;
  const last = written && upTo && upTo < written ? upTo : (written ?? new Date().toISOString());
  run(
    platform.database,
    'update conversation_members set cleared_up_to = max(cleared_up_to, ?), read_up_to = max(read_up_to, ?) where conversation = ? and mailbox = ?',
    last,
    last,
    id,
    mailbox,
  );
  touchConversation(platform, id);
}

/** A group in which nobody has written yet, since when this member is in it. */
export const emptyGroups = ({ database }: Platform, mailbox: string): { conversation: string; joinedAt: string }[] =>
  rows(
    database,
    `select conversation, joined_at as joinedAt from conversation_members as own where mailbox = ? and joined_at > cleared_up_to
       and conversation like 'group:%' and not exists (select 1 from messages where messages.conversation = own.conversation)`,
    mailbox,
  );

/** Of the calls that ring in a conversation, those wait for somebody that they missed. */
const HEARD_CALL = `exists (select 1 from rung_calls where rung_calls.id = json_extract(more, '$.call.id') and rung_calls.conversation = messages.conversation
  and (answered = 1 or exists (select 1 from declined_calls where call = rung_calls.id and declined_calls.mailbox = own.mailbox)))`;

/** Each conversation of a mailbox that holds something for it, with its latest message and how many of the others' wait to be read. */
export function latestOf({ database }: Platform, mailbox: string): { conversation: string; unread: number; message: ChatMessage }[] {
  const visible = `messages.conversation = own.conversation and sent_at > own.cleared_up_to
    and not exists (select 1 from hidden_messages where message = messages.id and hidden_messages.mailbox = own.mailbox)`;
  const found = rows<{ conversation: string; last: string | null; unread: number }>(
    database,
    `select own.conversation, (select id from messages where ${visible} order by sent_at desc, rowid desc limit 1) as last,
       (select count(*) from (select 1 from messages where ${visible} and sent_at > own.read_up_to and sender <> own.mailbox and deleted_at is null
          and not ${HEARD_CALL} limit 1000)) as unread
     from conversation_members own where own.mailbox = ?`,
    mailbox,
  );
  const ids = found.flatMap(({ last }) => last ?? []);
  if (ids.length === 0) return [];
  const messages = new Map(
    complete(database, rows<MessageRow>(database, `${MESSAGE} where messages.id in (${marks(ids)})`, ...ids)).map((one) => [one.id, one]),
  );
  return found.flatMap(({ conversation, last, unread }) => (last ? [{ conversation, unread, message: messages.get(last)! }] : []));
}
