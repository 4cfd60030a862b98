// A PDF that came by mail becomes the pages of a letter, to be written on and signed.
import { attachmentUrl, type ReceivedAttachment } from '#files/rules/attachment-url.ts';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { toast } from '#page/drawing/toast.ts';
import { mailboxWork } from '#page/people/mailbox-work.ts';
import { state as page } from '#page/state.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { $ } from '../dom.ts';
import { bindLetterProfile, emptyLetter, requireLetterMailbox } from '../mailbox.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { ensureLetterPageBody, syncLetterPageBackgrounds } from '../pages/pages.ts';
import { state } from '../state.ts';
import { recordLetterEvent, setLetterActionStatus, setLetterWorking } from '../status.ts';
import { renderLetterPdfPages } from '../templates/pdf-pages.ts';
import { openLetterCreator } from '../workspace.ts';
import { layWriting } from './drafts.ts';
import { keepWrittenLetter, keptLetter, letterIsKept, letterPlace, takePlace } from './kept-letters.ts';
import { keepDocument, keptDocument } from './received-documents.ts';

const LONGEST_NAME = 180;

/** Says whether it stands on the pages. `place` names one of several letters that were written on the same document. */
export async function openReceivedAttachmentInLetterCreator(
  item: ReceivedAttachment,
  bytes?: Uint8Array<ArrayBuffer>,
  place?: string,
): Promise<boolean> {
  if (!requireLetterMailbox('edit and sign this document')) return false;
  // From a mail it goes to the mailbox that this came to, whichever is read by now; among the letters it stays where they are.
  const isKept = place !== undefined;
  const work = mailboxWork();
  const isWanted = sameLetter();
  const isOwn = page.mailboxes.some(({ id }) => id === item.profile);
  const profile = isKept ? letterProfile() : isOwn ? item.profile : work.profile;
  const check = (): void => {
    if (!isKept) work.check();
    else if (!isWanted()) throw new Error(`Another letter was opened, so “${item.name}” was not. Please open it again.`);
  };
  const { letterDocumentRevision: revision } = state;
  setLetterWorking(`Opening “${item.name}”…`);
  const document = documentOf(item);
  try {
    const pdf = bytes ?? (await keptDocument(document)) ?? (await fetchAttachment(item));
    if (new TextDecoder().decode(pdf.subarray(0, 5)) !== '%PDF-')
      throw new Error('Only PDF attachments can be opened for editing and signing');
    const pictures = await renderLetterPdfPages(pdf);
    if (!pictures.length) throw new Error('This PDF has no pages');
    check();
    if (bytes) await keepDocument(document, bytes);
    check();
    if (state.letterDocumentRevision !== revision)
      throw new Error(`You went on writing, so “${item.name}” was not opened. Please open it again.`);
    setLetterActionStatus('');
    if (!isKept) bindLetterProfile(profile);
    // What was being written is kept in its own place.
    keepWrittenLetter();
    takePlace(profile, place ?? document);
    const written = keptLetter(profile, letterPlace())?.draft;
    layPages(item, pictures);
    if (written) layWriting(written);
    letterIsKept();
    const isShown = sameLetter();
    await syncLetterPageBackgrounds();
    if (!isShown()) return true;
    openLetterCreator({ bound: true });
    $('#letterDocumentName').value =
      written?.documentName || (item.name || 'Received document').replace(/\.pdf$/i, '').slice(0, LONGEST_NAME) || 'Received document';
    letterIsKept();
    recordLetterEvent(`Opened received attachment: ${item.name || 'attachment'}`);
    $('#letterTemplateStatus').textContent = `${pictures.length}-page document ready to edit and sign.`;
    updateLetterFooterMeta();
    if (!writesOn()) $('#letterDocument').focus();
    return true;
  } catch (failure) {
    setLetterActionStatus('');
    toast((failure as Error).message, 'error');
    return false;
  }
}

function fetchAttachment(item: ReceivedAttachment): Promise<Uint8Array<ArrayBuffer>> {
  return fetchFile(attachmentUrl(item, true), { cache: 'no-store' }).catch((cause: unknown) => {
    throw new Error('The attachment could not be loaded', { cause });
  });
}

/** What is written on a document is found again with it. */
export const documentOf = ({ message, id }: ReceivedAttachment): string => `received:${message}:${id}`;

function layPages(item: ReceivedAttachment, pictures: readonly string[]): void {
  state.letterReservedPages = pictures.length;
  state.letterTemplatePageImages = pictures;
  state.activeLetterTemplateId = `received:${item.name || item.id}`;
  state.letterReceived = item;
  emptyLetter();
  ensureLetterPageBody(pictures.length - 1);
}
