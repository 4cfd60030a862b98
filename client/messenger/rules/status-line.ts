// The line under a conversation's name: who is typing, who is here, who belongs to it.
import { seenText } from './chat-times.ts';
import { isGroupKey } from './conversations.ts';
import type { ChatPresence, DirectoryUser, MessageGroup } from './records.ts';

/** The members of a group by their first names; those who are in no directory stay out. */
export function memberNames({ memberProfileIds }: MessageGroup, directory: readonly DirectoryUser[], profile: string): string {
  const names = new Map(directory.map(({ id, name }) => [id, name.trim().split(/\s+/)[0]!]));
  const others = memberProfileIds.flatMap((id) => (id === profile ? [] : (names.get(id) ?? [])));
  return [...others, 'You'].join(', ');
}

export interface Status {
  typing?: readonly string[];
  presence?: ChatPresence;
}

/** `members` is what a group shows while nobody types. */
export function statusLine(key: string, { typing = [], presence = {} }: Status, members: string, now?: number): string {
  if (!isGroupKey(key)) return typing.length ? 'typing…' : presence.online ? 'online' : seenText(presence.lastSeen, now);
  return typing.length ? `${typing.join(', ')} ${typing.length === 1 ? 'is' : 'are'} typing…` : members;
}
