// The rows that every new letter begins with: the date, and the reference with the caret behind it.
import { h } from '#ui/h.ts';
import { isLeftBehind } from '#windows/keyboard/keyboard.ts';
import { $ } from '../dom.ts';
import { holdsOwnWork } from '../kept/kept-letters.ts';
import { emptyParagraph } from '../pages/pages.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { restoreLetterSelection } from './selection.ts';

const today = (): string => new Date().toLocaleDateString(undefined, { year: 'numeric', month: 'long', day: 'numeric' });

/** The day that the letter was begun with by itself. */
let begunOn = '';

/** A page that was left open overnight begins with the new day, as long as nothing of one's own stands there. */
export function renewLetterDate(): void {
  const date = $('#letterDocument').querySelector('[data-letter-date-line]');
  if (!date || begunOn === today() || date.textContent !== begunOn || holdsOwnWork()) return;
  begunOn = today();
  date.textContent = begunOn;
}

export function insertLetterDateReference(): void {
  begunOn = today();
  const date = h('p', { style: 'text-align: right', 'data-letter-date-line': '1' }, begunOn);
  const label = h('span', { style: 'font-size: 11pt; font-style: italic; font-weight: 700' }, 'Reference');
  const reference = h('p', { style: 'text-align: left', 'data-letter-reference-line': '1' }, label, '\u00a0');
  const rows = [date, emptyParagraph(), emptyParagraph(), reference, emptyParagraph()];
  for (const row of rows) row.dataset.letterAutoMetadata = '1';
  const body = $('#letterDocument');
  body.prepend(...rows);
  const last = body.lastElementChild!;
  // Without a line of its own it would have no height.
  if (!last.textContent!.trim() && !last.querySelector('br, img')) last.append(h('br'));
  focusLetterReferenceLine();
  recordLetterEvent('Date & reference inserted');
}

export function focusLetterReferenceLine(): void {
  const body = $('#letterDocument');
  if (!isLeftBehind()) body.focus({ preventScroll: true });
  const behind = body.querySelector('[data-letter-reference-line]')?.lastChild;
  if (!behind) {
    restoreLetterSelection();
    return;
  }
  const caret = document.createRange();
  caret.selectNodeContents(behind);
  caret.collapse();
  const selection = getSelection()!;
  selection.removeAllRanges();
  selection.addRange(caret);
  state.letterSelection = caret.cloneRange();
}
