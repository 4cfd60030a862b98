// Saving a letter, its certificate's dialog, and the filed document.
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { saveLetterDraft } from '../kept/drafts.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { sameLetter } from '../owner.ts';
import { emptyQrPreview } from '../revision.ts';
import { state } from '../state.ts';
import { setLetterActionStatus } from '../status.ts';
import { generateLetterQr, issueLetter, letterDocumentTitle, setLetterFooterQr } from './certification.ts';

export async function saveLetterDocument(): Promise<void> {
  const button = $('#letterSaveDraft');
  const mailbox = requireLetterMailbox('save the letter');
  if (!mailbox || button.disabled) return;
  setLoading(button, true, 'Saving...');
  const isWanted = sameLetter();
  const name = letterDocumentTitle();
  try {
    const isKept = saveLetterDraft({ quietly: true });
    setLetterActionStatus(isKept ? 'Saved on this device. Saving to DOROVarez…' : 'Saving to DOROVarez…');
    const isIssued = await issueLetter(mailbox.id);
    if (!isWanted()) {
      toast(
        `“${name}” is kept under “Letters”, but it was not certified, since another letter was opened. Open it and press Save again.`,
        'error',
      );
      return;
    }
    const isKeptNow = saveLetterDraft({ quietly: true });
    if (isIssued) {
      const { letterCertificationCode: code } = state;
      setLetterActionStatus(`Saved in your DOROVarez as ${letterDocumentTitle()}${code && ` - Certificate No. ${code}`}.`);
    } else {
      const first = isKept || isKeptNow ? 'Saved on this device.' : 'The letter could not be saved.';
      setLetterActionStatus(`${first} DOROVarez: ${$('#letterQrStatus').textContent || 'not reachable right now'}`, true);
    }
  } finally {
    setLoading(button, false);
  }
}

export async function openLetterQr(expectedProfile = ''): Promise<boolean> {
  const mailbox = requireLetterMailbox('create a certified QR code');
  if (!mailbox || (expectedProfile && mailbox.id !== expectedProfile)) return false;
  emptyQrPreview();
  $('#letterQrStatus').textContent = 'Registering the document in DOROVarez...';
  openFloatingWindow($('#letterQrDialog'));
  return generateLetterQr(mailbox.id);
}

/** It floats over the whole screen, and would lie on whatever else opens. */
export const closeLetterQr = (): void => $('#letterQrDialog').close();

export function insertGeneratedLetterQr(): void {
  if (!state.letterQrDataUrl) return;
  try {
    setLetterFooterQr(state.letterQrDataUrl);
    closeLetterQr();
    setLetterActionStatus('Certified QR confirmed at the fixed letter footer.');
  } catch (failure) {
    $('#letterQrStatus').textContent = (failure as Error).message;
  }
}

/** The document as it was filed. */
export async function openLetterCloudPreview(): Promise<void> {
  const { letterFileRecord: record } = state;
  if (!record) return;
  const button = $('#letterQrOpenCloud');
  setLoading(button, true, 'Opening...');
  try {
    const { letterCertificationCode: code } = state;
    const repository = `${record.repository === 'museum' ? 'Museum' : 'Private'} repository`;
    const about = ['DOROVarez', repository, record.id, code && `Certificate No. ${code}`];
    closeLetterQr();
    await services.files?.previewDocument(record, about.filter(Boolean).join(' · '));
  } catch {
    const words = 'DOROVarez could not open the certified document right now';
    $('#letterQrStatus').textContent = words;
    toast(words, 'error');
  } finally {
    setLoading(button, false);
  }
}
