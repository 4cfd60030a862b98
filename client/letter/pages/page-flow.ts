// How text moves between two pages: what no longer fits goes to the start of the next one, and comes back when there is room.

import { type Box, countFitting } from '../rules/page-end.ts';
import { state } from '../state.ts';
import { leaveNode, type SavedSelection } from '../writing/saved-selection.ts';
import { isLongerThanPage, letterLineHeight, rulerOf, splitLetterBlockAtPageEnd, splitListAtPageEnd } from './page-cut.ts';
import { isSoleAutoPlaceholder, LETTER_BLOCK_TAGS } from './pages.ts';
import { isContinuation, isSplittable, mergeLetterContinuation } from './split-join.ts';

/** Less than this is no overflow, and no missing room: browsers round heights. */
const TOLERANCE = 1;

/** What went overleaf by itself. From a letterhead's own pages only this comes back. */
const letterOverflowNodes = new WeakSet<Node>();

const isBlank = (node: Node): boolean => !(node instanceof Element) && !(node instanceof Text);

/** The last paragraph ends below the page; the space behind it may. */
export function overflows(body: HTMLElement): boolean {
  const { lastElementChild } = body;
  const { height, box } = rulerOf(body);
  return !!lastElementChild && box(lastElementChild.getBoundingClientRect()).bottom > height + TOLERANCE;
}

/** Text that stands in a page without a paragraph gets one. */
export function wrapLooseLetterText(body: HTMLElement): void {
  if (body.childNodes.length === body.childElementCount && [...body.children].every(({ tagName }) => LETTER_BLOCK_TAGS.has(tagName)))
    return;
  let paragraph: HTMLParagraphElement | undefined;
  for (const node of [...body.childNodes]) {
    if (isBlank(node)) continue;
    if (node instanceof Text && !node.length) node.remove();
    else if (node instanceof Element && LETTER_BLOCK_TAGS.has(node.tagName)) paragraph = undefined;
    else {
      if (!paragraph) {
        paragraph = document.createElement('p');
        body.insertBefore(paragraph, node);
      }
      paragraph.append(node);
      // Two lines that come out of a list stay two.
      if (node instanceof HTMLBRElement) paragraph = undefined;
    }
  }
}

/** Browsers put a new list into the paragraph it is made of, where no list can stand: read again it would fall out in pieces. */
export function liftBlocksOutOfParagraphs(body: HTMLElement): void {
  const isBlock = (node: Node): boolean => LETTER_BLOCK_TAGS.has(node.nodeName);
  for (const paragraph of body.querySelectorAll(':scope > p')) {
    if (![...paragraph.childNodes].some(isBlock)) continue;
    let rest: Element | undefined;
    for (const node of [...paragraph.childNodes]) {
      if (isBlock(node)) rest = undefined;
      else if (!rest) {
        rest = paragraph.cloneNode(false) as Element;
        paragraph.before(rest);
      }
      if (rest) rest.append(node);
      else paragraph.before(node);
    }
    paragraph.remove();
  }
}

/** Empty lines that somebody left between others, and that stood alone on their page for a moment. */
const writtenLines = new WeakSet<Element>();

/** What else stood on this page went to another one: an empty line that is left is no page's own. */
export function keepOnlyLine(body: HTMLElement): void {
  if (isSoleAutoPlaceholder(body)) writtenLines.add(body.firstElementChild!);
}

/** The page has only its own empty paragraph, and nobody is about to write there. */
export const isUnused = (body: HTMLElement, saved?: SavedSelection): boolean =>
  isSoleAutoPlaceholder(body) && !writtenLines.has(body.firstElementChild!) && !(saved?.live && body.contains(saved.startContainer));

/** Takes away the empty paragraph of a new page. */
function stripAutoPlaceholder(body: HTMLElement, saved?: SavedSelection): void {
  if (!isUnused(body, saved)) return;
  leaveNode(saved, body.firstChild!);
  body.replaceChildren();
}

/** The pages while text flows through them. */
export interface FlowingPages {
  bodies: HTMLElement[];
  /** The text of the page at this place, which is made when there is none. */
  ensure(index: number): HTMLElement;
  /** Puts so many empty pages behind this one. */
  insert(index: number, count: number): void;
}

/** The head that a letter writes by itself. */
const HEAD = '[data-letter-date-line], [data-letter-reference-line], [data-letter-auto-metadata], [data-letter-recipient-block]';
/** Nothing is written there but the head. */
const areEmptyLines = (blocks: readonly Element[]): boolean =>
  blocks.every((block) => block.matches(HEAD) || (!block.textContent!.trim() && !block.querySelector('img, .letter-anchor')));

function blocksBefore(block: Element): Element[] {
  const before: Element[] = [];
  for (let one = block.previousElementSibling; one; one = one.previousElementSibling) before.push(one);
  return before;
}

