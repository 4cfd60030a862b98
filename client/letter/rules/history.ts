// What was done to a letter, as states of its pages that can be gone back to.
import type { LetterSnapshot } from './records.ts';

/** So many steps can be taken back. */
const LETTER_HISTORY_LIMIT = 100;
/** A change is recorded once the letter has rested for so long. */
export const LETTER_HISTORY_PAUSE_MS = 600;

/** Whoever writes on without such a rest gets a step every few seconds. */
export const LETTER_HISTORY_RUN_MS = 4000;

export interface LetterHistory {
  /** The oldest first. */
  past: LetterSnapshot[];
  /** What was undone; what was undone last comes last. */
  future: LetterSnapshot[];
  /** The letter as last recorded; none before the letter was first opened. */
  current?: LetterSnapshot;
}

export const emptyHistory = (current?: LetterSnapshot): LetterHistory => ({ past: [], future: [], current });

const PARTS = ['pages', 'placed'] as const;

const sameLetter = (one: LetterSnapshot, other: LetterSnapshot): boolean =>
  PARTS.every((part) => one[part].length === other[part].length && one[part].every((html, page) => html === other[part][page]));

/** Pages that did not change are kept once, however many steps know them: pictures make them long. */
export function sharePages(snapshot: LetterSnapshot, known: LetterSnapshot | undefined): LetterSnapshot {
  if (!known) return snapshot;
  const share = (part: (typeof PARTS)[number]): string[] =>
    snapshot[part].map((html, page) => (html === known[part][page] ? known[part][page]! : html));
  return { ...snapshot, pages: share('pages'), placed: share('placed') };
}

/** Makes this the present state of the letter, and the last one a step that can be taken back. Nothing happens when they are equal. */
export function recordSnapshot(history: LetterHistory, snapshot: LetterSnapshot): void {
  const { current, past } = history;
  if (current && sameLetter(current, snapshot)) return;
  if (current) past.push(current);
  past.splice(0, past.length - LETTER_HISTORY_LIMIT);
  history.current = sharePages(snapshot, current);
  history.future = [];
}

/** Behind how many letters somebody stands once words have changed: in other lines, or on one side of them in their own. */
export function placeAfter(before: string, after: string, letters: number): number {
  const above = before.slice(0, letters).split('\n');
  const place = above.pop()!.length;
  const behind = before.slice(letters).split('\n')[0]!;
  const lines = after.split('\n');
  const line = lines[above.length] ?? '';
  const start = lines.slice(0, above.length).join('\n').length + 1;
  return start + (line.endsWith(behind) ? line.length - behind.length : place);
}

/** Behind how many letters of a text its change ends; nothing when it is the same. */
export function endOfChange(before: string, after: string): number | undefined {
  if (before === after) return undefined;
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let alike = 0;
  while (alike < shorter - start && before.at(-1 - alike) === after.at(-1 - alike)) alike += 1;
  return (start + alike === shorter && endAtLine(before, after, start)) || after.length - alike;
}

/**
 * Lines that were only put in or taken out may be told from their neighbours in several ways. Somebody who took back a new line stands
 * at the end of the one before it, never in the next.
 */
function endAtLine(before: string, after: string, from: number): number | undefined {
  const longer = before.length > after.length ? before : after;
  const letters = Math.abs(before.length - after.length);
  let start: number | undefined;
  for (let at = from; at >= 0; at -= 1) {
    if (longer[at] === '\n') start = at;
    if (longer[at - 1] !== longer[at - 1 + letters]) break;
  }
  if (start === undefined) return undefined;
  const isParted = letters === 1 && /[^\n]/.test(after[start + 1] ?? '');
  return longer === before || isParted ? start : start + letters;
}
