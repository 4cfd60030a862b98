// The letter as it stands becomes a letterhead to write others on.

import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { mailboxWork } from '#page/mailbox-work.ts';
import { requestIds, sendOnce } from '#page/request-ids.ts';
import { setLoading } from '#page/set-loading.ts';
import { toast } from '#page/toast.ts';
import { $ } from '../dom.ts';
import { downloadLetterPdf, prepareLetterPdf } from '../drawing/letter-pdf.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import type { LetterTemplateAnswer } from '../rules/templates.ts';
import { state } from '../state.ts';
import { recordLetterEvent, setLetterActionStatus } from '../status.ts';
import { pdfTemplatePayload } from './template-file.ts';

const templates = requestIds();

export async function saveLetterAsTemplate(): Promise<void> {
  if (!requireLetterMailbox('save this letter as a template')) return;
  const { profile, check } = mailboxWork();
  const button = $('#letterSaveTemplate');
  setLoading(button, true, 'Saving...');
  try {
    const { template } = await busy(async () => {
      const payload = await pdfTemplatePayload(await prepareLetterPdf(profile));
      check();
      return sendOnce(templates, [profile, payload.name, payload.contentBase64.length, state.letterDocumentRevision], (requestId) =>
        api<LetterTemplateAnswer>('/api/letter-templates', { method: 'POST', body: JSON.stringify({ profile, requestId, ...payload }) }),
      );
    });
    check();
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
