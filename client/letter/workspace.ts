// Opens the letter's window on the letter of the mailbox at hand.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { services } from '#page/services.ts';
import { bringDialogToFront, openFloatingWindow } from '#windows/floating/window-stack.ts';
import { greetLetterIxo } from './assistant/conversation.ts';
import { forgetLetterAiSnapshot } from './assistant/drafting.ts';
import { showInstruction } from './assistant/instruction.ts';
import { $ } from './dom.ts';
import { beginLetter, isBlankLetter, restoreLetterDraftIfPresent } from './kept/drafts.ts';
import { holdsOwnWork, isChangedElsewhere, isReceived } from './kept/kept-letters.ts';
import { claimLetter } from './kept/one-window.ts';
import { beginLetterPages, bindLetterProfile, requireLetterMailbox } from './mailbox.ts';
import { updateLetterFooterMeta } from './pages/footer.ts';
import { letterColumn } from './pages/pages.ts';
import { openLetterZoom } from './pages/zoom.ts';
import { showLetterRecipient } from './recipient/recipient.ts';
import { loadLetterRecent } from './sending/issued-letters.ts';
import { recordLetterEvent, setLetterActionStatus } from './status.ts';
import { onLetterheadChosen, showLetterGallery } from './templates/gallery.ts';
import { loadManagedLetterTemplates } from './templates/letterhead.ts';
import { activeLetterTemplate } from './templates/template-list.ts';
import { insertLetterDateReference } from './writing/date-rows.ts';
import { beginHistoryWith, letterSnapshot, resetLetterHistory } from './writing/history.ts';
import { goOnInText } from './writing/selection.ts';

/** This tab shows a letter: when it is loaded again, it goes on with that. */
const OPEN = 'zunt-letter-shown';
export function letterClosed(): void {
  rememberForTab(OPEN, undefined);
}

/** The usual way in: a window of the letter's own where there can be one, else this page's. */
export async function openLetterGallery(): Promise<void> {
  if (!requireLetterMailbox('browse letter templates') || openOwnWindow('letter')) return;
  const dialog = $('#letterCreatorDialog');
  bindLetterProfile();
  if (dialog.open) bringDialogToFront(dialog);
  else if (recallForTab(OPEN)) openLetterCreator();
  else await showLetterGallery();
}

/** Another letterhead is a new letter. The one that was written is kept, and undoing brings its words along. */
function chooseLetterGalleryTemplate(id: string): void {
  $('#letterGalleryDialog').close();
  openLetterCreator({ bound: true });
  const written = holdsOwnWork() ? letterSnapshot() : undefined;
  beginLetter(id);
  claimLetter();
  recordLetterEvent(`Template selected: ${activeLetterTemplate().name}`);
  if (!written) return;
  beginHistoryWith(written);
  setLetterActionStatus('New letter started. Undo brings back your saved draft.');
}
onLetterheadChosen(chooseLetterGalleryTemplate);

export function changeLetterTemplate(): void {
  if (!requireLetterMailbox('browse letter templates')) return;
  void showLetterGallery();
  const [gallery, letter] = [$('#letterGalleryDialog'), $('#letterCreatorDialog')];
  letter.close();
  // Whoever takes none of them is back in their letter.
  gallery.addEventListener('close', () => letter.open || openLetterCreator(), { once: true });
}

export function openLetterCreator({ bound = false } = {}): void {
  const dialog = $('#letterCreatorDialog');
  const wasOpen = dialog.open;
  if (!bound) bindLetterProfile();
  // While it was closed here, somebody went on with it in another window.
  if (!wasOpen && !isReceived() && isChangedElsewhere()) beginLetterPages();
  openFloatingWindow(dialog);
  rememberForTab(OPEN, '1');
  openLetterZoom();
  if (!restoreLetterDraftIfPresent() && !isReceived() && isBlankLetter()) {
    insertLetterDateReference();
    // Safari scrolls to a caret in a window that was just opened, whatever it is told.
    requestAnimationFrame(() => letterColumn().scrollTo(0, 0));
  }
  if (!wasOpen) goOnInText();
  claimLetter();
  updateLetterFooterMeta();
  resetLetterHistory();
  forgetLetterAiSnapshot();
  showInstruction();
  greetLetterIxo();
  void loadManagedLetterTemplates().catch((failure: Error) => {
    $('#letterTemplateStatus').textContent = failure.message;
  });
  void loadLetterRecent();
  void services.contacts?.loadContacts().then(showLetterRecipient);
}
