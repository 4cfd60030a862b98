// What a chat offers from its row in the chat list, and how far a row slides aside for it.
import type { ChatEntry } from './records.ts';

type RowAction = 'pin' | 'archive' | 'delete' | 'block';
export interface Offer {
  action: RowAction;
  label: string;
  /** As it stands now: pinned, archived, blocked. */
  isOn: boolean;
}

const MOST_PINNED = 5;

/** The first stands where a row slides away to the right, the others where it slides to the left. */
export function actionsOf(
  { key, kind, profileId = '' }: ChatEntry,
  {
    pins,
    archived,
    blocked,
    isLoading = false,
  }: { pins: readonly string[]; archived: readonly string[]; blocked: readonly string[]; isLoading?: boolean },
): Offer[] {
  const isPinned = pins.includes(key);
  const isArchived = archived.includes(key);
  const isBlocked = blocked.includes(profileId);
  const offers: (Offer | false)[] = [
    { action: 'pin', label: isPinned ? 'Unpin' : 'Pin', isOn: isPinned },
    { action: 'archive', label: isArchived ? 'Unarchive' : 'Archive', isOn: isArchived },
    kind !== 'contact' && { action: 'delete', label: 'Delete', isOn: false },
    kind === 'member' && !isLoading && { action: 'block', label: isBlocked ? 'Unblock' : 'Block', isOn: isBlocked },
  ];
  return offers.filter((offer) => offer !== false);
}

/** The chat stands first among the keys, or is gone from them. */
export const withKey = (keys: readonly string[], key: string, isIn: boolean): string[] => [
  ...(isIn ? [key] : []),
  ...keys.filter((one) => one !== key),
];

/** The pinned chats after a press; nothing when there is no room for another. Chats that are gone take no place. */
export function nextPins(pins: readonly string[], key: string, isPinned: boolean, known: ReadonlySet<string>): string[] | undefined {
  const next = withKey(pins, key, isPinned).filter((one) => one === key || known.has(one));
  return next.length > MOST_PINNED ? undefined : next;
}

/** How far a row can slide: to the right for what stands at its start, to the left for the rest. */
export interface SlideRange {
  start: number;
  end: number;
}

export const slideTo = (offset: number, { start, end }: SlideRange): number => Math.max(-end, Math.min(start, offset));

/** Where a row comes to rest when the finger lets go. */
export function restOf(offset: number, { start, end }: SlideRange): number {
  if (offset > start / 2) return start;
  return offset < -end / 2 ? -end : 0;
}
