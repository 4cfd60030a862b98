// A certified letter holds for one state of what it says, so every change of it passes here.
import { $ } from './dom.ts';
import { keepLetterSoon } from './kept/kept-letters.ts';
import { letterColumn } from './pages/pages.ts';
import { state } from './state.ts';
import { scheduleLetterHistory } from './writing/history.ts';

export function invalidateLetterCertification(): void {
  state.letterDocumentRevision += 1;
  scheduleLetterHistory();
  keepLetterSoon();
  endLetterCertificate();
}

export function emptyQrPreview(): void {
  state.letterQrDataUrl = '';
  const preview = $('#letterQrPreview');
  preview.hidden = true;
  preview.removeAttribute('src');
  $('#letterQrPreviewEmpty').hidden = false;
  $('#letterQrInsert').disabled = true;
  $('#letterQrOpenCloud').disabled = true;
}

/** What was filed is not what stands there. */
export function endLetterCertificate(): void {
  if (!state.letterQrDataUrl && !state.letterFileRecord) return;
  state.letterFileRecord = undefined;
  state.letterCertificationCode = '';
  emptyQrPreview();
  $('#letterCertificateNumber').textContent = 'Not certified yet';
  letterColumn().style.removeProperty('--letter-qr');
  $('#letterFooterQr').removeAttribute('src');
  $('#letterFooterCertification').hidden = true;
}
