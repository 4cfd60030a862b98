// Whoever pastes writes on behind it. Browsers leave the caret before some of what other programs wrote, or choose it, and the next words
// would come before it or in its place.
import { h } from '#ui/h.ts';
import { writeBehind } from '../pictures/write-beside.ts';
import { cleanHtml } from './clean-html.ts';
import { lettersBefore, partAround, putCaretAfter } from './editor.ts';

const picturesIn = (part: HTMLElement): Element[] => [...part.querySelectorAll('img')];
const LINES = 'p, div, li, td, th, h1, h2, h3, h4, h5, h6, blockquote, pre';

/** What stands behind the place where it goes; the lines are those below. */
let behind = { words: '', pictures: 0, lines: [] as (Node | null)[] };
let tablesBefore: Element[] = [];

export function notePastePlace(): void {
  const place = getSelection()!.getRangeAt(0).cloneRange();
  place.collapse(false);
  const part = partAround(place.startContainer)!;
  const isBehind = (element: Element): boolean => place.comparePoint(element, 0) > 0;
  behind = {
    words: part.textContent.slice(lettersBefore(part, place)),
    pictures: picturesIn(part).filter(isBehind).length,
    lines: [...part.querySelectorAll(`br, ${LINES}`)].filter(isBehind).map((line) => (line.matches('br') ? line.nextSibling : line)),
  };
  tablesBefore = [...part.querySelectorAll('table')];
  // Until another quote comes: once lines are left out again, Safari takes the next letters elsewhere.
  part.classList.add('is-laid-out');
}

/**
 * Safari deletes the rest of the line when the words end with what nobody sees: an element that holds nothing or a comment, as those of word
 * processors do. It alone tells here what it would put in, looks and all, so that can go in without them.
 */
export function pasteWithoutEmptyEnds(event: InputEvent): void {
  const html = event.dataTransfer?.getData('text/html') ?? '';
  if (!navigator.vendor.startsWith('Apple') || !/<\/o:p>|<!--EndFragment/.test(html)) return;
  event.preventDefault();
  const pasted = h('div', {}, cleanHtml(html.replace(/<!--.*?-->/gs, '')));
  for (const part of [...pasted.querySelectorAll(':not(img, br, hr, col, td, th)')].reverse()) if (!part.hasChildNodes()) part.remove();
  document.execCommand('insertHTML', false, pasted.innerHTML.trim());
  event.target!.dispatchEvent(new InputEvent('input', { inputType: event.inputType, bubbles: true }));
}

export function goBehindPasted(part: HTMLElement): void {
  const selection = getSelection()!;
  // Set anew, a caret leaves a link in Firefox, but behind a dividing line it slips into the next paragraph elsewhere.
  if (!selection.isCollapsed || selection.anchorNode instanceof Text) selection.collapseToEnd();
  const { textContent: all } = part;
  const before = all.slice(0, all.length - behind.words.length);
  const letters = lettersBefore(part, selection.getRangeAt(0));
  // Safari goes too far behind lines with an empty one among them, and Chromium down to the next line behind a paragraph of a word processor.
  const isTooFar =
    (letters > before.length && all.endsWith(behind.words)) || behind.lines.some((line) => line?.contains(selection.anchorNode));
  // Other programs end with a line break that nobody sees.
  if (letters < before.length || isTooFar) putCaretAfter(part, before.replace(/\n[^\S\u00a0]*$/, '').length);
  const picture = picturesIn(part).at(-1 - behind.pictures);
  const caret = selection.getRangeAt(0);
  if (picture && caret.comparePoint(picture, 0) > 0) caret.setStartAfter(picture);
  // The next words would stand in its last cell.
  const { anchorNode: at } = selection;
  const table = (at instanceof Element ? at : at?.parentElement)?.closest('table');
  if (table && !tablesBefore.includes(table)) writeBehind(table);
}
