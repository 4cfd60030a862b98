// How many messages a folder holds, while the list shows its beginning.
import type { HeldList } from './merge.ts';

export interface Count {
  all: number;
  unread: number;
}

export const unreadIn = (messages: readonly { isRead: boolean }[]): number => messages.filter(({ isRead }) => !isRead).length;

/**
 * What the folder holds beside these lists; undefined while nobody can say. `asked` is how many messages each mailbox was asked for:
 * one that had fewer has no others.
 */
export function countBeside(lists: Iterable<HeldList>, asked: number): Count | undefined {
  const beside: Count = { all: 0, unread: 0 };
  for (const { messages, total, unread } of lists) {
    if (messages.length < asked) continue;
    if (total === undefined || unread === undefined) return undefined;
    beside.all += Math.max(0, total - messages.length);
    beside.unread += Math.max(0, unread - unreadIn(messages));
  }
  return beside;
}
