// What is written feels like water and glass: a touch rings out, a held picture lifts and settles, and what is put in lands like a drop.
import { h } from '#ui/h.ts';
import { hostOf, isStill, placeIn } from './host.ts';

export const PICTURES = '.compose-inline-image, .letter-placed-asset';
const WRITTEN = '#composeBodyEditor, #composeSignature, #composeForwarded, .letter-page';
const TOUCHED = `${WRITTEN}, #messageList > *, #messageReader`;
const HANDLES = '.compose-inline-image-resize, .letter-asset-resize';

const RING_MS = 1000;
const SETTLE_MS = 650;
const LAND_MS = 700;
/** What a window opens with does not land. */
const OPENED_MS = 900;
const MOST_LANDINGS = 3;

const early = { capture: true, passive: true };
const isPress = ({ isTrusted, button }: PointerEvent): boolean => isTrusted && button <= 0;
const closest = (target: EventTarget | null, selector: string): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>(selector) : null;

function ring(x: number, y: number, node: Node): void {
  if (isStill()) return;
  const drop = h('span', { class: 'liquid-drop liquid-ring', 'aria-hidden': 'true' });
  const host = hostOf(node);
  placeIn(host, drop, x, y);
  host.append(drop);
  setTimeout(() => drop.remove(), RING_MS);
}

function mark(element: Element, name: string, milliseconds: number): void {
  if (isStill()) return;
  element.classList.add(name);
  setTimeout(() => element.classList.remove(name), milliseconds);
}
export const settle = (element: Element): void => mark(element, 'liquid-settle', SETTLE_MS);

/** `carried` shows a picture under the pointer. A style of its own would be a change of the text, and come back with "undo". */
let held: { block: HTMLElement; x: number; y: number; pointer: number; carried?: Animation } | undefined;

function hold(event: PointerEvent): void {
  if (!isPress(event) || closest(event.target, HANDLES)) return;
  const block = closest(event.target, PICTURES);
  if (!block || block === held?.block) return;
  if (held) letGo();
  held = { block, x: event.clientX, y: event.clientY, pointer: event.pointerId };
  block.classList.remove('liquid-settle');
  block.classList.add('liquid-held');
}

function follow({ clientX, clientY, pointerId }: PointerEvent): void {
  if (pointerId !== held?.pointer) return;
  // A second finger ends the move.
  const isMoving = held.block.matches('.compose-inline-image.is-moving');
  held.carried?.cancel();
  const translate = `${clientX - held.x}px ${clientY - held.y}px`;
  held.carried = isMoving ? held.block.animate({ translate }, { duration: 0, fill: 'forwards' }) : undefined;
}

function letGo(event?: PointerEvent): void {
  if (!held || (event?.isTrusted && event.pointerId !== held.pointer)) return;
  const { block, carried } = held;
  held = undefined;
  carried?.cancel();
  block.classList.remove('liquid-held');
  settle(block);
}

/** Pictures that are put into an open window land in it. */
export function watchLandings(dialog: HTMLDialogElement): void {
  let openedAt = dialog.open ? performance.now() : 0;
  const isOpening = new MutationObserver(() => {
    if (dialog.open) openedAt = performance.now();
  });
  isOpening.observe(dialog, { attributeFilter: ['open'] });
  const added = new MutationObserver((records) => {
    if (!dialog.open || performance.now() - openedAt < OPENED_MS) return;
    const landed = new Set<HTMLElement>();
    for (const { addedNodes } of records) {
      for (const node of addedNodes) if (node instanceof HTMLElement && node.matches(PICTURES) && node !== held?.block) landed.add(node);
    }
    if (landed.size === 0 || landed.size > MOST_LANDINGS) return;
    requestAnimationFrame(() => {
      for (const element of landed) {
        if (!element.isConnected) continue;
        const { left, top, width, height } = element.getBoundingClientRect();
        if (width) ring(left + width / 2, top + height / 2, element);
        mark(element, 'liquid-landed', LAND_MS);
      }
    });
  });
  added.observe(dialog, { childList: true, subtree: true });
}

/** Called once. The ring and the hold see each press before the pictures themselves do. */
export function installLiquid(): void {
  const onPress = (event: PointerEvent): void => {
    if (isPress(event) && closest(event.target, TOUCHED) && !closest(event.target, '.liquid-bubble')) {
      ring(event.clientX, event.clientY, event.target as Node);
    }
  };
  document.addEventListener('pointerdown', onPress, early);
  document.addEventListener('pointerdown', hold, early);
  document.addEventListener('pointermove', follow, early);
  for (const end of ['pointerup', 'pointercancel'] as const) document.addEventListener(end, letGo, early);
}
