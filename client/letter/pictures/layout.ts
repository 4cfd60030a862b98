// How pictures and text stand together. A picture that moves with its text has a mark in it, and follows that onto other pages; text makes
// way for the others by the shapes that its page is given.
import { bindLayoutMenu, isLayoutMenuOpen, type PictureLayout } from '#page/picture-layout.ts';
import { caretAt } from '#ui/caret-at.ts';
import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { $ } from '../dom.ts';
import { letterPages, placedOnPage } from '../pages/pages.ts';
import { type LetterWrap, letterShapes, type PlacedBox, SHAPE_KEYS, shapesText, wrapNamed } from '../rules/wrap-shapes.ts';
import type { LetterLayout } from '../services.ts';
import { bodyAround } from '../writing/selection.ts';
import { letterTab } from './tabs.ts';

const PLACED = '.letter-placed-asset';
/** Below this nothing is seen to move. */
const NOTICEABLE = 0.5;
/** A picture and its text that keep pushing each other settle after so many more passes. */
const MOST_PASSES = 3;

const wrapOf = (block: HTMLElement): LetterWrap => wrapNamed(block.dataset.wrap);
const movesWithText = (block: HTMLElement): boolean => wrapOf(block) === 'inline' || block.dataset.move === 'text';

/** Pixels of the screen for one of the page's own. */
export const zoomOf = (page: HTMLElement): number => page.getBoundingClientRect().width / page.offsetWidth || 1;

const pageAround = (block: HTMLElement): HTMLElement | null => block.closest<HTMLElement>('.letter-page');
const textOf = (page: HTMLElement): HTMLElement => page.querySelector<HTMLElement>('.letter-page-body')!;
const markOf = (canvas: HTMLElement, block: HTMLElement): HTMLElement | null =>
  block.dataset.anchor ? canvas.querySelector<HTMLElement>(`.letter-anchor[data-for="${CSS.escape(block.dataset.anchor)}"]`) : null;

interface Point {
  x: number;
  y: number;
}

/** The place in a page's text at a point of the screen. */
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

interface Installed {
  canvas: HTMLElement;
  setWrap(block: HTMLElement, value: string): void;
  /** The letter says something else now. */
  changed(): void;
}

/** A picture parts no word: it stands at its beginning. */
function toWordStart(place: Range): void {
  const { startContainer: text, startOffset: at } = place;
  if (!(text instanceof Text) || !/^\S/.test(text.data.slice(at, at + 1))) return;
  place.setStart(text, at - (/\S*$/.exec(text.data.slice(Math.max(0, at - 100), at))?.[0].length ?? 0));
  place.collapse(true);
}

