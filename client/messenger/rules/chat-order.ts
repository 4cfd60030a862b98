// The order of the chat list.
import type { ChatEntry, ChatLatest, LatestMessage } from './records.ts';

export interface OrderedChat {
  entry: ChatEntry;
  /** Its place in the given list. */
  order: number;
  last?: LatestMessage;
  /** Its place among the pinned chats; -1 when it is not pinned. */
  pin: number;
}

/** Whoever was never written with stands below everybody else. */
const timeOf = (last: LatestMessage | undefined): number => (last ? Date.parse(last.sentAt) || 0 : -1);

/** Pinned chats first, as they were pinned, then the chats by their latest message. */
export function chatOrder(entries: readonly ChatEntry[], latest: ChatLatest = {}, pinKeys: readonly string[] = []): OrderedChat[] {
  const chats = entries.map((entry, order) => {
    const last = latest[entry.key];
    return { entry, order, last, pin: pinKeys.indexOf(entry.key), time: timeOf(last) };
  });
  chats.sort((a, b) => {
    if (a.pin >= 0 || b.pin >= 0) return a.pin < 0 ? 1 : b.pin < 0 ? -1 : a.pin - b.pin;
    return b.time - a.time || a.order - b.order;
  });
  return chats.map(({ time: _time, ...chat }) => chat);
}
