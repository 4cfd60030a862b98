// Who belongs to a conversation, how far they have read it, and who is there now.
import { directConversationKey, groupConversationKey, isGroupKey } from '#messenger/rules/conversations.ts';
import type { ChatPresence, ChatReceipts, MessageGroup } from '#messenger/rules/records.ts';
import { type Database, inOneStep, noteInPassing, row, rows, run } from '../base/data/database.ts';
import { kept } from '../base/data/kept.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { mailboxById, mailboxesOfOwner, nameOfMailbox } from '../mail/mailboxes.ts';
import { isHere, writeSeen } from './seen.ts';

/** A conversation as one of its members sees it. */
export interface Conversation {
  id: string;
  /** The member who asks. */
  mailbox: string;
  others: string[];
  isGroup: boolean;
  readUpTo: string;
  /** What was sent until then is gone for this member. */
  clearedUpTo: string;
}

const GONE = 'This conversation is no longer there.';

/** Two mailboxes have one conversation, whoever of them asks. */
const conversationOf = (one: string, other: string): string => [one, other].sort().join('|');

/** The key under which a member knows a conversation. */
export const keyFor = (id: string, mailbox: string): string =>
  isGroupKey(id) ? id : directConversationKey(id.split('|').find((one) => one !== mailbox) ?? '');

/** The conversation that a request names, when the mailbox that asks belongs to it. */
export function requireConversation({ database }: Platform, mailbox: string, target: string): Conversation {
  const partner = /^direct:(.+)$/s.exec(target)?.[1];
  const isMember = partner !== undefined && partner !== mailbox && nameOfMailbox(database, partner) !== undefined;
  if (!isMember && !isGroupKey(target)) refuse(404, GONE);
  const id = isMember ? conversationOf(mailbox, partner) : target;
  const members = rows<{ mailbox: string; readUpTo: string; clearedUpTo: string }>(
    database,
    'select mailbox, read_up_to as readUpTo, cleared_up_to as clearedUpTo from conversation_members where conversation = ? order by rowid',
    id,
  );
  const own = members.find((member) => member.mailbox === mailbox);
  if (!own && !isMember) refuse(404, GONE);
  return {
    id,
    mailbox,
    others: isMember ? [partner] : members.flatMap((member) => (member === own ? [] : [member.mailbox])),
    isGroup: !isMember,
    readUpTo: own?.readUpTo ?? '',
    clearedUpTo: own?.clearedUpTo ?? '',
  };
}

/** Somebody whose mailbox is gone is written to no more; what was said stays. */
export function requirePresent({ database }: Platform, { isGroup, others: [partner = ''] }: Conversation): void {
  if (!isGroup && !mailboxById(database, partner)) refuse(409, `${nameOfMailbox(database, partner)} is no longer here.`);
}

/** A mailbox is about to go. What it said to others stays with them; a conversation that nobody else has goes. */
export function leaveConversations({ database }: Platform, mailbox: string): string[] {
  const sql = 'select conversation as id from conversation_members where mailbox = ?';
  const all = rows<{ id: string }>(database, sql, mailbox).map(({ id }) => id);
  const left = all.filter((id) => !membersOf(database, id).some((member) => member !== mailbox && mailboxById(database, member)));
  const groups = rows<{ id: string }>(
    database,
    "delete from conversation_members where mailbox = ? and conversation like 'group:%' returning conversation as id",
    mailbox,
  );
  for (const { id } of groups) touchConversation({ database }, id);
  return left;
}

/** Two members' first message begins their conversation. */
export function beginConversation({ database }: Platform, { id, mailbox, others }: Conversation): void {
  if (run(database, 'insert or ignore into conversations (id) values (?)', id) === 0) return;
  for (const member of [mailbox, ...others])
    run(database, 'insert into conversation_members (conversation, mailbox) values (?, ?)', id, member);
}

/** Something changed that a reader could see. */
export function touchConversation({ database }: Pick<Platform, 'database'>, id: string): void {
  run(database, 'update conversations set version = version + 1 where id = ?', id);
}

export const versionOf = ({ database }: Platform, id: string): string =>
  String(row<{ version: number }>(database, 'select version from conversations where id = ?', id)?.version ?? 0);

/** Moves with everything that a member sees change in their conversations, and with what they have read and cleared. */
export const chatsMark = ({ database }: Platform, mailbox: string): number =>
  kept(
    database,
    `changes of the chats of ${mailbox}`,
    () => row<{ changes: number }>(database, 'select changes from chat_list_changes where mailbox = ?', mailbox)?.changes ?? 0,
  );

export function markReadUpTo({ database }: Platform, { id, mailbox, readUpTo }: Conversation, sentAt: string): void {
  if (sentAt > readUpTo)
    run(database, 'update conversation_members set read_up_to = ? where conversation = ? and mailbox = ?', sentAt, id, mailbox);
}

export const hasBlocked = ({ database }: Platform, mailbox: string, other: string): boolean =>
  !!row(database, 'select 1 from blocked_members where mailbox = ? and blocked = ?', mailbox, other);

export const blockedBy = (database: Database, mailbox: string): string[] =>
  rows<{ blocked: string }>(database, 'select blocked from blocked_members where mailbox = ?', mailbox)
    .map(({ blocked }) => blocked)
    .filter((blocked) => mailboxById(database, blocked));

