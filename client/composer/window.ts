// The composer's window: where it stands, how it is moved and sized.
import { showBeside } from '#windows/keyboard/writing-on.ts';
import './composer.css';
import { tellEmbeddingPage } from '#page/own-windows/embedding-page.ts';
import { APP_EMBED, APP_OWN_FRAME } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { keepCaretInSight } from '#ui/caret-in-sight.ts';
import { gesture } from '#ui/gesture.ts';
import { letBackClose } from '#windows/back/back-steps.ts';
import { bindDialogDrag, ensureWindowResizeHandles } from '#windows/floating/floating-window.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import type { Box } from '#windows/rules/geometry.ts';
import { $ } from './dom.ts';
import { FILLS_UP_TO, LEAST, placed } from './rules/placing.ts';

const PLACED = 'compose-dialog-moved';
const MAXIMIZED = 'is-maximized';

const fillsScreen = (): boolean => innerWidth <= FILLS_UP_TO;
/** In a window of its own the composer is that window, and in that of the contacts, say, it covers them. */
const fillsWindow = !!APP_EMBED && (APP_OWN_FRAME || window === window.top);
const standsStill = (): boolean => fillsWindow || fillsScreen() || !!window.zuntWindowFrame?.phone();

function boundsOf(element: HTMLElement): Box {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { left, top, width, height };
}

/** Puts the window somewhere. One that was sized by hand keeps its size, and may go as far as it is taken. */
function placeComposeWindow(left: number, top: number, width: number, height: number): void {
  const dialog = $('#composeDialog');
  if (window.zuntWindowFrame?.sized(dialog)) {
    dialog.classList.add(PLACED);
    Object.assign(dialog.style, { left: `${left}px`, top: `${top}px` });
    return;
  }
  if (fillsScreen()) return;
  const box = placed({ width: innerWidth, height: innerHeight }, { left, top, width, height });
  dialog.classList.remove(MAXIMIZED);
  dialog.classList.add(PLACED);
  for (const [side, length] of Object.entries(box)) dialog.style.setProperty(side, `${length}px`);
  maximizeLabel('Maximize');
}

/** In a page of its own the composer needs less: its fields then stand as on a phone. */
const LEAST_ALONE = 380;

/** Another window stands beside the composer, or no longer does. */
export function makeRoom(left: number, width = 0): void {
  const dialog = $('#composeDialog');
  if (!fillsWindow) {
    const { top, height } = boundsOf(dialog);
    if (width >= LEAST.width) placeComposeWindow(left, Math.max(left, top), width, height);
  } else if (width && width < LEAST_ALONE) return;
  else if (window !== window.top) tellEmbeddingPage('beside', { left, width });
  else dialog.style.width = width ? `${left + width}px` : '';
}

function letSheetPlace(): void {
  const dialog = $('#composeDialog');
  dialog.classList.remove(PLACED, MAXIMIZED);
  dialog.removeAttribute('style');
  // The order of the windows stands in the same place.
  if (dialog.open) bringDialogToFront(dialog);
  maximizeLabel('Maximize');
}

function maximizeLabel(label: 'Maximize' | 'Restore'): void {
  const button = $('#composeMaximize');
  button.title = label;
  button.ariaLabel = label;
  button.querySelector('span')!.textContent = label;
}

let restored: Box | undefined;

function toggleMaximized(): void {
  const dialog = $('#composeDialog');
  if (dialog.classList.contains(MAXIMIZED)) {
    const { left, top, width, height } = restored!;
    letSheetPlace();
    dialog.classList.add(PLACED);
    Object.assign(dialog.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` });
    return;
  }
  restored = boundsOf(dialog);
  letSheetPlace();
  dialog.classList.add(MAXIMIZED);
  maximizeLabel('Restore');
}

const ARROWS: Record<string, [x: number, y: number]> = { ArrowLeft: [-40, 0], ArrowRight: [40, 0], ArrowUp: [0, -40], ArrowDown: [0, 40] };

function sizeByKey(event: KeyboardEvent): void {
  const way = ARROWS[event.key];
  const frame = window.zuntWindowFrame;
  if (!way || !frame) return;
  event.preventDefault();
  const dialog = $('#composeDialog');
  frame.step(dialog, frame.begin(dialog, 'se', { clientX: 0, clientY: 0 }), ...way);
}

/** Lets the window be moved and sized. Called once. */
export function bindComposeWindow(): void {
  for (const box of document.querySelectorAll<HTMLElement>('.compose-shell, .compose-document')) keepCaretInSight(box);
  const dialog = $('#composeDialog');
  services.mail?.bindComposerActionGlass(dialog);
  ensureWindowResizeHandles(dialog);
  bindDialogDrag(dialog, { sheetUpTo: FILLS_UP_TO });
  let from: Box;
  gesture(dialog.querySelector('header')!, {
    start(press) {
      if (standsStill() || (press.target as Element).closest('button, a, input, select, textarea')) return false;
      press.preventDefault();
      from = boundsOf(dialog);
    },
    move: ({ x, y }) => placeComposeWindow(from.left + x, from.top + y, from.width, from.height),
  });
  $('#composeResize').addEventListener('keydown', sizeByKey);
  $('#composeMaximize').addEventListener('click', toggleMaximized);
  addEventListener('resize', () => {
    if (fillsScreen()) letSheetPlace();
    else if (dialog.classList.contains(PLACED)) {
      const { left, top, width, height } = boundsOf(dialog);
      placeComposeWindow(left, top, width, height);
    }
  });
}

export function showComposeWindow(): void {
  const dialog = $('#composeDialog');
  if (!dialog.open) {
    showBeside(dialog);
    // In a window of its own the whole window goes.
    if (APP_EMBED !== 'compose') letBackClose(dialog, () => $('#composeClose').click());
  }
  bringDialogToFront(dialog);
}
