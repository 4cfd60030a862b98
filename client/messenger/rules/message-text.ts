// What can be said of one message without drawing it.
import { dayOf } from './chat-times.ts';
import { hasOwnWords, holdsNothing, kindWords } from './message-kinds.ts';
import type { ChatAttachment, ChatMessage, ChatReceipts, MeetingInvitation } from './records.ts';

/** Who looks at a conversation: the person, and the mailbox they work as. */
interface Reader {
  identity?: { id: string };
  profile: string;
}
type Sender = Pick<ChatMessage, 'senderId' | 'senderProfileId'>;

export const own = ({ senderId, senderProfileId }: Sender, { identity, profile }: Reader): boolean =>
  (!!identity?.id && senderId === identity.id) || senderProfileId === profile;

export type Tick = 'sent' | 'delivered' | 'read';

/** Times are compared as the texts they are. */
export function tickOf(
  { sentAt, neverCame }: Pick<ChatMessage, 'sentAt' | 'neverCame'>,
  { delivered = '', read = '' }: ChatReceipts = {},
): Tick {
  if (neverCame) return 'sent';
  if (sentAt <= read) return 'read';
  return sentAt <= delivered ? 'delivered' : 'sent';
}

const WEB_ADDRESS = /(?<!\s)\s*https?:\/\/\S+/gi;

/** Quotes and copies carry no web addresses. */
export const withoutAddresses = (text: string): string => text.replace(WEB_ADDRESS, '').trim();

type Invitations = ReadonlyMap<string, MeetingInvitation>;

export const invitationOf = ({ invitation }: ChatMessage, invitations: Invitations): MeetingInvitation | undefined =>
  invitation && invitations.get(invitation.id);

/** What a message says, as it is quoted and copied. */
export function plainOf(message: ChatMessage, invitations: Invitations): string {
  const invitation = invitationOf(message, invitations);
  if (invitation) return withoutAddresses(`${invitation.title} · ${invitation.when}`);
  return withoutAddresses(message.invitation ? message.body.split('\n')[0]! : message.body);
}

/** What stands for a message in the answer to it. */
export const quotedWords = (message: ChatMessage, invitations: Invitations): string =>
  plainOf(message, invitations) ||
  (message.attachments?.length ? 'Attachment' : '') ||
  kindWords(message) ||
  (message.body.trim() ? 'Link' : '');

/** What a bubble holds, as it is read out: that of one message, or of pictures sent one after the other. */
export function spokenWords(run: readonly ChatMessage[], invitations: Invitations): string {
  const [message] = run as [ChatMessage];
  if (message.deletedAt) return 'Deleted message';
  const files = run.flatMap(({ attachments = [] }) => attachments);
  const pictures = files.length === 1 ? 'Picture' : `${files.length} pictures`;
  const named = files.every(isPicture) ? [pictures] : files.map(({ voice, name }) => (voice ? 'Voice message' : name));
  if (files.length === 0) return quotedWords(message, invitations);
  return [plainOf(message, invitations), ...named].filter(Boolean).join(', ');
}

const EDIT_MS = 15 * 60_000;

export const isEditable = (message: ChatMessage, reader: Reader, now: number): boolean =>
  own(message, reader) && hasOwnWords(message) && now - Date.parse(message.sentAt) < EDIT_MS;

const PICTURE = /^image\/(?:png|jpeg|gif|webp)$/;

export const isPicture = ({ contentType, voice }: ChatAttachment): boolean => !voice && PICTURE.test(contentType);

/** Pictures without a word stand in an album of their own. */
export function pictureOnly(message: ChatMessage): boolean {
  const { attachments = [], body, deletedAt, replyTo, forwarded } = message;
  const isAlone = !(body || deletedAt || replyTo || forwarded) && holdsNothing(message);
  return isAlone && attachments.length > 0 && attachments.every(isPicture);
}

const RUN_MS = 5 * 60_000;

/** One follows the other without a pause: the same mailbox, the same day, at most five minutes apart. */
export const inRun = (before: ChatMessage, after: ChatMessage): boolean =>
  before.senderProfileId === after.senderProfileId &&
  dayOf(before.sentAt) === dayOf(after.sentAt) &&
  Date.parse(after.sentAt) - Date.parse(before.sentAt) <= RUN_MS;

const SENDER_COLOURS = [
  '#1f7a4d',
  '#c0306b',
  '#6a35a8',
  '#1565c0',
  '#d35400',
  '#00838f',
  '#8e5c1c',
  '#2e7d32',
  '#ad1457',
  '#3949ab',
] as const;

/** The colour of a group member: the same for everyone who looks, without asking the server. */
export function senderColour(key: string): string {
  let value = 7;
  for (const character of key) value = (value * 31 + character.charCodeAt(0)) % 9973;
  return SENDER_COLOURS[value % SENDER_COLOURS.length]!;
}

/** How many members chose each reaction, in the order in which the message first names them. */
export function reactionWords(reactions: Readonly<Record<string, string>> = {}): string {
  const counts = new Map<string, number>();
  for (const emoji of Object.values(reactions)) counts.set(emoji, (counts.get(emoji) ?? 0) + 1);
  return [...counts].map(([emoji, count]) => (count > 1 ? `${emoji} ${count}` : emoji)).join(' ');
}

/** A file that stands in the message itself. Another member's client wrote its address: only what is the file and nothing else counts. */
export const dataFile = ({ dataUrl }: ChatAttachment): string | undefined => (dataUrl?.startsWith('data:') ? dataUrl : undefined);

/** Where the server keeps a message's file; `piece` names a picture made of it, such as its first page. */
export function mediaAddress(message: ChatMessage, index: number, where: { profile: string; target: string }, piece = ''): string {
  const { profile, target } = where;
  return `/api/messages/${encodeURIComponent(message.id)}/media/${index}${piece}?${new URLSearchParams({ profile, target })}`;
}
