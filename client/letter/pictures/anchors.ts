// Pictures that move with their text. Each has a mark in it, and follows that, onto other pages too.
import { caretAt } from '#ui/caret-at.ts';
import { h } from '#ui/h.ts';
import { bodyOf, letterColumn, pageOf, zoomOf } from '../pages/pages.ts';
import { within } from '../rules/placement.ts';
import { type LetterWrap, SHAPE_KEYS, wrapNamed } from '../rules/wrap-shapes.ts';
import { bodyAround, restoreLetterSelection } from '../writing/selection.ts';
import { PLACED } from './placed-assets.ts';

/** Below this nothing is seen to move. */
const NOTICEABLE = 0.5;

export const wrapOf = (block: HTMLElement): LetterWrap => wrapNamed(block.dataset.wrap);
export const movesWithText = (block: HTMLElement): boolean => wrapOf(block) === 'inline' || block.dataset.move === 'text';

const markOf = (block: HTMLElement): HTMLElement | null =>
  block.dataset.anchor ? letterColumn().querySelector<HTMLElement>(`.letter-anchor[data-for="${CSS.escape(block.dataset.anchor)}"]`) : null;

interface Point {
  x: number;
  y: number;
}

/** Puts a picture's mark into the text: where it was let go, else where it stands. One that stays on its page has none. */
export function anchor(block: HTMLElement, point?: Point): void {
  markOf(block)?.remove();
  if (!movesWithText(block)) {
    delete block.dataset.anchor;
    delete block.dataset.dy;
    return;
  }
  const page = block.closest<HTMLElement>('.letter-page');
  if (!page) return;
  const body = bodyOf(page);
  const isInline = wrapOf(block) === 'inline';
  const box = block.getBoundingClientRect();
  const text = body.getBoundingClientRect();
  const beside = { x: text.left + 2, y: Math.max(text.top + 2, box.top - 4) };
  const place = placeBehind(block, body, point ?? (isInline ? { x: box.left + 2, y: box.top + 2 } : beside)) ?? endOfText(body);
  if (isInline) toWordStart(place);
  block.dataset.anchor ??= `p${Math.random().toString(36).slice(2, 10)}`;
  const mark = h('span', { class: 'letter-anchor', contenteditable: 'false', 'data-for': block.dataset.anchor });
  place.insertNode(mark);
  // Safari leaves the caret in the first half of words that are parted.
  if (bodyAround(document.activeElement)) restoreLetterSelection();
  block.dataset.dy = String(Math.round((box.top - mark.getBoundingClientRect().top) / zoomOf(page)));
}

/** The place in a page's text at a point of the screen, as if no picture were there. */
function placeBehind(block: HTMLElement, body: HTMLElement, point: Point): Range | undefined {
  // A point within a closed strip finds no line, and one on the picture only that.
  const shapes = SHAPE_KEYS.map((key) => body.style.getPropertyValue(key));
  for (const key of SHAPE_KEYS) body.style.removeProperty(key);
  block.style.pointerEvents = 'none';
  const found = placeAt(point);
  block.style.pointerEvents = '';
  if (!block.getAttribute('style')) block.removeAttribute('style');
  for (const [index, key] of SHAPE_KEYS.entries()) if (shapes[index]) body.style.setProperty(key, shapes[index]);
  return found && body.contains(found.startContainer) ? found : undefined;
}

function placeAt({ x, y }: Point): Range | undefined {
  const place = caretAt(x, y);
  const node = place?.startContainer;
  if (!node || !bodyAround(node)) return undefined;
  const mark = (node instanceof Element ? node : node.parentElement!).closest('.letter-tab, .letter-anchor');
  if (mark) place.setStartBefore(mark);
  place.collapse(true);
  return place;
}

function endOfText(body: HTMLElement): Range {
  const range = document.createRange();
  range.selectNodeContents(body.lastElementChild ?? body);
  range.collapse(false);
  return range;
}

/** A picture parts no word: it stands at its beginning. */
function toWordStart(place: Range): void {
  const { startContainer: text, startOffset: at } = place;
  if (!(text instanceof Text) || !/^\S/.test(text.data.slice(at, at + 1))) return;
  place.setStart(text, at - (/\S*$/.exec(text.data.slice(Math.max(0, at - 100), at))?.[0].length ?? 0));
  place.collapse(true);
}

/** Pictures go to the pages of their marks; marks without a picture, and copies of marks, go. True when anything changed. */
export function followToPages(): boolean {
  let moved = false;
  const marks = new Map<string, HTMLElement>();
  const blocks = [...letterColumn().querySelectorAll<HTMLElement>(PLACED)];
  const known = new Set(blocks.map(({ dataset }) => dataset.anchor));
  for (const mark of letterColumn().querySelectorAll<HTMLElement>('.letter-anchor')) {
    const id = mark.dataset.for ?? '';
    if (known.has(id) && !marks.has(id)) marks.set(id, mark);
    else {
      mark.remove();
      moved = true;
    }
  }
  for (const block of blocks) {
    if (!movesWithText(block)) continue;
    const mark = marks.get(block.dataset.anchor ?? '');
    if (!mark) {
      // Its text was deleted: it stays where it is.
      delete block.dataset.move;
      delete block.dataset.anchor;
      if (wrapOf(block) === 'inline') block.dataset.wrap = 'square';
      moved = true;
    } else if (pageOf(mark) !== pageOf(block)) {
      pageOf(mark).append(block);
      moved = true;
    }
  }
  return moved;
}

/** Puts a picture where its mark leads it on the page: into the line itself, or as far below the mark as it was put. True when it moved. */
export function putAtMark(block: HTMLElement): boolean {
  const mark = movesWithText(block) ? markOf(block) : null;
  if (!mark) return false;
  const isInline = wrapOf(block) === 'inline';
  const hasMadeRoom = isInline && makeRoom(mark, block);
  const page = pageOf(block);
  const zoom = zoomOf(page);
  const from = page.getBoundingClientRect();
  const at = mark.getBoundingClientRect();
  const below = isInline ? 0 : Number(block.dataset.dy) || 0;
  const left = isInline ? Math.round((at.left - from.left) / zoom) : block.offsetLeft;
  const top = within(Math.round((at.top - from.top) / zoom) + below, page.clientHeight - block.offsetHeight);
  if (Math.abs(left - block.offsetLeft) <= NOTICEABLE && Math.abs(top - block.offsetTop) <= NOTICEABLE) return hasMadeRoom;
  Object.assign(block.style, { left: `${left}px`, top: `${top}px` });
  return true;
}

/** Gives the mark of a picture in the line its size; true when it had another. */
function makeRoom(mark: HTMLElement, { offsetWidth, offsetHeight }: HTMLElement): boolean {
  const [width, height] = [`${offsetWidth}px`, `${offsetHeight}px`];
  if (mark.style.width === width && mark.style.height === height) return false;
  Object.assign(mark.style, { width, height });
  return true;
}