/** Moves what no longer fits to the start of the next page; false when everything fits. A page never gives all it has. */
export function pushPageOverflow(pages: FlowingPages, index: number, saved?: SavedSelection): boolean {
  const body = pages.bodies[index]!;
  if (!overflows(body)) return false;
  const { height, box } = rulerOf(body);
  const boxes = Array.from(body.children, (block) => ({ block, ...box(block.getBoundingClientRect()) }));
  const over = boxes.find(({ bottom }) => bottom > height + TOLERANCE)?.block;
  if (!over) return false;
  const further = boxes.filter(({ top }) => top >= 2 * height);
  if (further.length > 0)
    spreadFurther(
      pages,
      index,
      further.map(({ block, top }) => [block, Math.floor(top / height)]),
    );
  const rest =
    splitLetterBlockAtPageEnd(over as HTMLElement, body, saved) ??
    // A list stays together where a page can hold it, but leaves no page empty.
    (areEmptyLines(blocksBefore(over)) || isLongerThanPage(over as HTMLElement, height)
      ? splitListAtPageEnd(over as HTMLElement, body, saved)
      : undefined);
  if (rest) over.after(rest);
  const first = rest || over === body.firstElementChild ? over.nextElementSibling : over;
  if (!first) return false;
  const moved: Element[] = [];
  for (let block: Element | null = first; block; block = block.nextElementSibling) moved.push(block);
  carry(moved, pages.ensure(index + 1), saved);
  return true;
}

function carry(blocks: readonly Element[], to: HTMLElement, saved?: SavedSelection): void {
  for (const block of blocks) letterOverflowNodes.add(block);
  stripAutoPlaceholder(to, saved);
  to.prepend(...blocks);
}

/**
 * What would stand more than a page further on goes there at once, on pages of its own. Carried on from page to page it would be laid out
 * on each of them. The numbers say how many pages further a block belongs.
 */
function spreadFurther(pages: FlowingPages, index: number, blocks: readonly (readonly [Element, number])[]): void {
  const last = blocks.at(-1)![1];
  // Not between the pages of a document.
  if (index + 1 < state.letterReservedPages) return;
  pages.insert(index, last - 1);
  for (let further = last; further > 1; further -= 1) {
    const group = blocks.filter(([, page]) => page === further).map(([block]) => block);
    if (group.length > 0) carry(group, pages.ensure(index + further));
  }
}

/**
 * Takes back from the next page what fits on this one; false when that was nothing. Of a paragraph that cannot come whole the lines that
 * fit are wanted: it comes whole all the same, and the push that follows cuts it. `again` brings back the rest of a cut paragraph even
 * when no further line fits, because its words have changed.
 */
export function pullIntoPage(
  body: HTMLElement,
  next: HTMLElement | undefined,
  sourceIsReserved: boolean,
  saved?: SavedSelection,
  again = false,
): boolean {
  if (!next || isUnused(next, saved)) return false;
  const isEmpty = isUnused(body, saved) || !body.firstElementChild;
  const last = isEmpty ? null : (body.lastElementChild as HTMLElement);
  const { height, box } = rulerOf(body);
  const end = last ? box(last.getBoundingClientRect()).bottom : 0;
  const candidates = [...next.children] as HTMLElement[];
  const stays = sourceIsReserved ? candidates.findIndex((block) => !letterOverflowNodes.has(block)) : -1;
  if (stays >= 0) candidates.length = stays;
  const [first] = candidates;
  if (!first) return false;
  if (last && isContinuation(last, first)) {
    if (!again && height - end < leastHeight(first) - TOLERANCE) return false;
    mergeLetterContinuation(last, first, saved);
    return true;
  }
  const room = height - end - (last ? Number.parseFloat(getComputedStyle(last).marginBottom) || 0 : 0);
  if (room <= 0) return false;
  const ruler = rulerOf(next);
  const boxes = function* (): Generator<Box> {
    for (const block of candidates) yield ruler.box(block.getBoundingClientRect());
  };
  const beginsPage = first.matches('ul, ol') && areEmptyLines([...body.children]);
  const canBeCut = beginsPage || isSplittable(first) || isLongerThanPage(first, height);
  const fitting = countFitting(boxes(), room + TOLERANCE) || Number(canBeCut && room >= leastHeight(first) - TOLERANCE);
  if (!fitting) return false;
  if (isEmpty) stripAutoPlaceholder(body, saved);
  body.append(...candidates.slice(0, fitting));
  return true;
}

/** Of a paragraph or a list at least its first line comes. */
function leastHeight(block: HTMLElement): number {
  if (block.matches('ul, ol')) return (block.firstElementChild as HTMLElement | null)?.offsetHeight ?? 0;
  const { parentElement } = document.createTreeWalker(block, NodeFilter.SHOW_TEXT).nextNode() ?? block.firstChild ?? block;
  return Math.max(letterLineHeight(block), letterLineHeight(parentElement!));
}
