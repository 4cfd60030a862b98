// Which letter the pages show: one that this device keeps, or a new one.
import { formatDate } from '#page/drawing/format.ts';
import { toast } from '#page/drawing/toast.ts';
import { beginLetterConversation, forgetLetterConversation } from '../assistant/conversation.ts';
import { forgetLetterAiSnapshot } from '../assistant/drafting.ts';
import { $ } from '../dom.ts';
import { beginLetterPages, emptyLetter, requireLetterMailbox } from '../mailbox.ts';
import { letterOwner, letterProfile } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { setLetterLineSpacing } from '../pages/line-spacing.ts';
import { ensureLetterPageBody, letterPageBodies, pageOf, syncLetterPageBackgrounds } from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { bindLetterAssets } from '../pictures/placed-assets.ts';
import { collectLetterSignatures } from '../pictures/signatures.ts';
import { showLetterRecipient } from '../recipient/recipient.ts';
import { UNNAMED } from '../rules/document-name.ts';
import type { KeptLetter, LetterDraft } from '../rules/records.ts';
import { state } from '../state.ts';
import { recordLetterEvent, setLetterActionStatus } from '../status.ts';
import { showLetterhead } from '../templates/letterhead.ts';
import { insertLetterDateReference } from '../writing/date-rows.ts';
import { resetLetterHistory } from '../writing/history.ts';
import { putPlaced } from '../writing/history-steps.ts';
import { savedPoint } from '../writing/saved-selection.ts';
import { rememberSaved, withinBlocks } from '../writing/selection.ts';
import {
  forgetUnsavedLetter,
  isReceived,
  letterDraft,
  letterIsKept,
  letterToGoOnWith,
  storeLetterDraft,
  takePlace,
} from './kept-letters.ts';

/** Nothing when nobody is signed in, false when the device did not take it. */
export function saveLetterDraft({ quietly = false } = {}): boolean | undefined {
  if (!requireLetterMailbox('save a letter draft')) return undefined;
  const draft = letterDraft();
  try {
    storeLetterDraft(draft);
  } catch (failure) {
    setLetterActionStatus(`The draft could not be saved: ${(failure as Error).message}`, true);
    return false;
  }
  recordLetterEvent('Draft saved locally', draft.savedAt);
  if (quietly) return true;
  setLetterActionStatus('Draft saved on this device.');
  toast('Letter draft saved');
  return true;
}

export const isBlankLetter = (): boolean => letterPageBodies().every((body) => !body.textContent!.trim());

/** Fills blank pages with the letter that was written last, unless another window shows it. */
export function restoreLetterDraftIfPresent(shownElsewhere: ReadonlySet<string> = new Set()): boolean {
  if (!letterProfile() || isReceived() || !isBlankLetter()) return false;
  const letter = letterToGoOnWith(letterProfile(), shownElsewhere);
  if (letter) showKeptLetter(letter);
  return !!letter;
}

/** Puts a letter of this device on the pages, which are blank. */
export function showKeptLetter({ place, draft }: KeptLetter): void {
  takePlace(letterProfile(), place);
  forgetLetterConversation();
  forgetLetterAiSnapshot();
  layWriting(draft);
  void syncLetterPageBackgrounds().catch(() => {});
  if (draft.documentName) $('#letterDocumentName').value = draft.documentName;
  // It comes back on the paper that it was written on.
  state.activeLetterTemplateId = draft.templateId;
  void showLetterhead();
  repaginateLetterDocument();
  // Whoever writes on does so behind its last word, and not before its date.
  const last = letterPageBodies().at(-1)!;
  rememberSaved(withinBlocks(savedPoint(last, last.childNodes.length)));
  letterIsKept();
  setLetterActionStatus(`Restored the draft saved ${formatDate(draft.savedAt, true)}.`);
}

/** What was written and placed, on the pages as they stand. */
export function layWriting({ pages, placed, filingKey, recipientId, savedAt, lineSpacing, instruction }: LetterDraft): void {
  setLetterLineSpacing(lineSpacing);
  for (const [index, html] of pages.entries()) ensureLetterPageBody(index).innerHTML = html;
  for (const [index, html] of placed.entries()) if (html) putPlaced(pageOf(ensureLetterPageBody(index)), html);
  bindLetterAssets();
  collectLetterSignatures(savedAt);
  if (filingKey) state.letterFilingKey = filingKey;
  $('#letterAiInstruction').value = instruction ?? '';
  if (recipientId) state.letterSelectedRecipientId = recipientId;
  state.letterRecipientAddressNodes = [...$('#letterDocument').querySelectorAll<HTMLElement>('[data-letter-recipient-block]')];
  showLetterRecipient();
}

/** Blank pages that begin as every letter does. */
export function beginLetter(templateId?: string): void {
  beginLetterPages();
  forgetLetterConversation();
  forgetLetterAiSnapshot();
  if (templateId !== undefined) state.activeLetterTemplateId = templateId;
  void showLetterhead();
  nameNewLetter();
  updateLetterFooterMeta();
  resetLetterHistory();
}

function nameNewLetter(): void {
  insertLetterDateReference();
  $('#letterDocumentName').value = UNNAMED;
  letterIsKept();
}

/** The letterhead and the saved draft stay. */
export function discardLetterDraft(): void {
  if (!confirm('Discard this letter and start a new blank one? This cannot be undone.')) return;
  emptyLetter();
  forgetUnsavedLetter();
  // Of a received document only what was written on it goes.
  if (!isReceived()) {
    takePlace(letterOwner());
    nameNewLetter();
  }
  letterIsKept();
  recordLetterEvent('Letter discarded and reset to blank');
  updateLetterFooterMeta();
  resetLetterHistory();
  setLetterActionStatus('Letter cleared. Start typing your new letter.');
  forgetLetterAiSnapshot();
  beginLetterConversation();
}
