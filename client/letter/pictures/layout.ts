// How pictures and text stand together: text makes way for some pictures by the shapes that its page is given, and carries others along.
import { bindLayoutMenu, isLayoutMenuOpen, type PictureLayout } from '#page/files/picture-layout.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { $ } from '../dom.ts';
import { bodyOf, letterColumn, letterPages, placedOnPage } from '../pages/pages.ts';
import { scheduleLetterRepagination } from '../pages/pagination.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { letterShapes, type PlacedBox, SHAPE_KEYS, shapesText } from '../rules/wrap-shapes.ts';
import type { LetterLayout } from '../services.ts';
import { anchor, followToPages, movesWithText, putAtMark, wrapOf } from './anchors.ts';
import { PLACED, setLetterAssetWrapMode } from './placed-assets.ts';
import { letterTab } from './tabs.ts';

/** A picture and its text that keep pushing each other settle after so many more passes. */
const MOST_PASSES = 3;
/** So many in a row have moved something. Whatever somebody does begins the count anew. */
let passes = 0;
const countPassesAnew = (): void => {
  passes = 0;
};

/** Puts all pictures in their places, and the text around them; true while that may move more. */
function place(): boolean {
  let moved = followToPages();
  for (const page of letterPages()) moved = placeOn(page) || moved;
  passes = moved ? passes + 1 : 0;
  return moved && passes <= MOST_PASSES;
}

const placeSoon = onceAFrame(() => {
  if (place()) letterChanged();
});

function letterChanged(): void {
  invalidateLetterCertification();
  scheduleLetterRepagination();
}

function placeOn(page: HTMLElement): boolean {
  const blocks = placedOnPage(page);
  const body = bodyOf(page);
  if (blocks.length === 0 && !body.style.length) return false;
  let moved = false;
  const boxes = blocks.map((block): PlacedBox => {
    moved = putAtMark(block) || moved;
    const { offsetLeft, offsetTop, offsetWidth: w, offsetHeight: h } = block;
    return { wrap: wrapOf(block), x: offsetLeft - body.offsetLeft, y: offsetTop - body.offsetTop, w, h };
  });
  return keepTextClear(body, boxes) || moved;
}

/** Lets a page's text keep clear of these pictures; true when it stood differently. */
function keepTextClear(body: HTMLElement, pictures: readonly PlacedBox[]): boolean {
  const shapes = letterShapes(pictures, body.clientWidth, body.clientHeight);
  let moved = false;
  for (const key of SHAPE_KEYS) {
    const value = shapes?.[key] ?? '';
    if (body.style.getPropertyValue(key) === value) continue;
    if (value) body.style.setProperty(key, value);
    else body.style.removeProperty(key);
    moved = true;
  }
  return moved;
}

/** The picture under somebody's pointer, which `asset-moves.ts` moves. */
let drag: { block: HTMLElement; moved: boolean } | undefined;

function press({ target, button }: PointerEvent): void {
  const block = (target as Element).closest<HTMLElement>(PLACED);
  drag = block && button === 0 ? { block, moved: false } : undefined;
}

function move(): void {
  if (!drag || isLayoutMenuOpen()) return;
  drag.moved = true;
  countPassesAnew();
  if (shapesText(wrapOf(drag.block)) && !movesWithText(drag.block)) placeSoon();
}

/** A picture that moves with the text belongs to the words where it was let go. */
function release({ clientX: x, clientY: y }: PointerEvent): void {
  const done = drag;
  drag = undefined;
  if (!done?.moved || !done.block.isConnected) return;
  if (movesWithText(done.block)) anchor(done.block, wrapOf(done.block) === 'inline' ? { x, y } : undefined);
  placeSoon();
}

function releaseKey({ key, target }: KeyboardEvent): void {
  const block = (target as Element).closest<HTMLElement>(PLACED);
  if (!block || !key.startsWith('Arrow')) return;
  if (movesWithText(block) && wrapOf(block) !== 'inline') anchor(block);
  placeSoon();
}

function pick(block: HTMLElement, value: PictureLayout): void {
  if (value !== 'text' && value !== 'page') {
    setLetterAssetWrapMode(block, value);
    return;
  }
  if (value === 'text') block.dataset.move = 'text';
  else delete block.dataset.move;
  anchor(block);
  placeSoon();
  letterChanged();
}

/** Called once. */
export function installLetterLayout(): LetterLayout {
  const column = letterColumn();
  column.addEventListener('input', countPassesAnew);
  column.addEventListener('keydown', countPassesAnew);
  column.addEventListener('pointerdown', press);
  column.addEventListener('pointermove', move);
  column.addEventListener('pointerup', release);
  column.addEventListener('pointercancel', release);
  $('#letterPictureSize').addEventListener('input', placeSoon);
  column.addEventListener('keyup', releaseKey);
  bindLayoutMenu(column, {
    selector: PLACED,
    under: `${PLACED}[data-wrap="behind"]`,
    state: (block) => ({
      wrap: wrapOf(block),
      move: movesWithText(block) ? 'text' : 'page',
      disabled: wrapOf(block) === 'inline' ? ['text', 'page'] : [],
    }),
    pick,
  });
  return {
    place,
    changed(block) {
      countPassesAnew();
      anchor(block);
      placeSoon();
    },
    tab: letterTab,
  };
}
