// How the letter's two windows float: moved by their headers, full size by their own buttons, above a tablet's keyboard.
import './letter-windows.css';
import { $$ } from '#page/dom.ts';
import { bindDialogDrag, ensureWindowResizeHandles } from '#windows/floating/floating-window.ts';
import { $ } from './dom.ts';

/** What hides less than this of the page is no keyboard. */
const KEYBOARD = 120;
const LEAST_HEIGHT = 320;

export function bindLetterGalleryDrag(): void {
  const win = $('#letterGalleryDialog');
  ensureWindowResizeHandles(win);
  bindDialogDrag(win, { handle: win.querySelector('[data-letter-gallery-drag-handle]'), fullscreenButton: $('#letterGalleryFullscreen') });
}

export function bindLetterDialogDrag(): void {
  const win = $('#letterCreatorDialog');
  const [handle = null, ...extraHandles] = $$('[data-letter-drag-handle]', win);
  ensureWindowResizeHandles(win);
  bindDialogDrag(win, { handle, extraHandles, fullscreenButton: $('#letterCreatorFullscreen') });
  fitAboveKeyboard(win);
}

/** The letter uses what the keyboard leaves, until somebody gives its window a place. */
function fitAboveKeyboard(win: HTMLDialogElement): void {
  const visible = window.visualViewport;
  if (!visible) return;
  const fit = (): void => {
    const placed = win.dataset.userPlaced || window.zuntWindowFrame?.sized(win);
    const covered = win.open && !placed && visible.offsetTop + visible.height < innerHeight - KEYBOARD;
    win.classList.toggle('visual-keyboard', !!covered);
    const sizes = { height: Math.max(LEAST_HEIGHT, Math.round(visible.height)), top: Math.max(0, Math.round(visible.offsetTop)) };
    for (const [name, pixels] of Object.entries(sizes)) {
      if (covered) win.style.setProperty(`--letter-visual-${name}`, `${pixels}px`);
      else win.style.removeProperty(`--letter-visual-${name}`);
    }
  };
  visible.addEventListener('resize', fit);
  visible.addEventListener('scroll', fit);
  addEventListener('resize', fit);
  win.addEventListener('close', fit);
}
