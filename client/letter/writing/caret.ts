// The pages are one text for the keyboard: the caret goes from one to the next, and a key at a page's edge joins what it parts.

import { leadsOnByView } from '#ui/is-command.ts';
import { emptyParagraph, letterPageBodies } from '../pages/pages.ts';
import { repaginateSoon } from '../pages/pagination.ts';
import { isContinuation, isSplittable, joinLetterSplitNodes, mergeLetterContinuation } from '../pages/split-join.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { caretOnOuterLine, placeOnOuterLine } from './caret-lines.ts';
import { type SavedSelection, savedPoint, saveSelection, selectSaved } from './saved-selection.ts';
import { rememberLetterSelection, showCaret } from './selection.ts';
import { isWholeLetterChosen } from './whole-letter.ts';

const BACKWARD = ['Backspace', 'ArrowLeft', 'ArrowUp', 'PageUp'];
const FORWARD = ['Delete', 'ArrowRight', 'ArrowDown', 'PageDown'];

/** Puts the caret at a point of a page's text, and where it can be seen. */
export function placeLetterCaret(body: HTMLElement, node: Node, offset: number): void {
  body.focus({ preventScroll: true });
  selectSaved(savedPoint(...textPoint(node, offset)));
  rememberLetterSelection();
  showCaret();
}

/** The same point in the text itself: beside a paragraph browsers would write outside of it. */
function textPoint(node: Node, offset: number): [Node, number] {
  let [at, place] = [node, offset];
  while (at instanceof Element && at.hasChildNodes()) {
    const isBehind = place >= at.childNodes.length;
    const child = at.childNodes[isBehind ? at.childNodes.length - 1 : place]!;
    if (child instanceof HTMLBRElement || child instanceof HTMLImageElement)
      return [at, isBehind && child instanceof HTMLImageElement ? place : [...at.childNodes].indexOf(child)];
    at = child;
    place = isBehind ? (child instanceof Text ? child.length : child.childNodes.length) : 0;
  }
  return [at, place];
}

/** Blanks at an edge are not seen, except for those that are typed there: these do not break. */
const SEEN = /[^ \t\n\r]/;

/** Nothing stands between the caret and this edge of its page. */
function letterCaretAtBodyEdge(body: HTMLElement, atStart: boolean): boolean {
  const selection = getSelection();
  if (!selection?.isCollapsed || !body.contains(selection.anchorNode)) return false;
  const stretch = document.createRange();
  stretch.selectNodeContents(body);
  if (atStart) stretch.setEnd(selection.anchorNode!, selection.anchorOffset);
  else stretch.setStart(selection.anchorNode!, selection.anchorOffset);
  if (SEEN.test(stretch.toString())) return false;
  const between = stretch.cloneContents();
  return !between.querySelector(atStart ? 'img, .letter-placed-asset, br' : 'img, .letter-placed-asset') && between.childElementCount <= 1;
}

export function crossLetterPageBoundary(event: KeyboardEvent): void {
  const body = (event.target as Element).closest<HTMLElement>('.letter-page-body')!;
  const key = readingKey(event.key);
  const back = BACKWARD.includes(key);
  if (!back && !FORWARD.includes(key)) return;
  const bodies = letterPageBodies();
  if (isWholeLetterChosen() && key.startsWith('Arrow') && !back) {
    event.preventDefault();
    const last = bodies.at(-1)!;
    placeLetterCaret(last, last, last.childNodes.length);
    return;
  }
  const other = bodies[bodies.indexOf(body) + (back ? -1 : 1)];
  if (!other || !getSelection()?.isCollapsed) return;
  if (!letterCaretAtBodyEdge(body, back)) {
    if (key === 'ArrowUp' || key === 'ArrowDown' || leadsOnByView(event)) crossByLine(event, body, other, back);
    return;
  }
  if (key === 'Delete' && joinPiecesBeforeInput(body)) return;
  if (key === 'Backspace' || key === 'Delete') {
    event.preventDefault();
    joinPages(back ? other : body, back ? body : other, back);
  } else if (key.startsWith('Arrow') || leadsOnByView(event)) enterPage(event, other, back);
}

/** The keys that lead to the start or end of a text do so for the whole letter: those of a Mac, and all others. */
export function goToLetterEdge(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey } = event;
  const back = (ctrlKey && key === 'Home') || (metaKey && key === 'ArrowUp');
  if (!back && !(ctrlKey && key === 'End') && !(metaKey && key === 'ArrowDown')) return;
  const outermost = letterPageBodies().at(back ? 0 : -1)!;
  // On its own page the browser knows the way.
  if (outermost.contains(event.target as Node)) return;
  event.preventDefault();
  placeLetterCaret(outermost, outermost, back ? 0 : outermost.childNodes.length);
}

