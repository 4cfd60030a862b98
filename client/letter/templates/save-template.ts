// The letter as it stands becomes a letterhead to write others on.

import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { jpegCanvasesPdf } from '#page/files/jpeg-canvases-pdf.ts';
import { busy } from '#page/sending/busy.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { LETTER_HEAD } from '../assistant/written-lines.ts';
import { $ } from '../dom.ts';
import { renderLetterBodyCanvases } from '../drawing/draw-pages.ts';
import { downloadLetterPdf, prepareLetterPdf } from '../drawing/letter-pdf.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import type { LetterTemplateAnswer } from '../rules/templates.ts';
import { state } from '../state.ts';
import { recordLetterEvent, setLetterActionStatus } from '../status.ts';
import { pdfTemplatePayload } from './template-file.ts';

const templates = requestIds();
const QUALITY = 0.96;

export async function saveLetterAsTemplate(): Promise<void> {
  if (!requireLetterMailbox('save this letter as a template')) return;
  const profile = letterProfile();
  const isWanted = sameLetter();
  const button = $('#letterSaveTemplate');
  setLoading(button, true, 'Saving...');
  try {
    const { template } = await busy(async () => {
      // The copy for this device is the letter. The letterhead has neither its code nor the rows that each new letter writes itself.
      const letter = await prepareLetterPdf(profile);
      const paper = await jpegCanvasesPdf(await renderLetterBodyCanvases(LETTER_HEAD), QUALITY);
      const payload = await pdfTemplatePayload(new File([paper], letter.name, { type: 'application/pdf' }));
      if (!isWanted()) throw new Error('Another letter was opened before this finished.');
      return sendOnce(templates, [profile, payload.name, payload.contentBase64.length, state.letterDocumentRevision], (requestId) =>
        api<LetterTemplateAnswer>('/api/letter-templates', { method: 'POST', body: JSON.stringify({ profile, requestId, ...payload }) }),
      );
    });
    if (!isWanted()) {
      toast(`Saved as template “${template.name}”`);
      return;
    }
    recordLetterEvent(`Saved as template: ${template.name}`);
    downloadLetterPdf();
    setLetterActionStatus(`Saved as template "${template.name}" in DOROVarez, and downloaded a copy to this device.`);
    toast('Letter saved as a template');
  } catch (failure) {
    setLetterActionStatus(`The letter could not be saved as a template: ${(failure as Error).message}`, true);
  } finally {
    setLoading(button, false);
  }
}
