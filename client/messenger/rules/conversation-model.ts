// What of a conversation is in memory, and how it is laid out. The server sends the latest messages again and again and the older ones
// page by page; together they must have no gap, nothing twice, and nothing that is gone.
import { dayOf } from './chat-times.ts';
import { inRun, pictureOnly } from './message-text.ts';
import type { ChatMessage, ChatPage } from './records.ts';

export interface Conversation {
  key: string;
  /** The messages before the latest page, oldest first. */
  older: readonly ChatMessage[];
  latest: readonly ChatMessage[];
  /** The server holds messages before all of these. */
  more: boolean;
}

export const NO_CONVERSATION: Conversation = { key: '', older: [], latest: [], more: false };

const idsOf = (messages: readonly ChatMessage[]): Set<string> => new Set(messages.map(({ id }) => id));

/** The conversation after its latest page was read anew. */
export function withLatest(before: Conversation, { key, latest, more }: Omit<Conversation, 'older'>): Conversation {
  const ids = idsOf(latest);
  const continues = before.key === key && more && before.latest.some(({ id }) => ids.has(id));
  // Otherwise the page is the whole conversation, or there is a gap before it that only the server can fill.
  if (!continues) return { key, older: [], latest, more };
  const first = latest[0]!.sentAt;
  const pushedOut = before.latest.filter(({ id, sentAt }) => !ids.has(id) && sentAt < first);
  const older = [...before.older.filter(({ id }) => !ids.has(id)), ...pushedOut];
  return { key, older, latest, more: older.length === 0 ? more : before.more };
}

export const firstOf = ({ older, latest }: Conversation): ChatMessage | undefined => older[0] ?? latest[0];

/** The conversation with the page before its first message. */
export function withPageBefore(conversation: Conversation, { messages = [], more = false }: ChatPage): Conversation {
  const known = idsOf(messagesOf(conversation));
  return { ...conversation, more, older: [...messages.filter(({ id }) => !known.has(id)), ...conversation.older] };
}

/** The conversation with one message as it stands now, or without it. */
export function withMessage(conversation: Conversation, id: string, message: ChatMessage | undefined): Conversation {
  const mend = (messages: readonly ChatMessage[]): readonly ChatMessage[] =>
    messages.flatMap((other) => (other.id === id ? (message ?? []) : other));
  return { ...conversation, older: mend(conversation.older), latest: mend(conversation.latest) };
}

export const messagesOf = ({ older, latest }: Conversation): readonly ChatMessage[] => (older.length ? [...older, ...latest] : latest);

/** A quote follows its message, which may have been changed or taken back since it was answered. */
export function withQuotes(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const changed = new Map(messages.flatMap((one) => (one.editedAt || one.deletedAt ? [[one.id, one]] : [])));
  if (changed.size === 0) return messages;
  return messages.map((message) => {
    const quoted = message.replyTo && changed.get(message.replyTo.id);
    return quoted
      ? { ...message, replyTo: { ...message.replyTo!, text: quoted.deletedAt ? 'This message was deleted' : quoted.body } }
      : message;
  });
}

/** What one bubble stands for: a message, or the pictures that somebody sent one after the other. */
export interface Run {
  /** The id of its first message. */
  key: string;
  messages: readonly ChatMessage[];
  /** The first of its day. */
  startsDay: boolean;
  /** The first of its sender, after somebody else or on another day. */
  startsTurn: boolean;
  /** The last of its sender, before somebody else or another day. */
  endsTurn: boolean;
}

/** Groups messages into bubbles; pictures are gathered only where `albums` are wanted. */
export function runsOf(messages: readonly ChatMessage[], albums: boolean): Run[] {
  const groups: ChatMessage[][] = [];
  for (const message of messages) {
    const group = groups.at(-1);
    const continues = albums && group && isPlainPicture(message) && isPlainPicture(group[0]!) && inRun(group.at(-1)!, message);
    if (continues) group.push(message);
    else groups.push([message]);
  }
  let day = Number.NaN;
  const runs = groups.map((group, index): Run => {
    const [first] = group as [ChatMessage];
    const itsDay = dayOf(first.sentAt);
    const startsDay = itsDay !== day;
    day = itsDay;
    const startsTurn = startsDay || groups[index - 1]!.at(-1)!.senderProfileId !== first.senderProfileId;
    return { key: first.id, messages: group, startsDay, startsTurn, endsTurn: true };
  });
  return runs.map((run, index) => ({ ...run, endsTurn: runs[index + 1]?.startsTurn ?? true }));
}

const isPlainPicture = (message: ChatMessage): boolean => pictureOnly(message) && Object.keys(message.reactions ?? {}).length === 0;
