// The window of the address book: how it moves, folds and closes, and what of it shows on a narrow screen.

import { closeContactPanels } from '#page/contact-panels.ts';
import { windowsAreTabs } from '#page/own-windows/device.ts';
import { closeOwnWindow, markOwnClose } from '#page/own-windows/leave.ts';
import { APP_EMBED, APP_OWN_FRAME } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { bindDialogDrag, ensureWindowResizeHandles } from '#windows/floating/floating-window.ts';
import { isFullSize } from '#windows/floating/full-size.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { loadContacts } from './address-book.ts';
import { $ } from './dom.ts';
import { loadContactDomains } from './domains.ts';
import { loadContactFaces } from './faces.ts';

const FOLDED = 'contact-incubator-minimized';

/** Here the open contact takes the place of the list. */
const onPhone = matchMedia('(max-width: 720px)');

let forgetStep: (() => void) | undefined;

/** Somebody went back to the list of a phone. They are in it until they take up a contact, also where both show meanwhile. */
let isBackInList = false;

function showContactList(shown: boolean): void {
  // Who has no mailbox has no contacts.
  if (services.contacts?.registrationMode || $('#contactRailContacts').hidden) return;
  if (onPhone.matches && !shown) forgetStep ??= letBackUndo(() => showContactList(true));
  else {
    forgetStep?.();
    forgetStep = undefined;
  }
  isBackInList = onPhone.matches && shown;
  // There is no room for both, and only what is seen is marked in the rail.
  if (onPhone.matches && shown) closeContactPanels();
  $('#contactIncubatorContacts').hidden = !shown;
  $('#contactRailContacts').ariaPressed = String(shown);
}

export const toggleContactList = (): void => showContactList(!!$('#contactIncubatorContacts').hidden);

/** On a phone an open contact takes the list's place, and gives it back. A closed window begins with the list. */
export function showContactColumn({ editing }: { editing: boolean }): void {
  if (onPhone.matches && $('#contactIncubatorDialog').open) showContactList(!editing);
  else isBackInList = false;
}

/** Shows the window in this page. */
export function showContactWindow(): void {
  const dialog = $('#contactIncubatorDialog');
  if (!dialog.open) {
    if (onPhone.matches) showContactList(true);
    loadWindow();
  }
  unfoldContactWindow();
  openFloatingWindow(dialog);
  // On a touch screen the keyboard would cover the list.
  if (mayTakeKeyboard()) (matchMedia('(pointer: fine)').matches ? $('#contactSearch') : dialog).focus({ preventScroll: true });
}

/** Loads what the window shows of the active mailbox. Only the contacts are worth a word when they cannot be had. */
export function loadWindow(): void {
  services.mail?.renderBusinessIdentity();
  const others = [services.mail?.loadBusinessCards, services.mail?.loadExternalMailAccounts, loadContactFaces, loadContactDomains];
  for (const load of others) void load?.().catch(() => {});
  void loadContacts();
}

/** Closes the window where it is one of its own, folds it where another page holds it, and else closes the dialog. */
export function closeContactWindow(): void {
  if (APP_EMBED !== 'contacts') $('#contactIncubatorDialog').close();
  else if (window === window.top || APP_OWN_FRAME) closeOwnWindow();
  else $('#contactIncubatorMinimize').click();
}

function fold(folded: boolean): void {
  const button = $('#contactIncubatorMinimize');
  $('#contactIncubatorDialog').classList.toggle(FOLDED, folded);
  button.ariaPressed = String(folded);
  button.title = folded ? 'Restore' : 'Minimize';
  button.ariaLabel = button.title;
  // A page that shows the address book in a frame of its own can make that smaller.
  if (window !== window.top) parent.postMessage({ source: 'zunt-contact-incubator', minimized: folded }, location.origin);
}

/** Whoever asks for it, or for a contact, wants to see more than its head. */
export function unfoldContactWindow(): void {
  if ($('#contactIncubatorDialog').classList.contains(FOLDED)) fold(false);
}

/** Called once. */
export function bindContactWindow(): void {
  const dialog = $('#contactIncubatorDialog');
  const full = $('#contactIncubatorFullscreen');
  dialog.classList.toggle('contact-incubator-popup', windowsAreTabs());
  markOwnClose($('#contactIncubatorClose'));
  ensureWindowResizeHandles(dialog);
  bindDialogDrag(dialog, { handle: dialog.querySelector<HTMLElement>('[data-contact-drag-handle]'), fullscreenButton: full });
  // In Safari a pressed button or tick box takes no focus.
  for (const event of ['focusin', 'pointerdown'])
    $('#contactEditorPanel').addEventListener(event, () => {
      isBackInList = false;
    });
  // Whoever narrows the window or turns the phone stays with what they have open, or with the list where they are back or search in it.
  onPhone.addEventListener('change', ({ matches }) => {
    const isOpen = dialog.open && dialog.querySelector(':is(.contact-form, .contact-panel):not([hidden])');
    const isSearching = $('#contactSearch').matches(':focus:not(:placeholder-shown)');
    if (matches ? isOpen : forgetStep) showContactList(!matches || isBackInList || isSearching);
  });
  dialog.addEventListener('close', () => forgetStep && showContactList(true));
  // In a window of its own a stray Escape would end the window.
  if (APP_EMBED !== 'contacts') dialog.addEventListener('cancel', ({ target }) => target === dialog && dialog.close());
  $('#contactIncubatorMinimize').addEventListener('click', () => {
    if (isFullSize(dialog)) full.click();
    fold(!dialog.classList.contains(FOLDED));
  });
  full.addEventListener('click', () => {
    if (isFullSize(dialog) && dialog.classList.contains(FOLDED)) fold(false);
  });
}
