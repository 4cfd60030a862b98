// Measures where a page ends, and cuts there what goes on overleaf.
import { type Box, firstLineBelow, startOfCharacter } from '../rules/page-end.ts';
import type { SavedSelection } from '../writing/saved-selection.ts';
import { isSplittable, splitLetterBlockAt } from './split-join.ts';

/** So far a line may stand below its page: browsers round heights. */
const LINE_TOLERANCE = 0.5;

/** Measures in the page's own pixels, from the top of its text: the page is shown smaller or larger. */
export function rulerOf(body: HTMLElement): { height: number; box(rect: DOMRect): Box } {
  const { top, height } = body.getBoundingClientRect();
  const scale = height / body.offsetHeight || 1;
  return { height: height / scale, box: (rect) => ({ top: (rect.top - top) / scale, bottom: (rect.bottom - top) / scale }) };
}

export function letterLineHeight(block: Element): number {
  const { lineHeight, fontSize } = getComputedStyle(block);
  return Number.parseFloat(lineHeight) || 1.2 * Number.parseFloat(fontSize);
}

interface Texts {
  nodes: Text[];
  /** How many characters stand before each of the texts. */
  starts: number[];
  total: number;
  breaks: HTMLBRElement[];
}

function textsOf(block: HTMLElement): Texts {
  const found: Texts = { nodes: [], starts: [], total: 0, breaks: [] };
  const walker = document.createTreeWalker(block, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  while (walker.nextNode()) {
    const node = walker.currentNode;
    if (node instanceof HTMLBRElement) found.breaks.push(node);
    else if (node instanceof Text && node.length) {
      found.nodes.push(node);
      found.starts.push(found.total);
      found.total += node.length;
    }
  }
  return found;
}

function textAt({ nodes, starts }: Texts, position: number): [Text, number] {
  let low = 0;
  for (let high = starts.length - 1; low < high; ) {
    const middle = (low + high + 1) >> 1;
    if (starts[middle]! <= position) low = middle;
    else high = middle - 1;
  }
  return [nodes[low]!, position - starts[low]!];
}

const measured = document.createRange();

/** The last box of a character with a width, else the box around it. */
function characterBox([node, offset]: [Text, number]): DOMRect | undefined {
  measured.setStart(node, offset);
  measured.setEnd(node, offset + 1);
  const boxes = measured.getClientRects();
  for (let index = boxes.length - 1; index >= 0; index -= 1) if (boxes[index]!.width) return boxes[index];
  const around = measured.getBoundingClientRect();
  return around.height ? around : undefined;
}

/** Cuts a block before its first line that does not fit on the page; nothing when it has none, or when that is its first line. */
export function splitLetterBlockAtPageEnd(block: HTMLElement, body: HTMLElement, saved?: SavedSelection): HTMLElement | undefined {
  if (!isSplittable(block)) return undefined;
  const texts = textsOf(block);
  const { height, box } = rulerOf(body);
  const pageBottom = height + LINE_TOLERANCE;
  const heights = new Map<Element, number>();
  /** Letters are lower or higher than the line they stand on. */
  const lineBox = (rect: DOMRect | undefined, { parentElement }: Node): Box | undefined => {
    if (!rect?.height) return undefined;
    const { top, bottom } = box(rect);
    const lineHeight = heights.get(parentElement!) ?? Math.max(letterLineHeight(block), letterLineHeight(parentElement!));
    heights.set(parentElement!, lineHeight);
    const space = (lineHeight - (bottom - top)) / 2;
    return { top: top - space, bottom: bottom + space };
  };
  const lineBreak = texts.breaks.find((found) => (lineBox(found.getBoundingClientRect(), found)?.bottom ?? 0) > pageBottom);
  const measure = (position: number): Box | undefined => {
    const place = textAt(texts, position);
    return lineBox(characterBox(place), place[0]);
  };
  const line = firstLineBelow(texts.total, measure, pageBottom);
  if (!line) return lineBreak && splitAtBreak(block, lineBreak, saved);
  const [node, offset] = textAt(texts, line.position);
  if (lineBreak && lineBreak.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING) return splitAtBreak(block, lineBreak, saved);
  const start = startOfCharacter(node.data, offset);
  if (line.position - offset + start === 0) return undefined;
  return splitLetterBlockAt(block, node, start, saved);
}

/** Its last lines would be seen nowhere, nor be printed, if it stayed together. */
export const isLongerThanPage = (list: HTMLElement, pageHeight: number): boolean =>
  list.matches('ul, ol') && (!!list.dataset.letterContinues || list.offsetHeight > pageHeight + LINE_TOLERANCE);

/** Cuts a list between two of its lines. */
export function splitListAtPageEnd(list: HTMLElement, body: HTMLElement, saved?: SavedSelection): HTMLElement | undefined {
  if (!list.matches('ul, ol')) return undefined;
  const { height, box } = rulerOf(body);
  const over = [...list.children].find((line) => box(line.getBoundingClientRect()).bottom > height + LINE_TOLERANCE);
  return over && over !== list.firstElementChild ? splitLetterBlockAt(list, over, 0, saved) : undefined;
}

function splitAtBreak(block: HTMLElement, lineBreak: HTMLBRElement, saved?: SavedSelection): HTMLElement | undefined {
  const before = document.createRange();
  before.setStart(block, 0);
  before.setEndBefore(lineBreak);
  const content = before.cloneContents();
  if (!content.textContent && !content.querySelector('br, img')) return undefined;
  return splitLetterBlockAt(block, lineBreak, 0, saved);
}
