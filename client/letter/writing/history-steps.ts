// Steps back and forward through what was done to the letter.

import { showKeptPictures } from '../kept/kept-pictures.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import {
  emptyParagraph,
  ensureLetterPageBody,
  letterPageBodies,
  letterPages,
  placedOnPage,
  pruneEmptyTrailingLetterPages,
  syncLetterPageBackgrounds,
} from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { selectLetterAsset } from '../pictures/placed-assets.ts';
import { collectLetterSignatures } from '../pictures/signatures.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { endOfChange, placeAfter, sharePages } from '../rules/history.ts';
import type { LetterSnapshot } from '../rules/records.ts';
import { state } from '../state.ts';
import { placeLetterCaret } from './caret.ts';
import { forgetPause, isHistoryPending, letterSnapshot, recordLetterHistory, updateLetterHistoryButtons } from './history.ts';
import { bodyAround } from './selection.ts';
import { caretAmong, linesOfLetter, placeBehind } from './text-places.ts';

export function stepLetterHistory(back: boolean): void {
  if (isHistoryPending()) recordLetterHistory();
  const { letterHistory: history } = state;
  const { current } = history;
  const wanted = (back ? history.past : history.future).pop();
  if (!wanted || !current) return;
  (back ? history.future : history.past).push(current);
  const before = linesOfLetter(letterPageBodies());
  const caret = caretAmong(before.lines);
  const { isMended } = back ? current : wanted;
  applyLetterSnapshot(wanted);
  forgetPause();
  history.current = sharePages({ ...letterSnapshot(), isMended: wanted.isMended }, wanted);
  updateLetterHistoryButtons();
  const { text, lines } = linesOfLetter(letterPageBodies());
  const letters = isMended && caret !== undefined ? placeAfter(before.text, text, caret) : (endOfChange(before.text, text) ?? caret);
  const changed = letters === undefined ? undefined : lines.findLast(({ start }) => start <= letters);
  if (changed) placeLetterCaret(bodyAround(changed.line)!, ...placeBehind(changed.line, letters! - changed.start));
  else placeAtEnd(wanted.pages.findIndex((html, page) => html !== current.pages[page]));
}

function placeAtEnd(page: number): void {
  const body = letterPageBodies()[Math.max(0, page)] ?? letterPageBodies().at(-1)!;
  placeLetterCaret(body, body, body.childNodes.length);
}

/** Puts a state of the letter into its pages. What stands there already stays as it is. */
function applyLetterSnapshot({ pages, placed }: LetterSnapshot): void {
  for (const [index, html] of pages.entries()) {
    const body = ensureLetterPageBody(index);
    if (body.innerHTML !== html) body.innerHTML = html;
  }
  for (const body of letterPageBodies().slice(pages.length)) body.replaceChildren(emptyParagraph());
  for (const [index, html] of placed.entries()) if (html) ensureLetterPageBody(index);
  for (const [index, page] of letterPages().entries()) putPlaced(page, placed[index] ?? '');
  // The picture in hand may be another one by now, and its tools would do nothing.
  selectLetterAsset();
  collectLetterRecipientRows();
  collectLetterSignatures();
  invalidateLetterCertification();
  pruneEmptyTrailingLetterPages();
  void syncLetterPageBackgrounds().catch(() => {});
  repaginateLetterDocument();
  updateLetterFooterMeta();
}

/** Places on a page what stood beside its text. */
export function putPlaced(page: HTMLElement, html: string): void {
  const there = placedOnPage(page);
  if (there.map(({ outerHTML }) => outerHTML).join('') === html) return;
  for (const asset of there) asset.remove();
  page.insertAdjacentHTML('beforeend', html);
  showKeptPictures();
}

/** The address at the top, as it stands there now. */
export function collectLetterRecipientRows(): void {
  const [first] = letterPageBodies();
  state.letterRecipientAddressNodes = [...(first?.querySelectorAll<HTMLElement>('[data-letter-recipient-block]') ?? [])];
}
