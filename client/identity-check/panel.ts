// The identity panel: where a member stands, and the steps that are still to come. It is drawn anew from each answer of the server.
import './identity-check.css';
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { saveFirst } from '#page/forms/written-first.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { renderAssisted } from './assisted.ts';
import { mountDocumentCamera } from './auto-scan.ts';
import { bindBio, bioReady } from './bio/controls.ts';
import { renderLiveCheck } from './bio/live-check.ts';
import { bindDocuments, kindChoice } from './documents.ts';
import { $ } from './dom.ts';
import { isProfileChanged, LEGAL_DETAILS, offer, saysHalfBirth, showIn, showProfile, writtenProfile } from './profile.ts';
import { DOCUMENT_STEPS, type KycStatus, SENT_STEPS, type SentStep, type StepId } from './rules/kyc-status.ts';
import { bioLine, rejectionLine, sentAt, stateLine, stepNote } from './rules/step-words.ts';
import { renderSent } from './tiles.ts';

const RECORD = 'identity-check';
const STATUS = '/kyc/api/status';
const order = answerOrder();
const ids = requestIds();
let last: KycStatus | undefined;

const day = (time: string): string => new Date(time).toLocaleDateString();

/** Shows its own failure. */
export async function readKyc(): Promise<void> {
  try {
    await readStatus();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

async function readStatus(): Promise<KycStatus> {
  const isWanted = order.read();
  const status = await api<KycStatus>(STATUS);
  if (isWanted()) renderKyc(status);
  return status;
}

function renderKyc(status: KycStatus): void {
  last = status;
  const { state = 'incomplete', missing, open, types, documents } = status;
  $('#kycState').textContent = stateLine(status);
  $('#kycState').dataset.state = state;
  for (const section of panel.querySelectorAll<HTMLElement>('.kyc-step')) {
    const step = section.dataset.step as StepId;
    // An application in words stands in place of the papers. Staff may ask for a bio scan besides.
    section.hidden = !!status.assisted && step !== 'profile' && !(step === 'bio' && (open.bio || status.bio));
    section.classList.toggle('is-done', !missing.includes(step));
    section.classList.toggle('is-open', step === 'profile' ? missing.includes(step) : open[step]);
  }
  showProfile(status);
  for (const kind of DOCUMENT_STEPS) {
    offer(kindChoice(kind), 'Choose the kind', types[kind]);
    const { type } = documents[kind] ?? {};
    if (type) showIn(kindChoice(kind), type);
  }
  const rejection = rejectionLine(status);
  $('#kycReject').textContent = rejection;
  $('#kycReject').hidden = !rejection;
  const notes: Record<SentStep, HTMLElement> = { id: $('#kycIdNote'), address: $('#kycAddressNote'), bio: $('#kycBioNote') };
  for (const step of SENT_STEPS) {
    const note = stepNote(status, step, day);
    notes[step].textContent = note;
    notes[step].hidden = !note;
  }
  $('#kycIdSend').hidden = !open.id;
  $('#kycAddressSend').hidden = !open.address;
  $('#kycBioState').textContent = bioLine(status, (time) => new Date(time).toLocaleString());
  renderSent(status);
  void bioReady(status);
  renderLiveCheck(status, change);
  mountDocumentCamera(status);
  renderAssisted(status, { change, read: readStatus });
}

/** Sends something that changes the record, and draws the panel from the answer. */
async function change(request: () => Promise<KycStatus>): Promise<void> {
  const end = order.write();
  let isAnswered = false;
  try {
    renderKyc(await request());
    isAnswered = true;
    tellOtherWindows('record-saved', { record: RECORD });
  } finally {
    // Without an answer nobody knows how far it came.
    if (end(isAnswered) || !isAnswered) void readStatus().catch(() => {});
  }
}

/** False when it was not saved; the page says why. */
async function saveProfile(): Promise<boolean> {
  if (saysHalfBirth()) return false;
  const { profile, saved } = writtenProfile();
  const button = $('#kycProfileSave');
  setLoading(button, true);
  try {
    await change(async () => {
      const status = await sendOnce(ids, profile, (requestId) =>
        api<KycStatus>('/kyc/api/profile', { method: 'PUT', body: JSON.stringify({ ...profile, requestId }) }),
      );
      saved();
      return status;
    });
    return true;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  } finally {
    setLoading(button, false);
  }
}

/** Whether a step arrived although its answer did not. */
async function hasArrived(step: SentStep): Promise<boolean> {
  const before = last && sentAt(last, step);
  const now = await readStatus().catch(() => undefined);
  return !!now && sentAt(now, step) !== before;
}

const profileForm = $('#kycProfileForm');
profileForm.addEventListener('submit', async (event) => {
  event.preventDefault();
  if (await saveProfile()) toast('Saved');
});
// Staff look at a paper and the legal details together.
saveFirst(LEGAL_DETAILS, async () => !isProfileChanged() || (profileForm.reportValidity() && saveProfile()));
bindDocuments({ change, hasArrived });
bindBio({ change, hasArrived });
const panel = $('#contactIdentityPanel');
hearOtherWindows('record-saved', ({ record }) => {
  if (record === RECORD && !panel.hidden) void readStatus().catch(() => {});
});

const LOOK_AGAIN_MS = 15_000;

/** Whoever is before a camera is left alone. */
const mayFollow = (): boolean => !document.hidden && panel.checkVisibility() && !panel.querySelector('.kyc-face:not([hidden])');

/** A phone may do the scan meanwhile, and staff decide: the open panel shows it. */
async function lookAgain(): Promise<void> {
  if (!mayFollow()) return;
  const isWanted = order.read();
  const status = await api<KycStatus>(STATUS);
  if (mayFollow() && isWanted() && !isSame(status, last)) renderKyc(status);
}
const follow = (): void => void lookAgain().catch(() => {});
document.addEventListener('visibilitychange', follow);
setInterval(follow, LOOK_AGAIN_MS);