/** Another word stands between the caret and the page's end. */
const FURTHER_WORD = /\s\S/;

/**
 * A change of the last word on a page is one in the middle of a line when the paragraph goes on overleaf: the browser finds the paragraph
 * whole, and the next pass cuts it anew before anybody sees it. At the end of a piece it would take the blank between the words away.
 */
export function joinPiecesBeforeInput(body: HTMLElement): boolean {
  const head = body.lastElementChild as HTMLElement | null;
  const selection = getSelection();
  if (!head?.dataset.letterContinues || !isSplittable(head) || !selection?.rangeCount) return false;
  const { endContainer, endOffset } = selection.getRangeAt(0);
  if (!head.contains(endContainer)) return false;
  const rest = document.createRange();
  rest.selectNodeContents(head);
  rest.setStart(endContainer, endOffset);
  if (FURTHER_WORD.test(rest.toString())) return false;
  const bodies = letterPageBodies();
  const later = bodies[bodies.indexOf(body) + 1];
  const next = (later?.firstElementChild ?? null) as HTMLElement | null;
  if (!next || !isContinuation(head, next)) return false;
  const saved = saveSelection();
  mergeLetterContinuation(head, next, saved);
  if (!later!.hasChildNodes()) later!.append(emptyParagraph());
  if (saved) selectSaved(saved);
  return true;
}

/** In Arabic the left arrow leads on, not back. */
function readingKey(key: string): string {
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return key;
  const { anchorNode } = getSelection()!;
  const element = anchorNode instanceof Element ? anchorNode : anchorNode?.parentElement;
  if (!element || getComputedStyle(element).direction === 'ltr') return key;
  return key === 'ArrowLeft' ? 'ArrowRight' : 'ArrowLeft';
}

/** From the middle of a page's outermost line browsers lead nowhere: the caret goes straight up or down to the next page's. */
function crossByLine(event: KeyboardEvent, body: HTMLElement, other: HTMLElement, back: boolean): void {
  const left = caretOnOuterLine(body, back);
  if (left === undefined) return;
  enterPage(event, other, back, placeOnOuterLine(other, !back, left));
}

function enterPage(event: KeyboardEvent, other: HTMLElement, back: boolean, place?: { node: Node; offset: number }): void {
  event.preventDefault();
  if (place) placeLetterCaret(other, place.node, place.offset);
  else placeLetterCaret(other, other, back ? other.childNodes.length : 0);
  // From the top, browsers lead on by a view without leaving a line out.
  if (leadsOnByView(event)) showCaret(true);
}

function joinPages(earlier: HTMLElement, later: HTMLElement, back: boolean): void {
  const head = earlier.lastElementChild as HTMLElement | null;
  const next = later.firstElementChild as HTMLElement | null;
  if (!head || !next || !isSplittable(head) || !isSplittable(next)) {
    if (back) placeLetterCaret(earlier, earlier, earlier.childNodes.length);
    return;
  }
  // The halves of a paragraph are one: the key still takes one character, and not the space between two paragraphs.
  const areHalves = isContinuation(head, next);
  const point = joinLetterBlocksAcrossPages(head, next);
  for (const body of [earlier, later]) if (!body.hasChildNodes()) body.append(emptyParagraph());
  placeLetterCaret(earlier, point.startContainer, point.startOffset);
  if (areHalves) document.execCommand(back ? 'delete' : 'forwardDelete');
  invalidateLetterCertification();
  repaginateSoon();
}

/** Makes one block of the last one of a page and the first one of the next; gives the point at which they meet. */
function joinLetterBlocksAcrossPages(head: HTMLElement, next: HTMLElement): SavedSelection {
  if (head.lastChild instanceof HTMLBRElement) head.lastChild.remove();
  const { lastChild } = head;
  const point = lastChild instanceof Text ? savedPoint(lastChild, lastChild.length) : savedPoint(head, head.childNodes.length);
  if (isContinuation(head, next)) {
    mergeLetterContinuation(head, next, point);
    return point;
  }
  const { firstChild } = next;
  if (next.childNodes.length === 1 && firstChild instanceof HTMLBRElement) firstChild.remove();
  const { letterContinues } = next.dataset;
  head.append(...next.childNodes);
  next.remove();
  // The rest of the later paragraph, on a further page, goes on from here now.
  if (letterContinues) head.dataset.letterContinues = letterContinues;
  joinLetterSplitNodes(lastChild, firstChild, point);
  if (!head.hasChildNodes()) head.append(document.createElement('br'));
  return point;
}
