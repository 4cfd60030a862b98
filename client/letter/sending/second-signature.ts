// Asks a second person to sign. The letter is shared with nobody else.
import { api } from '#page/asking/api.ts';
import { busy } from '#page/sending/busy.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { issueLetter, LETTER_CHANGED, letterDocumentTitle, NO_LETTERHEAD, registerLetterDocument } from '../certify/certification.ts';
import { $ } from '../dom.ts';
import { prepareLetterPdf } from '../drawing/letter-pdf.ts';
import { letterProfile } from '../owner.ts';
import { state } from '../state.ts';
import { sayNextStep, setLetterActionStatus, setLetterWorking } from '../status.ts';
import { letterheadReady } from '../templates/letterhead.ts';
import { openLetterInComposer, postLetterVia, sendLetterToMessages, writeAheadOfMail } from './send.ts';

const NOTE = 'Please review this corporate letter and provide the second signature.';
let pendingChannel = 'email';

export function openSecondSignatureRecipientPicker(channel: string): void {
  pendingChannel = channel;
  drawDirectors();
  $('#letterSecondSignatureStatus').textContent = 'Only this director will be able to open and countersign the letter.';
  openFloatingWindow($('#letterSecondSignatureDialog'));
  if (page.messageDirectory.length === 0) void services.messenger?.loadMessageDirectory().then(drawDirectors, () => {});
}

function drawDirectors(): void {
  const choice = $('#letterSecondSignatureRecipient');
  const { value } = choice;
  const own = new Set([letterProfile(), ...page.mailboxes.flatMap(({ id, isOthers }) => (isOthers ? [] : id))]);
  const members = page.messageDirectory.filter(({ id }) => !own.has(id));
  choice.replaceChildren(
    h('option', { value: '', disabled: true, selected: true }, 'Choose a director...'),
    ...members.map(({ id, name, address }) => h('option', { value: id }, address ? `${name} — ${address}` : name)),
  );
  if (value) choice.value = value;
}

export async function confirmSecondSignatureRecipient(event: Event): Promise<void> {
  event.preventDefault();
  const { value } = $('#letterSecondSignatureRecipient');
  if (!value) return;
  $('#letterSecondSignatureDialog').close();
  if (pendingChannel === 'email') writeAheadOfMail();
  await requestSecondLetterSignature(pendingChannel, value);
}

async function handOut(channel: string, member: string): Promise<boolean> {
  if (channel === 'message') return !!member && sendLetterToMessages(`direct:${member}`, NOTE);
  if (channel === 'signal') return postLetterVia('Signal');
  if (channel === 'whatsapp') return postLetterVia('WhatsApp');
  const director = page.messageDirectory.find(({ id }) => id === member);
  const subject = `Second signature requested: ${letterDocumentTitle()}`;
  return openLetterInComposer({ subject, preamble: [h('p', {}, NOTE), h('hr', {})], to: director?.address });
}

async function requestSecondLetterSignature(channel = 'email', member = ''): Promise<void> {
  const profile = letterProfile();
  const { letterDocumentRevision: revision } = state;
  setLetterWorking('Creating the PDF...');
  // Nobody is asked to sign a letter on blank paper.
  if (!(await letterheadReady())) {
    setLetterActionStatus(NO_LETTERHEAD, true);
    return;
  }
  await busy(() => issueLetter(profile));
  if (state.letterDocumentRevision !== revision) {
    setLetterActionStatus(LETTER_CHANGED, true);
    return;
  }
  let { letterFileRecord: record } = state;
  // Whoever was asked must be able to sign, whichever letter is on the pages by then.
  if (!(await handOut(channel, member))) return;
  // What is still to be done in Signal or WhatsApp.
  const steps = channel === 'signal' || channel === 'whatsapp' ? `${$('#letterAiStatus').textContent} ` : '';
  try {
    if (!record && state.letterDocumentRevision !== revision) throw new Error(LETTER_CHANGED);
    record ??= await registerLetterDocument(state.letterPdfFile ?? (await prepareLetterPdf(profile)), profile);
  } catch (failure) {
    setLetterActionStatus(`The letter could not be filed in DOROVarez for countersigning: ${(failure as Error).message}`, true);
    return;
  }
  const name = page.messageDirectory.find(({ id }) => id === member)?.name ?? 'The director';
  if (await shareLetterForCountersigning(member, record))
    sayNextStep(`${name} can now open the letter in DOROVarez and countersign it.`, steps);
  else setLetterActionStatus('The request went out, but the letter could not be shared for countersigning.', true);
}

export async function shareLetterForCountersigning(member: string, record = state.letterFileRecord): Promise<boolean> {
  if (!record || !member) return false;
  try {
    const body = JSON.stringify({ profile: record.ownerProfileId, granteeProfileId: member });
    await sendUntilHeard(() => api(`/api/documents/${encodeURIComponent(record.id)}/share`, { method: 'POST', body, signal: soonHeard() }));
    return true;
  } catch {
    return false;
  }
}
