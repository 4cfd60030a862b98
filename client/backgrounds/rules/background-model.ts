// Which picture lies behind somebody's chats at a moment. Browser and server both ask here, so that every device changes it at once.
import { type BackgroundCard, cardOf, cards } from './cards.ts';

/** What is kept of an owner's choice. It may come from an older release or another tab, so every field can be missing or odd. */
export interface ChatWallpaper {
  owner?: string;
  /** The last explicit choice: "photo", "rotate" or a card. */
  key?: string;
  /** The fixed choice, a card or "photo"; none while the cards change by the day. */
  pinned?: string;
  /** Their own picture as a JPEG data address. It stays, so that it can be chosen again. */
  photo?: string;
  tone?: 'light' | 'dark';
  hiddenCards?: string[];
  /** When the daily change was last started, and with which card. */
  since?: number;
  first?: string;
}

type Shown = BackgroundCard | { key: 'photo'; kind: 'picture'; tone: 'light' | 'dark'; value: string };

type CurrentCard = Shown & {
  rotating: boolean;
  /** The moment of the next change; none when the choice is fixed. */
  nextAt: number | null;
  hiddenCards: string[];
};

/** What a store answers. */
export type WallpaperView = CurrentCard & { ownPhoto: string | null; since: number; first?: string };

/** One of these. */
export interface WallpaperChange {
  key?: string;
  hideCard?: string;
  restoreCards?: boolean;
  photo?: string;
}

export const day = 86_400_000;

/** What a server answers with this status and the message. */
export class ChoiceRefused extends Error {
  readonly status = 400;
}

/** An owner's own order of the cards, the same on every device. */
function shuffled(owner: string): BackgroundCard[] {
  let seed = 2166136261;
  for (const character of owner) seed = Math.imul(seed ^ character.charCodeAt(0), 16777619) >>> 0;
  const order = [...cards];
  for (let last = order.length - 1; last > 0; last -= 1) {
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
    const place = Math.floor((seed * (last + 1)) / 2 ** 32);
    [order[last], order[place]] = [order[place]!, order[last]!];
  }
  return order;
}

/** At least one card stays. */
function hiddenOf({ hiddenCards }: ChatWallpaper): string[] {
  const hidden = [...new Set(Array.isArray(hiddenCards) ? hiddenCards : [])].filter(cardOf);
  return hidden.length === cards.length ? hidden.slice(0, -1) : hidden;
}

function fixedChoice({ key, pinned, photo, tone }: ChatWallpaper): Shown | undefined {
  // A photo from before there was anything else to choose goes on showing.
  if (key !== 'photo' && (key || !photo)) return cardOf(pinned);
  return photo ? { key: 'photo', kind: 'picture', tone: tone ?? 'dark', value: photo } : undefined;
}

export function currentCard(owner: unknown, kept?: ChatWallpaper | null, now = Date.now()): CurrentCard {
  const record = kept ?? {};
  const hiddenCards = hiddenOf(record);
  const fixed = fixedChoice(record);
  if (fixed && !hiddenCards.includes(fixed.key)) return { ...fixed, rotating: false, nextAt: null, hiddenCards };

  const offered = shuffled(String(owner)).filter(({ key }) => !hiddenCards.includes(key));
  const origin = Number.isFinite(record.since) ? record.since! : 0;
  const days = Math.max(0, Math.floor((now - origin) / day));
  const start = Math.max(
    0,
    offered.findIndex(({ key }) => key === record.first),
  );
  return { ...offered[(start + days) % offered.length]!, rotating: true, nextAt: origin + (days + 1) * day, hiddenCards };
}

/** What a store answers of its record. */
export function wallpaperView(owner: string, record: ChatWallpaper, now = Date.now()): WallpaperView {
  return { ...currentCard(owner, record, now), ownPhoto: record.photo ?? null, since: record.since ?? 0, first: record.first };
}

/** The record after a change. Fails with words for the person when it cannot be. */
export function changeSelection(owner: unknown, stored: ChatWallpaper, action: WallpaperChange, now = Date.now()): ChatWallpaper {
  const shown = currentCard(owner, stored, now);
  const record = { ...stored };
  if (action.restoreCards) {
    delete record.hiddenCards;
    return record;
  }
  if (action.hideCard !== undefined) return hide(record, shown.hiddenCards, action.hideCard);
  if (action.key === 'rotate') {
    if (shown.rotating) return record;
    const { key } = shown.key === 'photo' ? currentCard(owner, { hiddenCards: shown.hiddenCards }, now) : shown;
    delete record.pinned;
    return { ...record, key: 'rotate', since: now, first: key };
  }

  const key = action.key === 'pause' ? shown.key : action.key;
  const isOffered = key === 'photo' ? !!stored.photo : !!cardOf(key) && !shown.hiddenCards.includes(key!);
  if (!isOffered) throw new ChoiceRefused('Choose an available background.');
  return { ...record, key, pinned: key };
}

function hide(record: ChatWallpaper, hidden: string[], card: string): ChatWallpaper {
  if (!cardOf(card)) throw new ChoiceRefused('Choose an offered background.');
  const hiddenCards = [...new Set([...hidden, card])];
  if (hiddenCards.length === cards.length) throw new ChoiceRefused('Keep at least one card for daily rotation.');
  if (record.pinned !== card) return { ...record, hiddenCards };
  const { pinned: _, ...unpinned } = record;
  // The own photo may be on screen, with the card chosen before it still kept.
  return { ...unpinned, key: record.key === 'photo' ? 'photo' : 'rotate', hiddenCards };
}