/** Or no longer. It holds for the person, whichever mailbox they write from. */
export function block(database: Database, mailbox: string, other: string, isBlocked: boolean): void {
  const change = isBlocked
    ? 'insert or ignore into blocked_members values (?, ?)'
    : 'delete from blocked_members where mailbox = ? and blocked = ?';
  inOneStep(database, () => {
    for (const one of mailboxesOfOwner(database, other)) if (one !== mailbox) run(database, change, mailbox, one);
  });
}

/**
 * Up to when all the others received and read. Whoever joined a group later holds back nothing from before; who blocked this member tells
 * nothing but what was read before.
 */
export function receiptsOf(
  platform: Platform,
  { id, mailbox, others, isGroup }: Conversation,
): { receipts: ChatReceipts; presence: ChatPresence } {
  noteInPassing(() => writeSeen(platform));
  const known = new Map(
    rows<{ mailbox: string; read: string; got: string; seen: string | null }>(
      platform.database,
      `select conversation_members.mailbox, max(read_up_to, joined_at) as read, max(coalesce(at, ''), joined_at) as got, at as seen
       from conversation_members
       left join mailboxes_seen on mailboxes_seen.mailbox = conversation_members.mailbox where conversation = ?`,
      id,
    ).map((member) => [member.mailbox, member]),
  );
  const earliest = (times: string[]): string => times.toSorted()[0] ?? '';
  const read = earliest(others.map((other) => known.get(other)?.read ?? ''));
  const [partner = ''] = others;
  if (!isGroup && hasBlocked(platform, partner, mailbox)) return { receipts: { delivered: read, read }, presence: {} };
  const delivered = earliest(others.map((other) => known.get(other)?.got ?? ''));
  const lastSeen = isGroup ? undefined : (known.get(partner)?.seen ?? undefined);
  return { receipts: { delivered, read }, presence: isGroup ? {} : { online: !!lastSeen && isHere(Date.parse(lastSeen)), lastSeen } };
}

const TYPING_MS = 6000;
/** Until when somebody counts as typing: by conversation, then by mailbox. */
const typing = new Map<string, Map<string, number>>();

export function markTyping({ id, mailbox }: Conversation): void {
  const writers = typing.get(id) ?? new Map<string, number>();
  typing.set(id, writers.set(mailbox, Date.now() + TYPING_MS));
}

export function stopTyping({ id, mailbox }: Conversation): void {
  const writers = typing.get(id);
  writers?.delete(mailbox);
  if (writers?.size === 0) typing.delete(id);
}

/** The names of the others who are typing now. */
export function typingIn(platform: Platform, conversation: Conversation): string[] {
  const writers = [...(typing.get(conversation.id) ?? [])];
  for (const [mailbox, until] of writers) if (until < Date.now()) stopTyping({ ...conversation, mailbox });
  return writers.flatMap(([mailbox, until]) =>
    mailbox === conversation.mailbox || until < Date.now() || (!conversation.isGroup && hasBlocked(platform, conversation.mailbox, mailbox))
      ? []
      : [nameOf(platform, mailbox)],
  );
}

export const nameOf = ({ database }: Platform, mailbox: string): string => nameOfMailbox(database, mailbox) ?? '';

/** The mailboxes that belong to a conversation. */
export const membersOf = (database: Database, conversation: string): string[] =>
  rows<{ mailbox: string }>(database, 'select mailbox from conversation_members where conversation = ? order by rowid', conversation).map(
    ({ mailbox }) => mailbox,
  );

/** All conversations, and the places in groups. */
export const conversationCounts = (database: Database): { conversations: number; groupPlaces: number } =>
  row(
    database,
    `select (select count(*) from conversations) as conversations,
       (select count(*) from conversation_members join conversations on id = conversation where name <> '') as groupPlaces`,
  )!;

/** Whom a mailbox has talked with who is gone since. */
export const formerPartners = (database: Database, mailbox: string): { id: string; name: string }[] =>
  rows<{ id: string }>(
    database,
    `select other.mailbox as id from conversation_members own join conversation_members other on other.conversation = own.conversation
     where own.mailbox = ?1 and other.mailbox <> ?1 and own.conversation not like 'group:%'`,
    mailbox,
  ).flatMap(({ id }) => (mailboxById(database, id) ? [] : { id, name: nameOfMailbox(database, id) ?? '' }));

export function groupsOf({ database }: Platform, mailbox: string): MessageGroup[] {
  const members = rows<{ id: string; name: string; member: string }>(
    database,
    `select conversations.id, name, others.mailbox as member from conversation_members own
     join conversations on conversations.id = own.conversation join conversation_members others on others.conversation = own.conversation
     where own.mailbox = ? and own.conversation like 'group:%' order by name, conversations.id, others.rowid`,
    mailbox,
  );
  const groups = new Map<string, MessageGroup>();
  for (const { id, name, member } of members) {
    const group = groups.get(id) ?? { id: id.slice(groupConversationKey('').length), name, memberProfileIds: [] };
    group.memberProfileIds.push(member);
    groups.set(id, group);
  }
  return [...groups.values()];
}

/** Adds members to a group, which begins when it is new. Who is in it already stays. */
export function addToGroup(platform: Platform, id: string, members: readonly string[], name?: string): void {
  const { database } = platform;
  const key = groupConversationKey(id);
  const now = new Date().toISOString();
  inOneStep(database, () => {
    if (name !== undefined) run(database, 'insert into conversations (id, name) values (?, ?)', key, name);
    for (const member of members) {
      if (!mailboxById(database, member)) refuse(404, 'One of these members is no longer there.');
      run(database, 'insert or ignore into conversation_members (conversation, mailbox, joined_at) values (?, ?, ?)', key, member, now);
    }
    touchConversation(platform, key);
  });
}
