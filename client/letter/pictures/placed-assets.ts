// Pictures, signatures and stamps that stand on a page at a place of their own.
import { h } from '#ui/h.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { $ } from '../dom.ts';
import { isKeyboardFree } from '../free-keyboard.ts';
import { bodyOf, letterColumn, letterPages, pageOf, placedOnPage, zoomOf } from '../pages/pages.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { ASSET_WIDTH, type AssetKind, firstSpot, fittingWidth, isSafePicture, type Spot, within } from '../rules/placement.ts';
import { LETTER_FLOW_WRAP_MODES, wrapNamed } from '../rules/wrap-shapes.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { isHistoryPending, recordLetterHistory } from '../writing/history.ts';
import { activeLetterPageBody, writeOn } from '../writing/selection.ts';

export const PLACED = '.letter-placed-asset';

let selected: HTMLElement | undefined;
/** Undo or another letter may have taken it away. */
export const selectedLetterAsset = (): HTMLElement | undefined => (selected?.isConnected ? selected : undefined);

interface Placement {
  page?: HTMLElement;
  /** A point of the screen. */
  clientX?: number;
  clientY?: number;
  offset?: number;
  /** One step back takes it away with the picture before it. */
  isFurther?: boolean;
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
  if (!placement.isFurther && isHistoryPending()) recordLetterHistory();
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

/** Each further picture stands so much further right and down. */
export const NEXT_PICTURE = 24;

function spotFor(kind: AssetKind, sheet: HTMLElement, { clientX, clientY, offset = 0 }: Placement): Spot {
  const zoom = zoomOf(sheet);
  const from = sheet.getBoundingClientRect();
  const body = bodyOf(sheet);
  const last = body.lastElementChild?.getBoundingClientRect();
  const end = last ? (last.bottom - from.top) / zoom : 0;
  const text = { left: body.offsetLeft, top: body.offsetTop, width: body.clientWidth, end };
  const point =
    Number.isFinite(clientX) && Number.isFinite(clientY)
      ? { left: (clientX! - from.left) / zoom, top: (clientY! - from.top) / zoom }
      : undefined;
  const signatures = sheet.querySelectorAll(':scope > .letter-placed-signature').length;
  const spot = firstSpot(kind, { width: sheet.clientWidth, height: sheet.clientHeight }, text, { point, offset, signatures });
  const hidesAnother = placedOnPage(sheet).some(({ style }) => style.left === `${spot.left}px` && style.top === `${spot.top}px`);
  if (!hidesAnother || offset >= ASSET_WIDTH.image) return spot;
  return spotFor(kind, sheet, { clientX, clientY, offset: offset + NEXT_PICTURE });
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
  const body = bodyOf(sheet);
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

export const ratioOf = (block: HTMLElement): number => {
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

export function moveLetterAsset(block: HTMLElement, left: number, top: number): void {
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

export function syncLetterPictureSize(): void {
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
