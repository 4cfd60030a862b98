// Files a letter in the document store and has it certified there. A certificate speaks of one state of the letter: whatever is written
// meanwhile ends the work.
import type { CloudDocument } from '#files/rules/filed-documents.ts';
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { busy } from '#page/sending/busy.ts';
import { requestIds, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { postAsFile } from '#page/sending/send-file.ts';
import { services } from '#page/services.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { $ } from '../dom.ts';
import { prepareLetterPdf } from '../drawing/letter-pdf.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import { letterColumn } from '../pages/pages.ts';
import { onSignaturesChanged } from '../pictures/placed-assets.ts';
import { invalidateLetterCertification } from '../revision.ts';
import {
  CERTIFIED_STEPS,
  digestOf,
  fingerprintSource,
  isLetterQr,
  type LetterCertification,
  type LetterQrResult,
} from '../rules/certificate.ts';
import { UNNAMED } from '../rules/document-name.ts';
import { newLetterFilingKey } from '../rules/filing-key.ts';
import { state } from '../state.ts';
import { setLetterActionStatus } from '../status.ts';
import { letterheadReady } from '../templates/letterhead.ts';
import { activeLetterTemplate } from '../templates/template-list.ts';
import { sanitizedLetterHtml } from './content.ts';

const MAILBOX_CHANGED = 'The selected mailbox changed before this finished.';
export const NO_LETTERHEAD = 'The letterhead could not be drawn, so the letter was not certified. Try again, or choose another one.';
export const LETTER_CHANGED = 'The letter changed while it was being certified. Please try again.';

export const letterDocumentTitle = (): string => $('#letterDocumentName').value.trim() || UNNAMED;

/** The title with the key under which an answer is filed. */
export function letterReferenceTitle(title = letterDocumentTitle()): string {
  const { letterFilingKey: key } = state;
  return key && !title.includes(key) ? `${title} [${key}]` : title;
}

/** The fingerprint of the letter's present state: with pictures it takes a moment. */
let fingerprint: (ReturnType<typeof digestOf> & { of: string }) | undefined;

export function letterCertificationValue(): LetterCertification {
  const template = activeLetterTemplate();
  const signatures = state.letterSignatureEvents;
  const of = JSON.stringify([state.letterDocumentRevision, template.id, template.name, template.version, signatures]);
  if (fingerprint?.of !== of) fingerprint = { of, ...digestOf(fingerprintSource({ html: sanitizedLetterHtml(), template, signatures })) };
  return {
    documentName: letterDocumentTitle(),
    templateName: template.name || template.id,
    contentBytes: fingerprint.contentBytes,
    sha256: fingerprint.sha256,
    signatures: signatures.slice(0, 2).map(({ id, signedAt }) => ({ id, signedAt })),
    history: state.letterDocumentHistory.slice(-CERTIFIED_STEPS),
  };
}

const sayQr = (words: string): void => {
  $('#letterQrStatus').textContent = words;
};

const LARGE = 1_000_000;

/** Sends a record, which may arrive twice. The line can swallow it: so the first try is soon given up, and the next waits no longer than this. */
async function post<Answer>(path: string, record: unknown, seconds: number): Promise<Answer> {
  const body = JSON.stringify(record);
  const send = (signal: AbortSignal): Promise<Answer> => api<Answer>(path, { method: 'POST', body, signal });
  const inTime = (): Promise<Answer> =>
    send(AbortSignal.timeout(seconds * 1000)).catch((failure: Error) => {
      throw failure.name === 'TimeoutError' ? new Error('The server took too long. Please try again.', { cause: failure }) : failure;
    });
  // A letter of two pages has several megabytes, for which a slow line needs minutes.
  const patiently = (): Promise<Answer> => (body.length > LARGE ? postAsFile(path, { body }) : inTime());
  return busy(() =>
    send(soonHeard()).catch((failure: unknown) => {
      if (!mayRetry(failure)) throw failure;
      return sendUntilHeard(patiently);
    }),
  );
}

const filings = requestIds();

export async function registerLetterDocument(file: File, expectedProfile = ''): Promise<CloudDocument> {
  if (state.letterFileRecord) return state.letterFileRecord;
  const profile = expectedProfile || letterProfile();
  // Whoever closes the PDF meanwhile lets go of them.
  const { letterPageJpegs: jpegs, letterPageWords: words } = state;
  state.letterFilingKey ||= newLetterFilingKey();
  // The same state of a letter is filed once.
  const filing = `${profile} ${state.letterFilingKey} ${state.letterDocumentRevision}`;
  const check = (): void => {
    if (letterProfile() !== profile) throw new Error(MAILBOX_CHANGED);
  };
  const upload = {
    profile,
    categoryCode: 'CA-009',
    country: 'US',
    projectCode: state.letterFilingKey,
    projectName: 'Letter Creator correspondence',
    reason: `Letter Creator correspondence; SHA-256 ${letterCertificationValue().sha256}`,
    version: 1,
    repository: 'private',
    fileName: file.name,
    contentType: 'application/pdf',
    contentBase64: await fileBase64(file),
  };
  check();
  const { letterDocumentRevision: revision } = state;
  const requestId = filings.of(filing);
  const { document } = await post<{ document: CloudDocument }>('/api/documents', { ...upload, requestId }, 45);
  filings.taken(filing, requestId);
  services.files?.documentFiled(profile);
  check();
  if (state.letterDocumentRevision !== revision) throw new Error(LETTER_CHANGED);
  state.letterFileRecord = document;
  await persistLetterPageImages(document.id, profile, jpegs, words).catch(() => {});
  return document;
}

/** The pages as they were drawn for the PDF, for whoever checks the certificate. Nothing waits until they have arrived. */
async function persistLetterPageImages(id: string, profile: string, jpegs: readonly Blob[], words: readonly string[]): Promise<void> {
  if (jpegs.length === 0) return;
  const pages: string[] = [];
  for (const jpeg of jpegs) pages.push(await fileBase64(new File([jpeg], 'page.jpg')));
  void post(`/api/documents/${encodeURIComponent(id)}/pages`, { profile, pages, words }, 15).catch(() => {});
}

/** Two presses ask for one certificate. */
let running: { of: string; work: Promise<boolean> } | undefined;

export function generateLetterQr(expectedProfile = letterProfile()): Promise<boolean> {
  const of = `${expectedProfile} ${state.letterDocumentRevision}`;
  if (running?.of === of) return running.work;
  const work = busy(() => certify(expectedProfile)).finally(() => {
    if (running?.work === work) running = undefined;
  });
  running = { of, work };
  return work;
}

/** What happens once a letter was issued; the list of issued letters says it. */
let issued: () => void = () => {};
export function onLetterIssued(then: typeof issued): void {
  issued = then;
}

async function certify(profile: string): Promise<boolean> {
  const button = $('#letterQrGenerate');
  const { letterDocumentRevision: revision } = state;
  const isWanted = sameLetter();
  /** False where another letter is on the pages by now: nothing is said about this one there. */
  const goesOn = (): boolean => {
    if (!isWanted() || letterProfile() !== profile) return false;
    if (state.letterDocumentRevision !== revision) throw new Error(LETTER_CHANGED);
    return true;
  };
  setLoading(button, true, 'Generating...');
  try {
    sayQr('Registering the document in DOROVarez...');
    if (!(await letterheadReady())) throw new Error(NO_LETTERHEAD);
    if (!goesOn()) return false;
    const file = await prepareLetterPdf(profile);
    if (!goesOn()) return false;
    const { id } = await registerLetterDocument(file, profile);
    if (!goesOn()) return false;
    sayQr('Creating the document fingerprint...');
    const certification = letterCertificationValue();
    const answer = await post<LetterQrResult>('/api/letter-qr', { profile, documentId: id, certification }, 20);
    if (!goesOn()) return false;
    // It lies on other paper by now.
    if (state.letterFileRecord?.id !== id) throw new Error(LETTER_CHANGED);
    $('#letterQrValue').value = JSON.stringify({ ...certification, qrValue: answer.value }, null, 2);
    showCertificate(answer);
    issued();
    return true;
  } catch (failure) {
    if (!isWanted()) return false;
    if (state.letterDocumentRevision !== revision) dropCertificate();
    sayQr((failure as Error).message);
    $('#letterQrInsert').disabled = true;
    $('#letterQrOpenCloud').disabled = true;
    return false;
  } finally {
    setLoading(button, false);
  }
}

/** The letter says something else than what was filed. */
function dropCertificate(): void {
  if (state.letterFileRecord || state.letterQrDataUrl) invalidateLetterCertification();
}

function showCertificate({ qrCode, certificationCode = '' }: LetterQrResult): void {
  setLetterFooterQr(qrCode);
  state.letterQrDataUrl = qrCode;
  state.letterCertificationCode = certificationCode;
  const preview = $('#letterQrPreview');
  preview.src = qrCode;
  preview.hidden = false;
  $('#letterQrPreviewEmpty').hidden = true;
  $('#letterQrInsert').disabled = false;
  $('#letterQrOpenCloud').disabled = false;
  const generated = 'QR generated from the registered DOROVarez document and placed automatically at the fixed footer.';
  sayQr(certificationCode ? `Certificate No. ${certificationCode} - ${generated}` : `Certified ${generated}`);
  $('#letterCertificateNumber').textContent = certificationCode ? `No. ${certificationCode}` : 'Certified';
  setLetterActionStatus('The current letter is certified and registered in DOROVarez.');
}

export function setLetterFooterQr(picture: string): void {
  if (!isLetterQr(picture)) throw new Error('The generated certification code is invalid');
  $('#letterFooterQr').src = picture;
  // On the pages after the first the sheet draws it.
  letterColumn().style.setProperty('--letter-qr', `url("${picture}")`);
  $('#letterFooterCertification').hidden = false;
}

const isIssued = (): boolean => !!state.letterFileRecord && !!state.letterQrDataUrl;

/** Registers and certifies the letter, unless it is as it stands. Never fails. */
export async function issueLetter(expectedProfile = letterProfile()): Promise<boolean> {
  if (isIssued()) return true;
  if (!expectedProfile || expectedProfile !== letterProfile()) return false;
  return generateLetterQr(expectedProfile).catch(() => false);
}

/** The signatures on a certified letter changed: it gets a new certificate, without a word. */
function refreshLetterCertificationInBackground(): void {
  // Whoever placed or removed the signature says first that the letter changed.
  setTimeout(() => void generateLetterQr().catch(() => false));
}
onSignaturesChanged((wasCertified) => {
  if (wasCertified) refreshLetterCertificationInBackground();
});
