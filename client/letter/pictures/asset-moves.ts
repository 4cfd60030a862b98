// Placed pictures under somebody's hand: selected, moved and sized by pointers and keys. The column listens for all of them, so that those
// of a restored letter need nothing.

import { isCommand } from '#ui/is-command.ts';
import { letterColumn } from '../pages/pages.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { anchorOf, drawnWidth, type Edges, edgesAt, type Spot } from '../rules/placement.ts';
import { state } from '../state.ts';
import { writeOn } from '../writing/selection.ts';
import {
  moveLetterAsset,
  PLACED,
  ratioOf,
  removeLetterAsset,
  resizeLetterAsset,
  selectedLetterAsset,
  selectLetterAsset,
  syncLetterPictureSize,
} from './placed-assets.ts';

/** One finger or the mouse moves a block or draws its edges; two fingers size it. */
interface Action {
  block: HTMLElement;
  pointers: Map<number, { x: number; y: number }>;
  changed: boolean;
  one?: { x: number; y: number; edges: Edges; isResizing: boolean; pin: Spot; left: number; top: number; width: number; ratio: number };
  pinch?: { distance: number; width: number; pin: Spot };
}
let action: Action | undefined;

function edgesUnder(block: HTMLElement, event: PointerEvent): Edges {
  if ((event.target as Element).closest('.letter-asset-resize')) return { left: false, right: true, top: false, bottom: true };
  const { left, top, width, height } = block.getBoundingClientRect();
  return edgesAt({ x: event.clientX - left, y: event.clientY - top, width, height });
}

const pointAt = (block: HTMLElement, [x, y]: readonly [number, number]): Spot => ({
  left: block.offsetLeft + block.offsetWidth * x,
  top: block.offsetTop + block.offsetHeight * y,
});

const apart = ({ pointers }: Action): number => {
  const [one, other] = [...pointers.values()];
  return (one && other && Math.hypot(one.x - other.x, one.y - other.y)) || 1;
};

function press(event: PointerEvent): void {
  const block = (event.target as Element).closest<HTMLElement>(PLACED);
  if (!block || event.button !== 0) return;
  event.preventDefault();
  block.focus({ preventScroll: true });
  if (action?.block !== block) action = { block, pointers: new Map(), changed: false };
  if (action.pointers.size > 1) return;
  action.pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
  block.setPointerCapture(event.pointerId);
  if (action.pointers.size === 2) {
    action.one = undefined;
    action.pinch = { distance: apart(action), width: block.offsetWidth, pin: pointAt(block, [0.5, 0.5]) };
    return;
  }
  const edges = edgesUnder(block, event);
  action.one = {
    x: event.clientX,
    y: event.clientY,
    edges,
    isResizing: Object.values(edges).some(Boolean),
    pin: pointAt(block, anchorOf(edges)),
    left: block.offsetLeft,
    top: block.offsetTop,
    width: block.offsetWidth,
    ratio: ratioOf(block),
  };
}

function move(event: PointerEvent): void {
  if (!action?.pointers.has(event.pointerId)) {
    if (!action) hint(event);
    return;
  }
  const { block, pointers, pinch, one } = action;
  pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
  if (pinch && pointers.size === 2) resizeLetterAsset(block, (pinch.width * apart(action)) / pinch.distance, [0.5, 0.5], pinch.pin);
  else if (!one) return;
  else {
    const dx = (event.clientX - one.x) / state.letterZoom;
    const dy = (event.clientY - one.y) / state.letterZoom;
    if (!dx && !dy) return;
    if (one.isResizing) resizeLetterAsset(block, drawnWidth(one.width, one.edges, dx, dy, one.ratio), anchorOf(one.edges), one.pin);
    else moveLetterAsset(block, one.left + dx, one.top + dy);
  }
  action.changed = true;
  syncLetterPictureSize();
}

function release({ pointerId }: PointerEvent): void {
  if (!action?.pointers.delete(pointerId)) return;
  if (action.pinch) action.pinch = action.one = undefined;
  if (action.pointers.size > 0) return;
  const { changed } = action;
  action = undefined;
  showHint('');
  if (changed) invalidateLetterCertification();
}

const showHint = (cursor: string): void => {
  if (cursor) document.documentElement.dataset.letterAssetCursor = cursor;
  else delete document.documentElement.dataset.letterAssetCursor;
};

/** The pointer tells which edge it would draw. */
function hint(event: PointerEvent): void {
  const block = (event.target as Element).closest<HTMLElement>(PLACED);
  if (!block) {
    showHint('');
    return;
  }
  const { left, right, top, bottom } = edgesUnder(block, event);
  if ((left && top) || (right && bottom)) showHint('nwse');
  else if ((right && top) || (left && bottom)) showHint('nesw');
  else showHint(left || right ? 'ew' : top || bottom ? 'ns' : '');
}

const STEPS: Record<string, [number, number]> = { ArrowLeft: [-1, 0], ArrowRight: [1, 0], ArrowUp: [0, -1], ArrowDown: [0, 1] };

function blockKey(block: HTMLElement, event: KeyboardEvent): void {
  const step = event.shiftKey ? 10 : 2;
  const way = STEPS[event.key];
  if (event.key === 'Delete' || event.key === 'Backspace') removeLetterAsset(block);
  else if (event.altKey && way?.[0]) {
    resizeLetterAsset(block, block.offsetWidth + step * way[0], [0, 0]);
    syncLetterPictureSize();
    invalidateLetterCertification();
  } else if (way) {
    invalidateLetterCertification();
    moveLetterAsset(block, block.offsetLeft + step * way[0], block.offsetTop + step * way[1]);
  } else {
    if (event.key.length > 1 || isCommand(event)) return;
    // Whoever writes on goes on in the text, with this very letter.
    selectLetterAsset();
    writeOn();
    return;
  }
  event.preventDefault();
}

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

/** With a picture selected Delete takes it out, and whoever writes on has let go of it. */
function onLetterAssetKeydown(event: KeyboardEvent): void {
  const block = selectedLetterAsset();
  const target = event.target as Element;
  if (!block || target === block || !target.closest('.letter-page')) return;
  if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    event.stopPropagation();
    removeLetterAsset(block);
  } else if (!MODIFIERS.has(event.key)) selectLetterAsset();
}

/** Called once. */
export function bindPlacedLetterAssets(): void {
  const column = letterColumn();
  column.addEventListener('pointerdown', press);
  column.addEventListener('pointermove', move);
  column.addEventListener('pointerup', release);
  column.addEventListener('pointercancel', release);
  column.addEventListener('pointerleave', () => action || showHint(''));
  column.addEventListener('keydown', (event) => {
    if ((event.target as Element).matches(PLACED)) blockKey(event.target as HTMLElement, event);
  });
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      // The picture's tools stand above the other controls: were they to go at the press, these would move from under the pointer.
      if (!(target instanceof Element) || target.closest('.letter-side, .picture-layout-menu')) return;
      selectLetterAsset(target.closest<HTMLElement>(PLACED) ?? undefined);
    },
    true,
  );
  document.addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLElement && target.matches(PLACED)) selectLetterAsset(target);
  });
  document.addEventListener('keydown', onLetterAssetKeydown, true);
}
