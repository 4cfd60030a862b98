// Pictures, signatures and stamps that stand on a page at a place of their own. The column listens for all of them, so that those of a
// restored letter need nothing.
import { h } from '#ui/h.ts';
import { fieldInUse } from '#windows/frames.ts';
import { $ } from '../dom.ts';
import { isKeyboardFree } from '../free-keyboard.ts';
import { letterColumn, letterPages, pageOf } from '../pages/pages.ts';
import { invalidateLetterCertification } from '../revision.ts';
import {
  ASSET_WIDTH,
  type AssetKind,
  anchorOf,
  drawnWidth,
  type Edges,
  edgesAt,
  firstSpot,
  fittingWidth,
  isSafePicture,
  type Spot,
  within,
} from '../rules/placement.ts';
import { LETTER_FLOW_WRAP_MODES, wrapNamed } from '../rules/wrap-shapes.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { isHistoryPending, recordLetterHistory } from '../writing/history.ts';
import { activeLetterPageBody, writeOn } from '../writing/selection.ts';
import { zoomOf } from './layout.ts';

const PLACED = '.letter-placed-asset';

let selected: HTMLElement | undefined;
/** Undo or another letter may have taken it away. */
export const selectedLetterAsset = (): HTMLElement | undefined => (selected?.isConnected ? selected : undefined);

interface Placement {
  page?: HTMLElement;
  /** A point of the screen. */
  clientX?: number;
  clientY?: number;
  offset?: number;
}

export function insertLetterImage(source: string, kind: AssetKind = 'image', name = '', placement: Placement = {}): HTMLElement {
  if (!isSafePicture(source)) throw new Error('The prepared image is not safe to insert');
  const sheet = placement.page ?? pageOf(activeLetterPageBody());
  const called = kind[0]!.toUpperCase() + kind.slice(1);
  const width = ASSET_WIDTH[kind];
  const { left, top } = spotFor(kind, sheet, placement);
  const block = h(
    'div',
    {
      class: `letter-placed-asset letter-placed-${kind}`,
      contenteditable: 'false',
      tabindex: '0',
      role: 'group',
      'aria-label': `${called}: drag to move, drag its lower right corner to resize; in front of or behind the text and Remove are in the formatting bar`,
      'data-wrap': 'front',
      style: `width: ${width}px; left: ${left}px; top: ${top}px;`,
    },
    h('img', { src: source, alt: name, draggable: 'false' }),
    h('span', { class: 'letter-asset-controls', 'aria-hidden': 'true' }),
    h('span', { class: 'letter-asset-resize', 'aria-hidden': 'true' }),
  );
  // A step back takes the picture, and not the words that were written just before.
  if (isHistoryPending()) recordLetterHistory();
  sheet.append(block);
  takeUpLetterAsset(block);
  return block;
}

/** What was placed is in hand and in sight. Whoever writes on would take it away with the next Backspace, and stays where they are. */
export function takeUpLetterAsset(block: HTMLElement): void {
  const isFree = isKeyboardFree();
  if (isFree) {
    block.focus({ preventScroll: true });
    selectLetterAsset(block);
  }
  // A stamp stands at the page's foot, and a phone shows a part of the page alone. It has its height once it is read.
  const show = (): void => block.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  // Who has the assistant do it looks for it too.
  if (isFree || fieldInUse()?.closest('.ixo-panel')) block.querySelector('img')!.decode().then(show, show);
}

function spotFor(kind: AssetKind, sheet: HTMLElement, { clientX, clientY, offset }: Placement): Spot {
  const zoom = zoomOf(sheet);
  const from = sheet.getBoundingClientRect();
  const body = sheet.querySelector<HTMLElement>('.letter-page-body')!;
  const last = body.lastElementChild?.getBoundingClientRect();
  const end = last ? (last.bottom - from.top) / zoom : 0;
  const text = { left: body.offsetLeft, top: body.offsetTop, width: body.clientWidth, end };
  const point =
    Number.isFinite(clientX) && Number.isFinite(clientY)
      ? { left: (clientX! - from.left) / zoom, top: (clientY! - from.top) / zoom }
      : undefined;
  const signatures = sheet.querySelectorAll(':scope > .letter-placed-signature').length;
  return firstSpot(kind, { width: sheet.clientWidth, height: sheet.clientHeight }, text, { point, offset, signatures });
}

/** Blocks of earlier releases stood inside the text. */
export function bindLetterAssets(root: ParentNode = letterColumn()): void {
  for (const block of root.querySelectorAll<HTMLElement>(`.letter-page-body ${PLACED}`)) floatLetterAsset(block);
}

