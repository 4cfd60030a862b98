import type { Mailbox, MailListAnswer, MailSummary } from './records.ts';

/** What one mailbox answered for the folder. */
export interface HeldList extends Pick<MailListAnswer, 'total' | 'unread'> {
  mailbox: Pick<Mailbox, 'id'> & Partial<Pick<Mailbox, 'mailbox'>>;
  messages: readonly MailSummary[];
}

/** When a message arrived, else was sent; an unreadable date is the oldest. */
export const messageTime = ({ receivedAt, sentAt }: Pick<MailSummary, 'receivedAt' | 'sentAt'>): number =>
  Date.parse(receivedAt || sentAt) || Number.NEGATIVE_INFINITY;

const WEEK = 7 * 86_400_000;
/** The week that a message belongs to, as long lists are drawn. */
export const messageWeek = (message: MailSummary): string => String(Math.floor(messageTime(message) / WEEK));

/**
 * One list of several, newest first. A message that two mailboxes hold belongs to the first of them. Each is marked with its
 * mailbox and stays the same record, so that what the page learned about it since is kept.
 */
export function mergeLists(lists: Iterable<HeldList>): MailSummary[] {
  const taken = new Set<string>();
  const dated: { time: number; message: MailSummary }[] = [];
  for (const { mailbox, messages } of lists) {
    for (const message of messages) {
      if (taken.has(message.id)) continue;
      taken.add(message.id);
      message.profile = mailbox.id;
      message.mailbox = mailbox.mailbox;
      dated.push({ time: messageTime(message), message });
    }
  }
  return dated.sort((one, other) => (one.time === other.time ? 0 : other.time - one.time)).map(({ message }) => message);
}

/** How many messages of each conversation the list holds. */
export function threadCounts(messages: readonly MailSummary[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { conversationId } of messages) if (conversationId) counts.set(conversationId, (counts.get(conversationId) ?? 0) + 1);
  return counts;
}

/**
 * Of one list of several only what lies as far back as all of them reach: below that, mails of a mailbox that has more would be missing
 * among the others'. Those come with "Load more".
 */
export function reachOfAll(
  messages: readonly MailSummary[],
  lists: readonly HeldList[],
  top: number,
): { shown: MailSummary[]; later: MailSummary[] } {
  const ends = lists
    .filter((list) => list.messages.length >= top)
    .map((list) => list.messages.reduce((oldest, message) => Math.min(oldest, messageTime(message)), Number.POSITIVE_INFINITY));
  const reach = Math.max(Number.NEGATIVE_INFINITY, ...ends);
  return { shown: messages.filter((one) => messageTime(one) >= reach), later: messages.filter((one) => messageTime(one) < reach) };
}
