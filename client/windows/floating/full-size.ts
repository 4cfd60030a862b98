// A window as large as the screen. Its own place and size wait in the element until it comes back to them.
import { h } from '#ui/h.ts';
import { windowIcon } from '../window-icon.ts';

const FULL = 'dialog-fullscreen';

export const isFullSize = (win: HTMLElement): boolean => win.classList.contains(FULL);

function show(win: HTMLElement, button: HTMLElement, full: boolean, label: string): void {
  win.classList.toggle(FULL, full);
  button.ariaPressed = String(full);
  button.ariaLabel = label;
  button.title = label;
}

/** The window that asked the browser for the whole screen. */
let owner: HTMLElement | undefined;

/** A button that also hides the browser's bars. The window keeps its full size until somebody takes it back. */
export function bindOwnFullSize(win: HTMLElement, button: HTMLElement): void {
  const set = (full: boolean): void => show(win, button, full, full ? 'Exit full-screen' : 'Toggle full-screen');
  const leaveBrowserFull = (): void => {
    if (owner !== win) return;
    owner = undefined;
    const { ownerDocument: page } = win;
    if (page.fullscreenElement === page.documentElement) void page.exitFullscreen().catch(() => {});
  };
  button.addEventListener('click', () => {
    const full = !isFullSize(win);
    if (full) followBrowser(win, () => set(false));
    else leaveBrowserFull();
    set(full);
  });
  // Nothing shows any more that could bring the browser's bars back.
  win.addEventListener('close', leaveBrowserFull);
}

function followBrowser(win: HTMLElement, ended: () => void): void {
  owner = win;
  // The page in which it stands now: a dialog can have been lifted out of a panel.
  const { ownerDocument: page } = win;
  const left = (): void => {
    if (page.fullscreenElement) return;
    page.removeEventListener('fullscreenchange', left);
    if (owner !== win) return;
    owner = undefined;
    ended();
  };
  page.addEventListener('fullscreenchange', left);
  // Refused, the window fills the page alone.
  void page.documentElement.requestFullscreen?.().catch(() => page.removeEventListener('fullscreenchange', left));
}

/** Gives a dialog a button beside its ×. It opens at its own size again. */
export function addWindowFullSize(dialog: HTMLDialogElement): void {
  const close = [...dialog.querySelectorAll<HTMLElement>('header .icon-button')].at(-1);
  if (!close || dialog.querySelector('[data-window-full]')) return;
  const button = h('button', { type: 'button', class: 'icon-button window-full-button', 'data-window-full': '' });
  button.append(windowIcon('expand', 'restore'));
  const set = (full: boolean): void => show(dialog, button, full, full ? 'Back to window' : 'Full size');
  set(false);
  button.addEventListener('click', () => set(!isFullSize(dialog)));
  dialog.addEventListener('close', () => set(false));
  const actions = h('span', { class: 'window-header-actions' });
  close.before(actions);
  actions.append(button, close);
}
