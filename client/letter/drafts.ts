// The letter's draft on this device: saved, found again and put aside.
import { formatDate } from '#page/format.ts';
import { state as page } from '#page/state.ts';
import { toast } from '#page/toast.ts';
import { insertLetterDateReference } from './date-rows.ts';
import { $ } from './dom.ts';
import { forgetUnsavedLetter, isReceived, letterDraft, letterIsKept, storedLetter, storeLetterDraft } from './draft-store.ts';
import { updateLetterFooterMeta } from './footer.ts';
import { resetLetterHistory } from './history.ts';
import { emptyLetter, requireLetterMailbox } from './mailbox.ts';
import { ensureLetterPageBody, letterPageBodies, pageOf, syncLetterPageBackgrounds } from './pages.ts';
import { repaginateLetterDocument } from './pagination.ts';
import { UNNAMED } from './rules/document-name.ts';
import { state } from './state.ts';
import { recordLetterEvent, setLetterActionStatus } from './status.ts';

/** Nothing when nobody is signed in, false when the device did not take it. */
export function saveLetterDraft(): boolean | undefined {
  const mailbox = requireLetterMailbox('save a letter draft');
  if (!mailbox) return undefined;
  const draft = letterDraft();
  try {
    storeLetterDraft(mailbox.id, draft);
  } catch (failure) {
    setLetterActionStatus(`The draft could not be saved: ${(failure as Error).message}`, true);
    return false;
  }
  recordLetterEvent('Draft saved locally', draft.savedAt);
  setLetterActionStatus('Draft saved on this device.');
  toast('Letter draft saved');
  return true;
}

export const isBlankLetter = (): boolean => letterPageBodies().every((body) => !body.textContent!.trim());

/** Fills blank pages with what the mailbox's letter last was. */
export function restoreLetterDraftIfPresent(): boolean {
  if (!page.profile || isReceived() || !isBlankLetter()) return false;
  const draft = storedLetter(page.profile);
  if (!draft) return false;
  for (const [index, html] of draft.pages.entries()) ensureLetterPageBody(index).innerHTML = html;
  for (const [index, html] of draft.placed.entries()) if (html) pageOf(ensureLetterPageBody(index)).insertAdjacentHTML('beforeend', html);
  void syncLetterPageBackgrounds().catch(() => {});
  if (draft.documentName) $('#letterDocumentName').value = draft.documentName;
  if (draft.filingKey) state.letterFilingKey = draft.filingKey;
  if (draft.recipientId) state.letterSelectedRecipientId = draft.recipientId;
  state.letterRecipientAddressNodes = [...$('#letterDocument').querySelectorAll<HTMLElement>('[data-letter-recipient-block]')];
  repaginateLetterDocument();
  letterIsKept();
  setLetterActionStatus(`Restored the draft saved ${formatDate(draft.savedAt, true)}.`);
  return true;
}

/** The letterhead and the saved draft stay. */
export function discardLetterDraft(): void {
  if (!confirm('Discard this letter and start a new blank one? This cannot be undone.')) return;
  emptyLetter();
  // Of a received document only what was written on it goes; the letter that it interrupted is still wanted.
  if (!isReceived()) {
    forgetUnsavedLetter(page.profile);
    insertLetterDateReference();
    $('#letterDocumentName').value = UNNAMED;
  }
  recordLetterEvent('Letter discarded and reset to blank');
  updateLetterFooterMeta();
  resetLetterHistory();
  setLetterActionStatus('Letter cleared. Start typing your new letter.');
}
