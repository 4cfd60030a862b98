// A window that floats in the page: moved by its head, sized by its sides and corners, and kept on the screen. Every window of a
// page is one of these; the panels of the desk, which hold pages, have their own.
import './floating-window.css';
import { follow, gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { holdsKeyboard } from '../keyboard/keyboard.ts';
import { isSmallScreen } from '../rules/device.ts';
import { type Box, EDGES, type Edge, place, type Size } from '../rules/geometry.ts';
import { bindOwnFullSize, isFullSize } from './full-size.ts';
import { viewOf } from './view-of.ts';

const CONTROLS = 'button, input, select, textarea, a';

interface Floating {
  handle?: HTMLElement | null;
  extraHandles?: readonly (HTMLElement | null)[];
  /** A button in the window that fills the whole screen with it. */
  fullscreenButton?: HTMLElement | null;
  /** On a screen no wider than this the page's sheet places the window. */
  sheetUpTo?: number;
  /** How much of the window stays on the screen; all of it, unless this is said. */
  inSight?: Size;
}

/** Puts a window back where it belongs, for those that float. */
const keepers = new WeakMap<HTMLElement, () => void>();
const watched = new WeakSet<HTMLElement>();
/** Under somebody's hand. */
const held = new WeakSet<HTMLElement>();

/** Lets a window be moved by its handles, and sized by those of its elements that are marked for it. Called once for each window. */
export function bindDialogDrag(win: HTMLElement, how: Floating): void {
  const { handle, extraHandles = [], fullscreenButton, sheetUpTo = 0, inSight } = how;
  const bySheet = (): boolean => viewOf(win).width <= sheetUpTo;
  const still = (): boolean => isFullSize(win) || isSmallScreen(screen) || bySheet();
  keepers.set(win, () => {
    if (bySheet()) letSheetPlace(win);
    // Out of sight it has no place to go by.
    else if (!held.has(win) && !still() && win.checkVisibility()) moveWindow(win, { ...boxOf(win), ...inSight });
  });
  const take = (press: PointerEvent): void => {
    press.preventDefault();
    held.add(win);
    // Else it would stay in the window behind, which Escape then closes.
    if (holdsKeyboard(win)) return;
    win.tabIndex = -1;
    win.focus({ preventScroll: true });
  };
  const letGo = (): void => {
    held.delete(win);
    stayOnScreen(win);
  };

  for (const head of [handle, ...extraHandles]) {
    if (!head) continue;
    // A finger moves the window, and not what lies in it.
    head.classList.add('floating-window-handle');
    let from: Box;
    gesture(head, {
      start(press) {
        if (still() || (press.target as Element).closest(CONTROLS)) return false;
        take(press);
        from = { ...boxOf(win), ...inSight };
        moveWindow(win, from);
        head.classList.add('dragging');
      },
      move({ x, y }) {
        if (x || y) win.dataset.userPlaced = '1';
        moveWindow(win, { ...from, left: from.left + x, top: from.top + y });
      },
      end() {
        head.classList.remove('dragging');
        letGo();
      },
    });
  }
  for (const side of win.querySelectorAll<HTMLElement>('[data-dialog-resize]')) {
    side.addEventListener('pointerdown', (press) => {
      const frame = window.zuntWindowFrame;
      if (press.button !== 0 || still() || !frame) return;
      take(press);
      const start = frame.begin(win, (side.dataset.dialogResize || 'se') as Edge, press);
      follow(press, side, {
        move({ x, y }) {
          if (x || y) win.dataset.userPlaced = '1';
          frame.step(win, start, x, y);
        },
        end: letGo,
      });
    });
  }
  if (fullscreenButton) bindOwnFullSize(win, fullscreenButton);
}

function boxOf(win: HTMLElement): Box {
  const { left, top, width, height } = win.getBoundingClientRect();
  return { left, top, width, height };
}

const isPlaced = ({ style }: HTMLElement): boolean => !['', 'auto'].includes(style.left);

/** Moves a window as far as the screen lets a box of this size go. The window's own size stays the sheet's. */
export function moveWindow(win: HTMLElement, box: Box): void {
  if (!isPlaced(win)) Object.assign(win.style, { inset: 'auto', margin: '0', transform: 'none' });
  const { left, top } = place(viewOf(win), box);
  Object.assign(win.style, { left: `${left}px`, top: `${top}px` });
}

function letSheetPlace({ style }: HTMLElement): void {
  for (const name of ['inset', 'margin', 'transform', 'width', 'height']) style.removeProperty(name);
}

/** Keeps a window that was moved on the screen, until it closes. One that nobody moved is the sheet's business. */
export function stayOnScreen(win: HTMLElement): void {
  const keep = keepers.get(win);
  if (!keep || watched.has(win) || !isPlaced(win)) return;
  watched.add(win);
  const view = win.ownerDocument.defaultView!;
  const shown = new AbortController();
  const sizes = new view.ResizeObserver(keep);
  sizes.observe(win);
  view.addEventListener('resize', keep, { signal: shown.signal });
  win.addEventListener(
    'close',
    () => {
      shown.abort();
      sizes.disconnect();
      watched.delete(win);
    },
    { signal: shown.signal },
  );
}

/** Gives a window the sides and corners that it lacks. */
export function ensureWindowResizeHandles(win: HTMLElement): void {
  const handles = win.querySelectorAll<HTMLElement>(':scope > [data-dialog-resize]');
  const there = new Set([...handles].map(({ dataset }) => dataset.dialogResize || 'se'));
  for (const edge of EDGES) {
    if (there.has(edge)) continue;
    const look = `dialog-resize-handle dialog-resize-${edge}`;
    win.append(h('span', { class: look, 'data-dialog-resize': edge, 'aria-hidden': 'true' }));
  }
}

/** A dialog that is moved by its header. */
export function bindFloatingHeaderDrag(dialog: HTMLElement, how: Floating = {}): void {
  const handle = dialog.querySelector('header') ?? (dialog.firstElementChild as HTMLElement | null);
  if (!handle) return;
  ensureWindowResizeHandles(dialog);
  bindDialogDrag(dialog, { handle, ...how });
}

/** Up to this width a panel has its place in the page. */
const FLOATS_ABOVE = 1024;

/** A panel that floats on wide screens alone. */
export function bindFloatingPanelDrag(panel: HTMLElement, handle: HTMLElement): void {
  bindDialogDrag(panel, { handle, sheetUpTo: FLOATS_ABOVE });
}
