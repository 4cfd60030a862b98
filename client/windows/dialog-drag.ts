// Moves a window by its header, sizes it by its sides and corners, keeps it on the screen and fills the screen on demand.
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { isSmallScreen } from './rules/device.ts';
import { type Box, EDGES, type Edge, place, resized, type Size } from './rules/geometry.ts';
import { bringDialogToFront } from './window-stack.ts';

const LEAST = { width: 200, height: 120 };
const FULL = 'dialog-fullscreen';

/** On a phone a finger near the edge scrolls or swipes, so windows stand still. */
const onPhone = (): boolean => isSmallScreen(screen);
/** What the browser window shows of the page that holds a window, which may be an outer one. */
function viewOf({ ownerDocument }: HTMLElement): Size {
  const { innerWidth: width, innerHeight: height } = ownerDocument.defaultView!;
  return { width, height };
}

/** Gives a window the handles that it lacks. */
export function ensureWindowResizeHandles(win: HTMLElement): void {
  const there = new Set(
    [...win.children].map((child) => (child as HTMLElement).dataset.dialogResize).map((edge) => (edge === '' ? 'se' : edge)),
  );
  for (const edge of EDGES) {
    if (!there.has(edge))
      win.append(
        h('span', { class: `dialog-resize-handle dialog-resize-${edge}`, dataset: { dialogResize: edge }, 'aria-hidden': 'true' }),
      );
  }
}

/** From now on the window's place and size are its own, whatever the sheets say. */
function setBox(win: HTMLElement, { left, top, width, height }: Box): void {
  Object.assign(win.style, { inset: 'auto', margin: '0', left: `${left}px`, top: `${top}px`, transform: 'none' });
  Object.assign(win.style, {
    width: `${width}px`,
    height: `${height}px`,
    maxWidth: 'none',
    maxHeight: 'none',
    minWidth: '0',
    minHeight: '0',
  });
}

function moveTo(win: HTMLElement, box: Box): void {
  const { left, top } = place(viewOf(win), box);
  Object.assign(win.style, { left: `${left}px`, top: `${top}px` });
}

let fullscreenOwner: HTMLElement | undefined;

export function bindDialogDrag(
  dialog: HTMLDialogElement,
  {
    handle,
    extraHandles = [],
    fullscreenButton,
  }: { handle: HTMLElement | null; extraHandles?: readonly (HTMLElement | null)[]; fullscreenButton?: HTMLElement | null },
): void {
  const steady = (): boolean => dialog.classList.contains(FULL) || onPhone();
  let start: Box = { left: 0, top: 0, width: 0, height: 0 };
  let busy = false;
  const begin = (): void => {
    const { left, top, width, height } = dialog.getBoundingClientRect();
    start = { left, top, width, height };
    busy = true;
    bringDialogToFront(dialog);
  };

  for (const head of [handle, ...extraHandles]) {
    if (!head) continue;
    gesture(head, {
      start(event) {
        if (steady() || (event.target as Element).closest('button, input, select, textarea, a')) return false;
        event.preventDefault();
        begin();
        Object.assign(dialog.style, { inset: 'auto', margin: '0', left: `${start.left}px`, top: `${start.top}px` });
        head.classList.add('dragging');
      },
      move({ x, y }) {
        if (x || y) dialog.dataset.userPlaced = '1';
        moveTo(dialog, { ...start, left: start.left + x, top: start.top + y });
      },
      end() {
        busy = false;
        head.classList.remove('dragging');
      },
    });
  }
  for (const side of dialog.querySelectorAll<HTMLElement>('[data-dialog-resize]')) {
    gesture(side, {
      start(event) {
        if (steady()) return false;
        event.preventDefault();
        event.stopPropagation();
        begin();
      },
      move({ x, y }) {
        if (x || y) dialog.dataset.userPlaced = '1';
        setBox(dialog, resized(viewOf(dialog), start, (side.dataset.dialogResize || 'se') as Edge, x, y, LEAST));
      },
      end() {
        busy = false;
      },
    });
  }

  const keepOnScreen = (): void => {
    if (!dialog.open || steady() || busy || !dialog.style.left || dialog.style.left === 'auto') return;
    moveTo(dialog, dialog.getBoundingClientRect());
  };
  const listening = new AbortController();
  addEventListener('resize', keepOnScreen, { signal: listening.signal });
  new ResizeObserver(keepOnScreen).observe(dialog);
  if (fullscreenButton) bindFullSize(dialog, fullscreenButton, listening.signal);
  // A window that was made for one file goes with it, and so do its listeners on the page.
  dialog.addEventListener('close', () => queueMicrotask(() => void (dialog.isConnected || listening.abort())));
}

function bindFullSize(dialog: HTMLElement, button: HTMLElement, signal: AbortSignal): void {
  const show = (full: boolean): void => {
    dialog.classList.toggle(FULL, full);
    button.setAttribute('aria-pressed', String(full));
    button.title = full ? 'Exit full-screen' : 'Toggle full-screen';
    button.setAttribute('aria-label', button.title);
  };
  const leave = (): void => {
    show(false);
    if (document.fullscreenElement !== document.documentElement || fullscreenOwner !== dialog) return;
    fullscreenOwner = undefined;
    void document.exitFullscreen().catch(() => {});
  };
  button.addEventListener('click', () => {
    if (dialog.classList.contains(FULL)) {
      leave();
      return;
    }
    fullscreenOwner = dialog;
    void document.documentElement.requestFullscreen?.().catch(() => {});
    show(true);
  });
  dialog.addEventListener('close', leave, { signal });
  document.addEventListener(
    'fullscreenchange',
    () => {
      if (document.fullscreenElement || fullscreenOwner !== dialog) return;
      fullscreenOwner = undefined;
      show(false);
    },
    { signal },
  );
}
