// The windows that float inside a page, in the order in which they lie over each other.

const LOWEST = 96;
const stack: HTMLElement[] = [];

/** The mail reader is a part of the page until it is made full size. */
const isPane = (win: HTMLElement): boolean => win.matches('.reader-panel:not(.is-max)');
const isFloatingDialog = (win: HTMLElement): win is HTMLDialogElement =>
  win instanceof HTMLDialogElement && win.open && !win.matches(':modal');

/** Raises a floating window above the others. */
export function bringDialogToFront(win: HTMLElement | null): void {
  if (!win) return;
  for (let place = stack.length - 1; place >= 0; place -= 1) {
    if (stack[place] === win || !stack[place]!.isConnected) stack.splice(place, 1);
  }
  if (isPane(win)) {
    win.style.zIndex = '';
    return;
  }
  // No container may clip it. A frame inside would load again, so windows stand in the body from the start.
  if (win instanceof HTMLDialogElement && win.parentElement !== document.body) document.body.append(win);
  stack.push(win);
  for (const [place, { style }] of stack.entries()) style.zIndex = String(LOWEST + place);
}

/** Shows a dialog without holding up the page, in front of the others. */
export function openFloatingWindow(dialog: HTMLDialogElement | null): void {
  if (!dialog) return;
  if (!dialog.open) dialog.show();
  bringDialogToFront(dialog);
}

/** The dialog in front, if any floats. */
export function topFloatingDialog(): HTMLDialogElement | undefined {
  return stack.findLast(isFloatingDialog) as HTMLDialogElement | undefined;
}

/** The floating window that holds an element, itself included. */
function floatingWindowFor(target: EventTarget | null): HTMLElement | undefined {
  const win = target instanceof Element ? target.closest<HTMLElement>('dialog, .reader-panel, .connect-tools') : null;
  return win && (win instanceof HTMLDialogElement ? isFloatingDialog(win) : !isPane(win)) ? win : undefined;
}

/** Raises whatever is pressed or gets the focus, and lets Escape close the window in front. Called once. */
export function bindFloatingWindowStack(): void {
  const raise = ({ target }: Event): void => {
    const win = floatingWindowFor(target);
    if (win && win !== stack.at(-1)) bringDialogToFront(win);
  };
  for (const use of ['pointerdown', 'focusin']) document.addEventListener(use, raise, true);
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
    const front = stack.findLast((win) => win.isConnected && win.getClientRects().length > 0);
    // The composer keeps its draft first and closes itself.
    if (!front?.matches('.floating-window, .compose-dialog')) return;
    const closes = front.dispatchEvent(new Event('cancel', { cancelable: true }));
    if (closes && front.matches('.floating-window')) (front as HTMLDialogElement).close();
  });
}