export function installLetterLayout({ canvas, setWrap, changed }: Installed): LetterLayout {
  let passes = 0;

  /** Takes a picture's place in the text: where it was let go, else where it stands. */
  function anchor(block: HTMLElement, point?: Point): void {
    markOf(canvas, block)?.remove();
    const page = pageAround(block);
    if (!movesWithText(block)) {
      delete block.dataset.anchor;
      delete block.dataset.dy;
      return;
    }
    if (!page) return;
    const body = textOf(page);
    const box = block.getBoundingClientRect();
    const text = body.getBoundingClientRect();
    // A point within a closed strip finds no line, and one on the picture only that.
    const shapes = SHAPE_KEYS.map((key) => body.style.getPropertyValue(key));
    for (const key of SHAPE_KEYS) body.style.removeProperty(key);
    block.style.pointerEvents = 'none';
    const beside = { x: text.left + 2, y: Math.max(text.top + 2, box.top - 4) };
    const found = placeAt(point ?? (wrapOf(block) === 'inline' ? { x: box.left + 2, y: box.top + 2 } : beside));
    block.style.pointerEvents = '';
    if (!block.getAttribute('style')) block.removeAttribute('style');
    for (const [index, key] of SHAPE_KEYS.entries()) if (shapes[index]) body.style.setProperty(key, shapes[index]);
    const place = found && body.contains(found.startContainer) ? found : endOfText(body);
    if (wrapOf(block) === 'inline') toWordStart(place);
    block.dataset.anchor ??= `p${Math.random().toString(36).slice(2, 10)}`;
    const mark = h('span', { class: 'letter-anchor', contenteditable: 'false', 'data-for': block.dataset.anchor });
    place.insertNode(mark);
    block.dataset.dy = String(Math.round((box.top - mark.getBoundingClientRect().top) / zoomOf(page)));
  }

  /** Pictures follow their marks; marks without a picture, and copies of marks, go. */
  function followMarks(): boolean {
    let moved = false;
    const marks = new Map<string, HTMLElement>();
    const blocks = [...canvas.querySelectorAll<HTMLElement>(PLACED)];
    const known = new Set(blocks.map(({ dataset }) => dataset.anchor));
    for (const mark of canvas.querySelectorAll<HTMLElement>('.letter-anchor')) {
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
        delete block.dataset.move;
        delete block.dataset.anchor;
        if (wrapOf(block) === 'inline') block.dataset.wrap = 'square';
        moved = true;
      } else if (pageAround(mark) !== pageAround(block)) {
        pageAround(mark)!.append(block);
        moved = true;
      }
    }
    return moved;
  }

  function placeOn(page: HTMLElement): boolean {
    const blocks = placedOnPage(page);
    const body = textOf(page);
    if (blocks.length === 0 && !body.style.length) return false;
    const zoom = zoomOf(page);
    const top = page.getBoundingClientRect().top;
    const left = page.getBoundingClientRect().left;
    let moved = false;
    const boxes = blocks.map((block): PlacedBox => {
      const wrap = wrapOf(block);
      const mark = movesWithText(block) ? markOf(canvas, block) : null;
      let spot = { x: block.offsetLeft, y: block.offsetTop };
      const { offsetWidth: w, offsetHeight: high } = block;
      if (mark) {
        if (wrap === 'inline') moved = size(mark, w, high) || moved;
        const at = mark.getBoundingClientRect();
        const wantedTop = Math.round((at.top - top) / zoom) + (wrap === 'inline' ? 0 : Number(block.dataset.dy) || 0);
        const wanted = {
          x: wrap === 'inline' ? Math.round((at.left - left) / zoom) : spot.x,
          y: Math.max(0, Math.min(wantedTop, page.clientHeight - high)),
        };
        if (Math.abs(wanted.x - spot.x) > NOTICEABLE || Math.abs(wanted.y - spot.y) > NOTICEABLE) {
          Object.assign(block.style, { left: `${wanted.x}px`, top: `${wanted.y}px` });
          spot = wanted;
          moved = true;
        }
      }
      return { wrap, x: spot.x - body.offsetLeft, y: spot.y - body.offsetTop, w, h: high };
    });
    const shapes = letterShapes(boxes, body.clientWidth, body.clientHeight);
    for (const key of SHAPE_KEYS) {
      const value = shapes?.[key] ?? '';
      if (body.style.getPropertyValue(key) === value) continue;
      if (value) body.style.setProperty(key, value);
      else body.style.removeProperty(key);
      moved = true;
    }
    return moved;
  }

  function place(): boolean {
    let moved = followMarks();
    for (const page of letterPages()) moved = placeOn(page) || moved;
    passes = moved ? passes + 1 : 0;
    return moved && passes <= MOST_PASSES;
  }
  const placeSoon = onceAFrame(() => {
    if (place()) changed();
  });
  const settle = (): void => {
    passes = 0;
  };
  canvas.addEventListener('input', settle);
  canvas.addEventListener('keydown', settle);

  let drag: { block: HTMLElement; moved: boolean } | undefined;
  canvas.addEventListener('pointerdown', (press) => {
    const block = (press.target as Element).closest<HTMLElement>(PLACED);
    drag = block && press.button === 0 ? { block, moved: false } : undefined;
  });
  canvas.addEventListener('pointermove', () => {
    if (!drag || isLayoutMenuOpen()) return;
    drag.moved = true;
    settle();
    if (shapesText(wrapOf(drag.block)) && !movesWithText(drag.block)) placeSoon();
  });
  for (const end of ['pointerup', 'pointercancel'] as const)
    canvas.addEventListener(end, ({ clientX: x, clientY: y }) => {
      const done = drag;
      drag = undefined;
      if (!done?.moved || !done.block.isConnected) return;
      if (movesWithText(done.block)) anchor(done.block, wrapOf(done.block) === 'inline' ? { x, y } : undefined);
      placeSoon();
    });
  $('#letterPictureSize').addEventListener('input', placeSoon);
  canvas.addEventListener('keyup', ({ key, target }) => {
    const block = (target as Element).closest<HTMLElement>(PLACED);
    if (!block || !key.startsWith('Arrow')) return;
    if (movesWithText(block) && wrapOf(block) !== 'inline') anchor(block);
    placeSoon();
  });

  const pick = (block: HTMLElement, value: PictureLayout): void => {
    if (value !== 'text' && value !== 'page') {
      setWrap(block, value);
      return;
    }
    if (value === 'text') block.dataset.move = 'text';
    else delete block.dataset.move;
    anchor(block);
    placeSoon();
    changed();
  };
  bindLayoutMenu(canvas, {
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
      settle();
      anchor(block);
      placeSoon();
    },
    tab: letterTab,
  };
}

/** Gives the mark of a picture in the line its size, so that the line makes room. */
function size(mark: HTMLElement, width: number, height: number): boolean {
  const [across, down] = [`${width}px`, `${height}px`];
  if (mark.style.width === across && mark.style.height === down) return false;
  Object.assign(mark.style, { width: across, height: down });
  return true;
}
