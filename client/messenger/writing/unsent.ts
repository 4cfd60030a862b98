// Messages that are on their way with files, and edits: noted for this tab, so that a page that ends in the midst of it is followed by one
// that finishes. The id stays the same, so the server takes each once. Texts alone have their outbox.

import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import type { ChatPlace } from '../place.ts';
import { OUTBOX_KEYS } from '../rules/outbox-keys.ts';
import type { Words } from '../rules/written.ts';

const KEYS = 'zunt-chat-leaving:';

export interface Noted extends Words, Pick<ChatPlace, 'identity' | 'profile' | 'target'> {
  id: string;
  /** The ids of its files. */
  files: readonly string[];
}

const keysOfTab = (): string[] => {
  try {
    return Object.keys(sessionStorage);
  } catch {
    return [];
  }
};

/** Is there anything in this tab that the server has not taken yet? */
export const hasUnsent = (): boolean => keysOfTab().some((key) => key.startsWith(OUTBOX_KEYS) || key.startsWith(KEYS));

export const note = (message: Noted): void => rememberForTab(KEYS + message.id, JSON.stringify(message));
export const strike = (id: string): void => rememberForTab(KEYS + id, undefined);

export const notedMessages = (): Noted[] =>
  keysOfTab().flatMap((key) => (key.startsWith(KEYS) ? (JSON.parse(recallForTab(key) ?? 'null') ?? []) : []));

/** The windows on a page share what is noted: one of them works at a message, and when it closes, the next one goes on. */
const alone = (id: string, work: () => Promise<void>): Promise<void> =>
  navigator.locks ? navigator.locks.request(KEYS + id, work) : work();

/** Does what is left to do for a message, which is then noted no longer, whether it went or not. */
export const finishNoted = (id: string, work: () => Promise<void>): Promise<void> =>
  alone(id, async () => {
    try {
      await work();
    } finally {
      strike(id);
    }
  });

/** Waits while another window works at a message; false when it has finished. */
export async function isLeft(id: string): Promise<boolean> {
  await alone(id, async () => {});
  return recallForTab(KEYS + id) !== null;
}
