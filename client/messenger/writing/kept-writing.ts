// What is written in the chats, kept for this tab: a reload, a call in the same window or a phone that needs the memory takes none of it.
// What goes out encrypted stays in memory alone, in that of the outermost page: a chat that is opened again there finds it.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { holdsUnkeptWords } from '#windows/closing/unfinished.ts';
import { outermostPage } from '#windows/frames.ts';
import { isNothing, isSecret, NOTHING_WRITTEN, type Written } from '../rules/written.ts';
import { waitingIds } from './staged-files.ts';

const KEYS = 'zunt-chat-written:';

/** What the device must not keep, or cannot. */
const around = outermostPage() as Window & typeof globalThis;
around.zuntUnkeptWords ??= new around.Map();
const inMemory = around.zuntUnkeptWords as Map<string, Written>;

/** What was read or kept here last. Windows on one page share what the tab keeps, and only the one that was written in changes it. */
const known = new Map<string, string>();
const markOf = ({ text, draft, before = '', above = [], tried, sealed, files = [] }: Written): string =>
  JSON.stringify([text, draft, before, above, tried, sealed, files]);

export function readWritten(chat: string): Written {
  const written = inMemory.get(chat) ?? readKept(chat);
  known.set(chat, markOf(written));
  return written;
}

function readKept(chat: string): Written {
  try {
    return { ...NOTHING_WRITTEN, ...(JSON.parse(recallForTab(KEYS + chat) ?? '{}') as Partial<Written>) };
  } catch {
    return NOTHING_WRITTEN;
  }
}

export function keepWritten(chat: string, what: Written): void {
  const written = { ...what, files: waitingIds(chat) };
  if (known.get(chat) === markOf(written)) return;
  known.set(chat, markOf(written));
  inMemory.delete(chat);
  const text = isNothing(written) || isSecret(written) ? undefined : JSON.stringify(written);
  rememberForTab(KEYS + chat, text);
  if (!isNothing(written) && (text === undefined || recallForTab(KEYS + chat) !== text)) inMemory.set(chat, written);
}

/** Words would be gone with the page. */
export const hasUnkeptWords = (): boolean => holdsUnkeptWords(around);
