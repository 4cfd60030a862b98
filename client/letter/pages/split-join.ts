// A paragraph that goes on overleaf stands on the pages as pieces, each with the id of its neighbour's cut. Cutting and joining keep the
// place where somebody writes at the same characters.

import { indexOf, moveSaved, pinSaved, type SavedSelection } from '../writing/saved-selection.ts';
import { isSoleAutoPlaceholder } from './pages.ts';

/** What can be cut between two lines. */
const LETTER_SPLITTABLE_BLOCKS = new Set(['P', 'DIV', 'BLOCKQUOTE']);

let letterSplitSequence = 0;

function newLetterSplitId(): string {
  letterSplitSequence += 1;
  return Date.now().toString(36) + letterSplitSequence.toString(36);
}

/** A cut that is only made anew keeps its id, so that a letter in which nothing changed stays the same. */
const formerCuts = new WeakMap<Element, string>();

export const isSplittable = (block: Element): block is HTMLElement =>
  LETTER_SPLITTABLE_BLOCKS.has(block.tagName) &&
  !block.classList.contains('letter-placed-asset') &&
  !block.querySelector('.letter-placed-asset, ul, ol, table');

/** The second block goes on where the first one was cut. */
export function isContinuation(head: HTMLElement, tail: HTMLElement | null): boolean {
  const { letterContinues } = head.dataset;
  return !!letterContinues && tail?.dataset.letterContinued === letterContinues && head.tagName === tail.tagName;
}

/** Cuts a block before a point of it. What it gives back goes on overleaf, and stands nowhere yet. */
export function splitLetterBlockAt(block: HTMLElement, node: Node, offset: number, saved?: SavedSelection): HTMLElement {
  let carried: Node = node;
  if (offset > 0 && node instanceof Text) {
    carried = node.splitText(offset);
    moveSaved(saved, node.parentNode!, indexOf(carried), node.parentNode!, 1);
    moveSaved(saved, node, offset, carried, -offset);
  }
  while (carried.parentNode !== block && carried === carried.parentNode!.firstChild) carried = carried.parentNode!;
  for (;;) {
    const parent = carried.parentNode as HTMLElement;
    const copy = parent.cloneNode(false) as HTMLElement;
    copy.removeAttribute('id');
    const position = indexOf(carried);
    moveSaved(saved, parent, position, copy, -position);
    while (parent.childNodes.length > position) copy.append(parent.childNodes[position]!);
    if (parent === block) {
      const id = formerCuts.get(block) ?? newLetterSplitId();
      formerCuts.delete(block);
      const { letterContinues } = copy.dataset;
      delete copy.dataset.letterContinues;
      copy.dataset.letterContinued = id;
      // In the same order each time, so that an equal letter has an equal text.
      if (letterContinues) copy.dataset.letterContinues = letterContinues;
      block.dataset.letterContinues = id;
      return copy;
    }
    parent.after(copy);
    carried = copy;
  }
}

/** Joins what was cut through, at the place where two pieces meet. */
export function joinLetterSplitNodes(left: Node | null | undefined, right: Node | null | undefined, saved?: SavedSelection): void {
  if (!left || !right || left.nextSibling !== right) return;
  if (left instanceof Text && right instanceof Text) {
    const { length } = left;
    left.appendData(right.data);
    removeJoined(left, right, length, saved);
  } else if (left instanceof Element && right instanceof Element && sameElement(left, right)) {
    const { lastChild } = left;
    const { firstChild } = right;
    const { length } = left.childNodes;
    left.append(...right.childNodes);
    removeJoined(left, right, length, saved);
    joinLetterSplitNodes(lastChild, firstChild, saved);
  }
}

/** The left node holds now what the right one held, from `length` on. */
function removeJoined(left: Node, right: ChildNode, length: number, saved?: SavedSelection): void {
  const parent = right.parentNode!;
  const seam = indexOf(right);
  pinSaved(saved, parent, seam, left, length);
  moveSaved(saved, parent, seam + 1, parent, -1);
  moveSaved(saved, right, 0, left, length);
  right.remove();
}

/** Brings the next piece of a paragraph back into the one before it. */
export function mergeLetterContinuation(head: HTMLElement, tail: HTMLElement, saved?: SavedSelection): void {
  const { lastChild } = head;
  const { firstChild } = tail;
  const { length } = head.childNodes;
  if (!tail.textContent) keepLastBlank(head);
  head.append(...tail.childNodes);
  const { letterContinues } = tail.dataset;
  if (tail.dataset.letterContinued) formerCuts.set(head, tail.dataset.letterContinued);
  if (letterContinues) head.dataset.letterContinues = letterContinues;
  else delete head.dataset.letterContinues;
  removeJoined(head, tail, length, saved);
  // Between two lines of a list nothing was cut through.
  if (LETTER_SPLITTABLE_BLOCKS.has(head.tagName)) joinLetterSplitNodes(lastChild, firstChild, saved);
}

/** The words behind it were deleted. At the end of a paragraph browsers show no plain blank, and take it away with the next letter. */
function keepLastBlank(block: HTMLElement): void {
  const last = document.createTreeWalker(block, NodeFilter.SHOW_TEXT).lastChild() as Text | null;
  if (last?.data.endsWith(' ')) last.replaceData(last.length - 1, 1, '\u00a0');
}

function sameElement(one: Element, other: Element): boolean {
  return (
    one.tagName === other.tagName &&
    one.attributes.length === other.attributes.length &&
    [...one.attributes].every(({ name, value }) => other.getAttribute(name) === value)
  );
}

/** Joins the pieces of one paragraph that stand side by side on a page. */
export function rejoinLetterSplitsWithin(body: HTMLElement, saved?: SavedSelection): void {
  for (let block = body.firstElementChild as HTMLElement | null; block; ) {
    const next = block.nextElementSibling as HTMLElement | null;
    if (isContinuation(block, next)) mergeLetterContinuation(block, next!, saved);
    else block = next;
  }
}

/** A new line begins with the marks of the one it was parted from. Only the last block of a page goes on, and only the first one did. */
export function tidySplitMarks(body: HTMLElement): void {
  for (const block of body.querySelectorAll<HTMLElement>(':scope > [data-letter-continues]:not(:last-child)'))
    delete block.dataset.letterContinues;
  for (const block of body.querySelectorAll<HTMLElement>(':scope > [data-letter-continued]:not(:first-child)'))
    delete block.dataset.letterContinued;
}

/** A numbered list counts on overleaf. Two pieces of which the other one was deleted go on no more. */
export function matchPieces(body: HTMLElement, next: HTMLElement | undefined): void {
  if (isSoleAutoPlaceholder(body)) return;
  const head = body.lastElementChild as HTMLElement | null;
  const tail = (next?.firstElementChild ?? null) as HTMLElement | null;
  if (head && isContinuation(head, tail)) {
    if (!(head instanceof HTMLOListElement && tail instanceof HTMLOListElement)) return;
    const start = head.start + head.childElementCount;
    if (tail.start !== start) tail.start = start;
    return;
  }
  delete head?.dataset.letterContinues;
  delete tail?.dataset.letterContinued;
}
