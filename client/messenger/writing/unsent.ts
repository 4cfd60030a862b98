// Messages that are on their way with files, and edits: noted on this device, so that a page that ends in the midst of it is followed by
// one that finishes. The id stays the same, so the server takes each once. Texts alone have their outbox.

import { recall, rememberedKeys } from '#page/device/device-storage.ts';
import { type ChatPlace, outboxOwner } from '../place.ts';
import { OUTBOX_KEYS, outboxPrefix } from '../rules/outbox-keys.ts';
import type { ChatPost } from '../rules/records.ts';
import { isPast, readRow } from '../rules/text-outbox.ts';
import type { Words } from '../rules/written.ts';
import { state } from '../state.ts';

const KEYS = 'zunt-chat-leaving:';

export interface Noted extends Words, Pick<ChatPlace, 'identity' | 'profile' | 'target'> {
  id: string;
  /** When it was sent. */
  at: number;
  /** The ids of its files, and what they are called. */
  files: readonly string[];
  names?: readonly string[];
  /** Why the server didn't take it. It waits for its writer. */
  refused?: string;
}

/** Earlier releases kept what waits in its tab alone. */
function takeAlong(): void {
  try {
    for (const key of Object.keys(sessionStorage)) {
      if (!key.startsWith(OUTBOX_KEYS) && !key.startsWith(KEYS)) continue;
      if (localStorage.getItem(key) === null) localStorage.setItem(key, sessionStorage.getItem(key)!);
      sessionStorage.removeItem(key);
    }
  } catch {
    // What finds no room on the device stays with its tab.
  }
}

/** Is there anything of this person and mailbox that the server has not taken yet? */
export function hasUnsent(): boolean {
  takeAlong();
  return rememberedKeys(outboxPrefix(outboxOwner())).length > 0 || notedMessages().length > 0;
}

const LOOK_MS = 5000;

/** Calls back when another page has left something unsent for so long that it may have been closed. */
export function whenLeftUnsent(goOn: () => void): void {
  let later: ReturnType<typeof setTimeout> | undefined;
  addEventListener('storage', ({ key, newValue }) => {
    if (!newValue || !(key?.startsWith(OUTBOX_KEYS) || key?.startsWith(KEYS))) return;
    clearTimeout(later);
    later = setTimeout(goOn, LOOK_MS);
  });
  addEventListener('online', goOn);
}

/** False where the device keeps nothing. */
export function note(message: Noted): boolean {
  try {
    localStorage.setItem(KEYS + message.id, JSON.stringify(message));
    return true;
  } catch {
    return false;
  }
}

export function strike(id: string): void {
  try {
    localStorage.removeItem(KEYS + id);
  } catch {
    // Nothing was noted.
  }
}

function read(key: string): Noted[] {
  try {
    return [JSON.parse(recall(key)!) as Noted];
  } catch {
    return [];
  }
}

const allNoted = (): Noted[] => rememberedKeys(KEYS).flatMap(read);

/** Those of the person and mailbox at work, oldest first. */
export const notedMessages = (): Noted[] =>
  allNoted()
    .filter(({ identity, profile }) => identity === state.identity?.id && profile === state.profile)
    .sort((one, other) => one.at - other.at);

/** It no longer goes by itself. */
export const needsWriter = ({ refused, at }: Noted): boolean => refused !== undefined || isPast(at);

/** What doesn't go by itself, by its chat. Whoever wrote it may not open that for days. */
export function leftWords(): ReadonlyMap<string, string> {
  const texts = rememberedKeys(outboxPrefix(outboxOwner())).flatMap((key) => readRow<ChatPost>(recall(key)) ?? []);
  return new Map([
    ...texts.filter(({ error, order }) => error || isPast(order)).map(({ message }) => [message.target, message.body ?? ''] as const),
    ...notedMessages()
      .filter(needsWriter)
      .map(({ target, text, names }) => [target, text || (names ?? []).join(', ')] as const),
  ]);
}

const MONTH_MS = 30 * 24 * 3_600_000;

/** The files that some message here still needs. Whoever never came back for one in a month leaves it behind. */
export const notedFiles = (): Set<string> => new Set(allNoted().flatMap(({ at, files }) => (Date.now() - at > MONTH_MS ? [] : files)));

/** The pages on a device share what is noted: one of them works at a message, and when it closes, the next one goes on. */
const alone = (id: string, work: () => Promise<void>): Promise<void> =>
  navigator.locks ? navigator.locks.request(KEYS + id, work) : work();

/** Does what is left to do for a message, which is then noted no longer, whether it went or not. */
export const finishNoted = (id: string, wasNoted: boolean, work: () => Promise<void>): Promise<void> =>
  alone(id, async () => {
    if (wasNoted && recall(KEYS + id) === null) return;
    try {
      await work();
    } finally {
      strike(id);
    }
  });

/** Waits while another page works at a message; false when it has finished. */
export async function isLeft(id: string): Promise<boolean> {
  await alone(id, async () => {});
  return recall(KEYS + id) !== null;
}
