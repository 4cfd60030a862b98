// The windows that float inside a page, in the order in which they lie over each other.
import { watchPage } from '#ui/watch-page.ts';
import { letBackClose } from '../back/back-steps.ts';
import { whenUsedIn } from '../frames.ts';
import { isFreeEscape } from '../keyboard/free-escape.ts';
import { fieldInUse, isLeftBehind } from '../keyboard/keyboard.ts';
import { giveBackKeyboard, keyboardIsGivenBack, writesOn } from '../keyboard/writing-on.ts';
import { bindFloatingHeaderDrag, stayOnScreen } from './floating-window.ts';
import { addWindowFullSize } from './full-size.ts';
import { deskDialogRoots, raiseLifted } from './lifted-dialog.ts';

const LOWEST = 96;
const stack: HTMLElement[] = [];

/** These float over the whole screen, also when their page stands in a panel. */
const LIFTED = [
  '#cardWindow',
  '#composeCloudAttachDialog',
  '#contactImportReviewDialog',
  '#letterAssetDialog',
  '#letterQrDialog',
  '#letterSecondSignatureDialog',
  '#signatureDialog',
  '.zunt-attachment-viewer',
].join();

/** In a tab of its own Back leaves a feature's window with that tab. A conference asks first. */
const LEFT_WITH_TAB = '.embed-desktop-window:not(.embed-conference) > .feature-window';

/** Up to this width the sheet lays the letter's small dialogs over the whole screen. */
const LETTER_DIALOG_BY_SHEET = 720;

const isDialog = (win: HTMLElement): win is HTMLDialogElement => win.localName === 'dialog';
/** The mail reader is a part of the page until it is made full size. */
const isPane = (win: HTMLElement): boolean => win.matches('.reader-panel:not(.is-max)');
const isFloatingDialog = (win: HTMLElement): win is HTMLDialogElement => isDialog(win) && win.open && !win.matches(':modal');

/** The desk's panels, when one of them was used after all windows of this stack. */
const panelsInFront = (): Element | null => document.querySelector('.room-windows.is-used-last');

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
  panelsInFront()?.classList.remove('is-used-last');
  // No container may clip it. A frame inside would load again, so windows stand in the body from the start.
  if (isDialog(win) && win.parentElement !== document.body && !deskDialogRoots.has(win)) document.body.append(win);
  stack.push(win);
  for (const [place, each] of stack.entries()) each.style.zIndex = String(LOWEST + place);
  raiseLifted(win);
}

/** Shows a dialog without holding up the page, in front of the others. One that nobody asked for leaves the keyboard with whoever writes. */
export function openFloatingWindow(dialog: HTMLDialogElement | null, { byItself = false } = {}): void {
  if (!dialog) return;
  giveFrame(dialog);
  if (dialog.matches(LIFTED)) lift(dialog);
  const opens = !dialog.open;
  const isTab = window === window.top && dialog.matches(LEFT_WITH_TAB) && !topFloatingDialog();
  const writing = byItself ? fieldInUse() : writesOn();
  const leftBehind = isLeftBehind();
  if (opens) {
    // Shown in this way it takes no keyboard, which would also break off a word that an input method is composing.
    if (leftBehind || writing) dialog.open = true;
    else dialog.show();
    if (!isTab) letBackClose(dialog, () => pressClose(dialog));
  }
  stayOnScreen(dialog);
  bringDialogToFront(dialog);
  if (writing) {
    giveBackKeyboard(writing);
    return;
  }
  if (!opens || leftBehind || dialog.querySelector('[autofocus]')) return;
  // Else the keyboard would begin at a button of its head, often the ×.
  dialog.tabIndex = -1;
  dialog.focus({ preventScroll: true });
}

function lift(dialog: HTMLDialogElement): void {
  if (deskDialogRoots.has(dialog)) return;
  window.zuntWindowFrame?.mountDialog(dialog, deskDialogRoots);
  // A press in the outer page is not heard in this one.
  const root = deskDialogRoots.get(dialog);
  for (const use of USES) root?.addEventListener(use, () => raise(dialog), true);
}

const framed = new WeakSet<HTMLDialogElement>();

/** What every floating window has: a header to move it by, sides to size it by, and a button that fills the screen. */
function giveFrame(dialog: HTMLDialogElement): void {
  if (framed.has(dialog) || !dialog.matches('.floating-window, .letter-resource-dialog')) return;
  framed.add(dialog);
  addWindowFullSize(dialog);
  bindFloatingHeaderDrag(dialog, { sheetUpTo: dialog.matches('.letter-resource-dialog') ? LETTER_DIALOG_BY_SHEET : 0 });
}

/** The dialog in front, if any floats. */
export function topFloatingDialog(): HTMLDialogElement | undefined {
  return stack.findLast(isFloatingDialog) as HTMLDialogElement | undefined;
}

/** The floating window that holds an element, itself included. */
function floatingWindowFor(target: EventTarget | null): HTMLElement | undefined {
  const win = target instanceof Element ? target.closest<HTMLElement>('dialog, .reader-panel, .connect-tools') : null;
  // A sign-in lies over everything, whatever is used, and so does the camera: nobody is filmed unseen.
  return win && !win.matches('.sign-in-window, .zunt-cam') && (isDialog(win) ? isFloatingDialog(win) : !isPane(win)) ? win : undefined;
}

const USES = ['pointerdown', 'focusin'];

function raise(win: HTMLElement | undefined): void {
  if (win && !keyboardIsGivenBack() && (win !== stack.at(-1) || panelsInFront() || deskDialogRoots.has(win))) bringDialogToFront(win);
}

/** Raises whatever is pressed or gets the focus, and lets Escape close the window in front. Called once. */
export function bindFloatingWindowStack(): void {
  for (const use of USES) document.addEventListener(use, ({ target }) => raise(floatingWindowFor(target)), true);
  // What is pressed in a page that a window holds is felt by that page alone.
  watchPage('iframe', (frame) => whenUsedIn(frame as HTMLIFrameElement, () => raise(floatingWindowFor(frame))));
  document.addEventListener('keydown', (event) => {
    // A panel in front closes by its own page, and never what lies behind it.
    if (!isFreeEscape(event) || panelsInFront()) return;
    const front = stack.findLast((win) => win.isConnected && win.getClientRects().length > 0);
    if (!front || !isFloatingDialog(front) || deskDialogRoots.has(front)) return;
    closeAsAsked(front);
  });
}

/** What a press on its × does, such as keeping a draft, happens when a phone's Back closes it, too. */
function pressClose(dialog: HTMLDialogElement): void {
  const buttons = [...dialog.querySelectorAll<HTMLElement>('button[aria-label^="Close"]')];
  // In a panel, the × of the window that fills it is out of sight: the panel has one of its own.
  const close = buttons.find((button) => button.checkVisibility()) ?? buttons.find(({ dataset }) => dataset.ownClose !== undefined);
  if (close) close.click();
  else closeAsAsked(dialog);
}

/** A dialog of a kind of its own, such as the composer, knows what is to be kept first, and closes itself. */
function closeAsAsked(dialog: HTMLDialogElement): void {
  const closes = dialog.dispatchEvent(new Event('cancel', { cancelable: true }));
  if (closes && dialog.matches('.floating-window')) dialog.close();
}