function floatLetterAsset(block: HTMLElement): void {
  if (block.parentElement?.matches('.letter-page')) return;
  const sheet = block.closest<HTMLElement>('.letter-page') ?? letterPages()[0]!;
  const { width } = block.style;
  const box = block.getBoundingClientRect();
  const from = sheet.getBoundingClientRect();
  const body = sheet.querySelector<HTMLElement>('.letter-page-body')!;
  const zoom = zoomOf(sheet);
  const spot = box.width
    ? { left: Math.round((box.left - from.left) / zoom), top: Math.round((box.top - from.top) / zoom) }
    : { left: body.offsetLeft, top: body.offsetTop };
  block.style.cssText = '';
  Object.assign(block.style, { width, left: `${Math.max(0, spot.left)}px`, top: `${Math.max(0, spot.top)}px` });
  delete block.dataset.wrapSide;
  delete block.dataset.wrapInset;
  if (!block.dataset.wrap || LETTER_FLOW_WRAP_MODES.has(block.dataset.wrap)) block.dataset.wrap = 'front';
  sheet.append(block);
}

const ratioOf = (block: HTMLElement): number => {
  const picture = block.querySelector('img');
  return (picture?.naturalWidth ? picture.naturalHeight / picture.naturalWidth : block.offsetHeight / block.offsetWidth) || 1;
};

/** `pin` is the point of the page on which the part of the block named by `anchor` stays: its middle, unless another is said. */
export function resizeLetterAsset(block: HTMLElement, width: number, anchor: readonly [number, number] = [0.5, 0.5], pin?: Spot): void {
  const sheet = pageOf(block);
  const ratio = ratioOf(block);
  const at = pin ?? { left: block.offsetLeft + block.offsetWidth * anchor[0], top: block.offsetTop + block.offsetHeight * anchor[1] };
  const wide = fittingWidth(width, ratio, { width: sheet.clientWidth, height: sheet.clientHeight });
  const high = wide * ratio;
  Object.assign(block.style, {
    width: `${wide}px`,
    left: `${Math.round(within(at.left - wide * anchor[0], sheet.clientWidth - wide))}px`,
    top: `${Math.round(within(at.top - high * anchor[1], sheet.clientHeight - high))}px`,
  });
}

function moveLetterAsset(block: HTMLElement, left: number, top: number): void {
  const sheet = pageOf(block);
  block.style.left = `${within(left, sheet.clientWidth - block.offsetWidth)}px`;
  block.style.top = `${within(top, sheet.clientHeight - block.offsetHeight)}px`;
}

export function setLetterAssetWrapMode(block: HTMLElement, mode: string): void {
  invalidateLetterCertification();
  floatLetterAsset(block);
  block.dataset.wrap = wrapNamed(mode);
  if (block === selectedLetterAsset()) $('#letterPictureWrap').value = block.dataset.wrap;
  state.letterLayout?.changed(block);
}

export function selectLetterAsset(block?: HTMLElement): void {
  if (selected !== block) selected?.classList.remove('is-selected');
  selected = block;
  block?.classList.add('is-selected');
  $('#letterPictureTools').hidden = !block;
  if (block) $('#letterPictureWrap').value = wrapNamed(block.dataset.wrap);
  syncLetterPictureSize();
}

function syncLetterPictureSize(): void {
  const block = selectedLetterAsset();
  if (block) Object.assign($('#letterPictureSize'), { max: '720', value: String(Math.trunc(block.offsetWidth)) });
}

/** What happens to a certificate when the signatures on its letter change; certification says it. */
let signaturesChanged: (wasCertified: boolean) => void = () => {};
export function onSignaturesChanged(changed: typeof signaturesChanged): void {
  signaturesChanged = changed;
}
export const isLetterCertified = (): boolean => !!state.letterQrDataUrl;
export const tellSignaturesChanged = (wasCertified: boolean): void => signaturesChanged(wasCertified);

export function removeLetterAsset(block: HTMLElement): void {
  const { signatureEventId } = block.dataset;
  const wasCertified = isLetterCertified();
  block.remove();
  if (block === selected) selectLetterAsset();
  invalidateLetterCertification();
  state.letterLayout?.changed(block);
  if (signatureEventId) {
    state.letterSignatureEvents = state.letterSignatureEvents.filter(({ id }) => id !== signatureEventId);
    recordLetterEvent('Signature removed');
  }
  tellSignaturesChanged(wasCertified);
  writeOn();
}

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
    if (event.key.length > 1 || event.ctrlKey || event.metaKey || event.altKey) return;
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
