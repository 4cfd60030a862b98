// On phones and tablets people leave a window or an open message by the device's Back. Whatever opens says here how it is undone;
// `back-entries.ts` keeps these steps, and sees that Back undoes the last one instead of leaving the page.
import { pagesAround } from '../frames.ts';
import { isSmallScreen } from '../rules/device.ts';

/** Whether the device's Back undoes steps: on phones and tablets. */
const hasBack = (): boolean => isSmallScreen(screen) || matchMedia('(pointer: coarse)').matches;

interface Opened {
  /** The frame whose window was opened; without one it stands in this page. */
  frame?: HTMLIFrameElement;
  /** Whether nobody would see it undone now. */
  isBehind?(): boolean;
}

/** Lets the device's Back undo what was just opened. Returns what is called when it has been closed in another way. */
export function letBackUndo(undo: () => unknown, { frame, isBehind }: Opened = {}): () => void {
  const pages = pagesAround();
  const owner = pages.findLast((page) => page.zuntBackSteps);
  if (!hasBack() || !owner) return () => {};
  const forget = owner.zuntBackSteps!(undo, frame ?? pages[pages.indexOf(owner) - 1]?.frameElement, isBehind);
  // A window that closes takes along what stood open in it. One that shows another page now would be called back from there.
  if (owner !== window) addEventListener('pagehide', () => forget(window.frameElement as HTMLIFrameElement), { once: true });
  return () => forget();
}

/** The same for a dialog: where its person is asked and chooses to stay, the next Back asks again. */
export function letBackClose(dialog: HTMLDialogElement, close: () => unknown): void {
  let forget = (): void => {};
  const undo = (): void => {
    close();
    if (dialog.open) wait();
  };
  const wait = (): void => {
    forget = letBackUndo(undo, { isBehind: () => isCovered(dialog) });
  };
  wait();
  dialog.addEventListener('close', () => forget(), { once: true });
}

/** Whoever went on in a window that fills the screen has the smaller one behind it. */
function isCovered(dialog: HTMLDialogElement): boolean {
  if (dialog.matches(':modal')) return false;
  const { left, top, right, bottom } = dialog.getBoundingClientRect();
  return [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].some((other) => {
    const box = other.getBoundingClientRect();
    const isAbove = Number(other.style.zIndex) > Number(dialog.style.zIndex);
    return isAbove && box.left <= left && box.top <= top && box.right >= right && box.bottom >= bottom;
  });
}

/** The same for what opens and closes again and again: the function returned is told each time. */
export function stepWhileOpen(undo: () => unknown, how?: Opened): (isOpen: boolean) => void {
  let forget: (() => void) | undefined;
  return (isOpen) => {
    if (isOpen) {
      forget ??= letBackUndo(undo, how);
      return;
    }
    forget?.();
    forget = undefined;
  };
}

export function letBackHide(popover: HTMLElement): void {
  const step = stepWhileOpen(() => popover.matches(':popover-open') && popover.hidePopover());
  popover.addEventListener('beforetoggle', ({ newState }) => newState === 'closed' && step(false));
  popover.addEventListener('toggle', ({ newState }) => newState === 'open' && step(true));
}

/** What opens over a page for a moment, such as a menu, goes before that in which it was opened. Dialogs and choices see to themselves. */
export function letBackHidePopovers(): void {
  document.addEventListener(
    'toggle',
    ({ target, newState }) => {
      const popover = target as HTMLElement;
      if (newState !== 'open' || !popover.popover || popover.matches('[role="dialog"], [role="listbox"]')) return;
      const forget = letBackUndo(() => popover.matches(':popover-open') && popover.hidePopover());
      popover.addEventListener('beforetoggle', forget, { once: true });
    },
    { capture: true },
  );
}
