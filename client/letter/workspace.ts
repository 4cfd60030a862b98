// Opens the letter's window on the letter of the mailbox at hand.
import { openOwnWindow } from '#page/own-windows/open.ts';
import { bringDialogToFront, openFloatingWindow } from '#windows/window-stack.ts';
import { $ } from './dom.ts';
import { isBlankLetter, restoreLetterDraftIfPresent } from './kept/drafts.ts';
import { isChangedElsewhere, isReceived } from './kept/kept-letters.ts';
import { claimLetter } from './kept/one-window.ts';
import { beginLetterPages, bindLetterProfile, requireLetterMailbox } from './mailbox.ts';
import { updateLetterFooterMeta } from './pages/footer.ts';
import { letterColumn } from './pages/pages.ts';
import { fitLetterZoom } from './pages/zoom.ts';
import { insertLetterDateReference } from './writing/date-rows.ts';
import { resetLetterHistory } from './writing/history.ts';

/** The usual way in: a window of the letter's own where there can be one, else this page's. */
export function openLetterGallery(): void {
  if (!requireLetterMailbox('browse letter templates') || openOwnWindow('letter')) return;
  const dialog = $('#letterCreatorDialog');
  if (dialog.open) {
    bindLetterProfile();
    bringDialogToFront(dialog);
  } else openLetterCreator();
}

export function openLetterCreator(): void {
  const dialog = $('#letterCreatorDialog');
  const wasOpen = dialog.open;
  bindLetterProfile();
  // While it was closed here, somebody went on with it in another window.
  if (!wasOpen && !isReceived() && isChangedElsewhere()) beginLetterPages();
  openFloatingWindow(dialog);
  fitLetterZoom();
  if (!restoreLetterDraftIfPresent() && !isReceived() && isBlankLetter()) {
    insertLetterDateReference();
    // Safari scrolls to a caret in a window that was just opened, whatever it is told.
    requestAnimationFrame(() => letterColumn().scrollTo(0, 0));
  }
  claimLetter();
  updateLetterFooterMeta();
  resetLetterHistory();
}
