// The rows of the chat list, as data.
import { chatOrder, type OrderedChat } from './chat-order.ts';
import { isGroupKey } from './conversations.ts';
import type { CallLogEntry, ChatEntry, ChatLatest, LatestMessage } from './records.ts';

const RINGING_MS = 5000;
const MOST_COUNTED = 99;

/** How many messages wait. */
export const countText = (count: number): string => (count > MOST_COUNTED ? `${MOST_COUNTED}+` : String(count));

export const missedCall = ({ audio }: Pick<CallLogEntry, 'audio'>): string => (audio ? 'Missed voice call' : 'Missed video call');

/** What the rows are drawn from. */
interface ChatListSources {
  entries: readonly ChatEntry[];
  latest: ChatLatest;
  pins: readonly string[];
  archived: readonly string[];
  showArchived: boolean;
  /** What was written in a chat and not sent. */
  left?: ReadonlyMap<string, string>;
  /** It is there, though nobody has written in it yet. */
  waiting?: string;
  /** In lower case; while there is one the list is a finder over everybody. */
  needle: string;
  matches(entry: ChatEntry, needle: string): boolean;
}

/** The chats to show, in order, and how many are archived. */
export function shownChats({ entries, latest, pins, archived, showArchived, left, waiting, needle, matches }: ChatListSources): {
  chats: OrderedChat[];
  archivedCount: number;
  showsArchived: boolean;
} {
  const pinned = new Set(pins);
  const candidates = entries.filter((entry) =>
    needle ? matches(entry, needle) : latest[entry.key] || pinned.has(entry.key) || left?.has(entry.key) || entry.key === waiting,
  );
  const ordered = chatOrder(candidates, latest, pins);
  const away = new Set(archived);
  const archivedCount = ordered.filter(({ entry }) => away.has(entry.key)).length;
  const showsArchived = showArchived && archivedCount > 0;
  const chats = needle ? ordered : ordered.filter(({ entry }) => away.has(entry.key) === showsArchived);
  return { chats, archivedCount, showsArchived };
}

export interface LastWords {
  text: string;
  at: string;
  missed: boolean;
}

/** What a row says of its chat. `call` is the chat's latest, `nameOf` what a mailbox is called here. */
export function lastWords(
  key: string,
  last: LatestMessage,
  call: CallLogEntry | undefined,
  nameOf: (profile: string) => string | undefined,
): LastWords {
  if (call?.missed && isNewest(call, last)) return { text: missedCall(call), at: call.at, missed: true };
  const text = last.text.trim();
  const writer = isGroupKey(key) && last.kind !== 'deleted' ? writerOf(last, nameOf) : '';
  return { text: writer ? `${writer}: ${text}` : text, at: last.sentAt, missed: false };
}

/** A call writes a message into its chat as it rings, a moment before or after it is logged. */
function isNewest({ at }: CallLogEntry, { kind, sentAt }: LatestMessage): boolean {
  const later = Date.parse(at) - Date.parse(sentAt);
  return kind === 'call' ? Math.abs(later) < RINGING_MS : later >= 0;
}

function writerOf({ own, sender, senderProfileId }: LatestMessage, nameOf: (profile: string) => string | undefined): string {
  if (own) return 'You';
  const name = nameOf(senderProfileId) ?? sender.split('@')[0]!;
  return name.trim().split(/\s+/)[0]!;
}

/** How many messages wait in the other chats; empty when none does. */
export function waitingElsewhere(latest: ChatLatest, openKey: string | undefined): string {
  let count = 0;
  for (const [key, { unread }] of Object.entries(latest)) if (key !== openKey) count += unread;
  return count > 0 ? countText(count) : '';
}
