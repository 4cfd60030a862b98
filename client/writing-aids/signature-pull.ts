// The signature of a mail, pulled to another place below the text as one block.
import { h } from '#ui/h.ts';
import { settle } from './liquid.ts';

const HELD_MS = 380;
const SLACK = 6;
const LOWEST = 400;
const FURTHEST = 600;
const EDGE = 4;
const SEEN = 'img, svg, video, table';

interface Pull {
  x: number;
  y: number;
  pointer: number;
  isTouch: boolean;
  isLifted: boolean;
  goOnWriting(): void;
}

/** The one element that holds the whole signature and its margins. */
function placeOf(signature: HTMLElement): HTMLElement {
  const only = signature.children.length === 1 ? signature.firstElementChild : null;
  const isBare = [...signature.childNodes].every((node) => node === only || !node.textContent?.trim());
  if (isBare && only instanceof HTMLDivElement && only.dataset.signaturePlace !== undefined) return only;
  const place = h('div', { 'data-signature-place': '' }, ...signature.childNodes);
  signature.replaceChildren(place);
  return place;
}

/** How far its words and pictures go to the right, not the lines in which they stand. */
function reachOf(place: HTMLElement): number {
  const edges = [place.getBoundingClientRect().left];
  const walker = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (walker.nextNode()) {
    if (!walker.currentNode.textContent?.trim()) continue;
    range.selectNodeContents(walker.currentNode);
    edges.push(range.getBoundingClientRect().right);
  }
  for (const seen of place.querySelectorAll(SEEN)) if (!seen.matches('table')) edges.push(seen.getBoundingClientRect().right);
  return Math.max(...edges);
}

function moveBy(signature: HTMLElement, x: number, y: number): void {
  const place = placeOf(signature);
  const { paddingLeft, paddingRight } = getComputedStyle(signature);
  const inner = signature.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  const room = Math.max(0, inner - (reachOf(place) - place.getBoundingClientRect().left) - EDGE);
  const left = (Number.parseFloat(place.style.marginLeft) || 0) + x;
  const top = (Number.parseFloat(place.style.marginTop) || 0) + y;
  const within = (value: number, most: number): number => Math.round(Math.max(0, Math.min(most, value)));
  place.style.margin = `${within(top, LOWEST)}px 0px 0px ${within(left, Math.min(room, FURTHEST))}px`;
  signature.dispatchEvent(new Event('input', { bubbles: true }));
  settle(signature);
}

/** Remembers where somebody writes outside the signature, and answers what leads back there. */
function writingPlace(signature: HTMLElement): () => void {
  const selection = getSelection()!;
  const field = signature.matches(':focus') ? null : (document.activeElement as HTMLElement | null);
  const caret = field?.isContentEditable && selection.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
  return () => {
    field?.focus({ preventScroll: true });
    if (!caret) return;
    selection.removeAllRanges();
    selection.addRange(caret);
  };
}

/** Called once. */
export function bindSignature(signature: HTMLElement): void {
  let pull: Pull | undefined;
  let waiting = 0;
  const lift = (): void => {
    if (!pull) return;
    pull.isLifted = true;
    signature.classList.add('liquid-pulled');
    getSelection()?.removeAllRanges();
  };
  const end = (event: PointerEvent): void => {
    if (event.pointerId !== pull?.pointer) return;
    clearTimeout(waiting);
    const { isLifted, x, y, goOnWriting } = pull;
    pull = undefined;
    signature.classList.remove('liquid-pulled');
    signature.style.translate = '';
    if (!isLifted) return;
    // Whoever pulled it did not mean to write in it: they go on where they were, and the next press pulls again.
    signature.blur();
    goOnWriting();
    if (event.type !== 'pointercancel') moveBy(signature, event.clientX - x, event.clientY - y);
  };

  signature.addEventListener('pointerdown', (event) => {
    // A tap into text that has the caret edits it.
    const isEditing = signature.matches(':focus') && !(event.target as Element).closest('img');
    if (event.button > 0 || isEditing || (event.target as Element).closest('.compose-inline-image')) return;
    const { clientX: x, clientY: y, pointerId: pointer, pointerType } = event;
    pull = { x, y, pointer, isTouch: pointerType !== 'mouse', isLifted: false, goOnWriting: writingPlace(signature) };
    if (pull.isTouch) waiting = window.setTimeout(lift, HELD_MS);
  });
  signature.addEventListener('pointermove', (event) => {
    if (event.pointerId !== pull?.pointer) return;
    const [x, y] = [event.clientX - pull.x, event.clientY - pull.y];
    if (!pull.isLifted) {
      if (Math.hypot(x, y) < SLACK) return;
      if (pull.isTouch) {
        // The finger scrolls the window.
        clearTimeout(waiting);
        pull = undefined;
        return;
      }
      lift();
      try {
        signature.setPointerCapture(event.pointerId);
      } catch {
        // The pointer has left already.
      }
    }
    event.preventDefault();
    signature.style.translate = `${x}px ${y}px`;
  });
  signature.addEventListener('pointerup', end);
  signature.addEventListener('pointercancel', end);
  signature.addEventListener('touchmove', (event) => pull?.isLifted && event.preventDefault(), { passive: false });
  // The browser would drag the picture itself.
  signature.addEventListener('dragstart', (event) => pull && event.preventDefault());
}
