// The frame of the windows that float in a page: their sides and corners, their least size, and the way of a dialog out of a panel.
import { follow } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import type { ResizeStart, WindowFrame } from '../bridges.ts';
import { isSmallScreen } from '../rules/device.ts';
import { EDGES, type Edge, resizeCursor, resized } from '../rules/geometry.ts';
import { mountDialog } from './lifted-dialog.ts';
import { viewOf } from './view-of.ts';

const LEAST = { width: 200, height: 120 };
const SIDE = 10;
const CORNER = 18;

const attached = new WeakSet<HTMLElement>();
const sizedByHand = new WeakSet<HTMLElement>();

/** Another script of the site may have brought a frame of its own. */
export function installWindowFrame(): void {
  window.zuntWindowFrame ??= { mountDialog, attach, begin, step, place, sized, phone } satisfies WindowFrame;
}

/** On a phone a finger near a window's edge scrolls or swipes, so windows stand still there. */
const phone = (): boolean => isSmallScreen(screen);

const sized = (win: HTMLElement): boolean => sizedByHand.has(win);

function attach(win: HTMLElement | null): void {
  if (!win || attached.has(win) || phone()) return;
  attached.add(win);
  for (const edge of EDGES) {
    const handle = h('span', { class: 'zwf-handle', 'data-zwf': edge, 'aria-hidden': 'true' });
    Object.assign(handle.style, lookOf(edge));
    handle.addEventListener('pointerdown', (press) => {
      if (press.button !== 0) return;
      press.preventDefault();
      press.stopPropagation();
      const start = begin(win, edge, press);
      follow(press, handle, { move: ({ x, y }) => step(win, start, x, y) });
    });
    win.append(handle);
  }
}

/** In the element itself, since pages of every release take the frame without a sheet for it. */
function lookOf(edge: Edge): Record<string, string> {
  const corner = edge.length === 2;
  const at = (side: Edge): string => (corner ? (edge.includes(side) ? '0' : 'auto') : edge === opposite(side) ? 'auto' : '0');
  const wide = corner ? `${CORNER}px` : 'ns'.includes(edge) ? 'auto' : `${SIDE}px`;
  const high = corner ? `${CORNER}px` : 'ew'.includes(edge) ? 'auto' : `${SIDE}px`;
  return {
    position: 'absolute',
    inset: `${at('n')} ${at('e')} ${at('s')} ${at('w')}`,
    width: wide,
    height: high,
    zIndex: '2147483600',
    touchAction: 'none',
    background: 'transparent',
    cursor: resizeCursor(edge),
  };
}

const opposite = (side: Edge): Edge => ({ n: 's', s: 'n', e: 'w', w: 'e' })[side as 'n' | 's' | 'e' | 'w'] as Edge;

function begin(win: HTMLElement, dir: Edge, { clientX: x, clientY: y }: { clientX: number; clientY: number }): ResizeStart {
  const { left, top, width: w, height } = win.getBoundingClientRect();
  return { dir, x, y, left, top, w, h: height };
}

function step(win: HTMLElement, { dir, left, top, w, h: high }: ResizeStart, dx: number, dy: number): void {
  const box = resized(viewOf(win), { left, top, width: w, height: high }, dir, dx, dy, LEAST);
  place(win, box.width, box.height, box.left, box.top);
}

/** From now on the window's place and size are its own, whatever the sheets say. A screen that becomes narrower still holds it whole. */
function place(win: HTMLElement, width: number, height: number, left: number, top: number): void {
  sizedByHand.add(win);
  Object.assign(win.style, {
    inset: 'auto',
    margin: '0',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    maxWidth: '100vw',
    maxHeight: '100dvh',
    minWidth: '0',
    minHeight: '0',
    transform: 'none',
  });
}
