// Keeps what was done to the letter, so that it can be taken back.
import { $$ } from '#page/dom.ts';
import { letterPageBodies, pageOf, placedOnPage } from '../pages/pages.ts';
import { emptyHistory, LETTER_HISTORY_PAUSE_MS, LETTER_HISTORY_RUN_MS, recordSnapshot } from '../rules/history.ts';
import type { LetterSnapshot } from '../rules/records.ts';
import { state } from '../state.ts';

let pause = 0;
/** Since when somebody has written on without a rest. */
let since = 0;

/** The letter's pages as they stand now. */
export function letterSnapshot(): LetterSnapshot {
  const bodies = letterPageBodies();
  return {
    pages: bodies.map(({ innerHTML }) => innerHTML),
    placed: bodies.map((body) =>
      placedOnPage(pageOf(body))
        .map(({ outerHTML }) => outerHTML.replace(/^(<div class="[^"]*?)(?: (?:is-selected|liquid-[a-z]+))+(?=")/, '$1'))
        .join(''),
    ),
  };
}

/** Something changed: the letter is recorded once it rests. */
export function scheduleLetterHistory(): void {
  if (!state.letterHistory.current) return;
  clearTimeout(pause);
  since ||= performance.now();
  const left = since + LETTER_HISTORY_RUN_MS - performance.now();
  pause = window.setTimeout(recordLetterHistory, Math.max(0, Math.min(LETTER_HISTORY_PAUSE_MS, left)));
  updateLetterHistoryButtons();
}

/** Something changed that is not recorded yet. */
export const isHistoryPending = (): boolean => !!pause;

export function recordLetterHistory(isMended = false): void {
  forgetPause();
  recordSnapshot(state.letterHistory, { ...letterSnapshot(), isMended });
  updateLetterHistoryButtons();
}

/** The letter as it stands is where undoing ends. */
export function resetLetterHistory(): void {
  forgetPause();
  state.letterHistory = emptyHistory(letterSnapshot());
  updateLetterHistoryButtons();
}

/** Undoing leads from here to another state of the pages, such as that of the letter before. */
export function beginHistoryWith(before: LetterSnapshot): void {
  state.letterHistory.past = [before];
  updateLetterHistoryButtons();
}

export function forgetPause(): void {
  clearTimeout(pause);
  pause = since = 0;
}

export function updateLetterHistoryButtons(): void {
  const { past, future } = state.letterHistory;
  for (const button of $$<HTMLButtonElement>('[data-letter-format="undo"]')) button.disabled = past.length === 0 && !pause;
  for (const button of $$<HTMLButtonElement>('[data-letter-format="redo"]')) button.disabled = future.length === 0;
}
