// The bio scan: a passkey of this device, the camera, where the device is and the live face check, sent together.

import { deviceLabel } from '#identity/rules/device-label.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { busy } from '#page/sending/busy.ts';
import { retry } from '#page/waiting/retry.ts';
import type { Ways } from '../documents.ts';
import { $ } from '../dom.ts';
import { isProfileChanged, LEGAL_DETAILS } from '../profile.ts';
import { type BioOptions, type BioScanRecord, type BioStage, type CaptureLocation, scanFailure } from '../rules/bio.ts';
import type { KycStatus } from '../rules/kyc-status.ts';
import { faceCheck } from './face-check.ts';
import { loadFace } from './face-model.ts';
import { type BioPreview, CaptureCancelled, openBioCamera } from './preview.ts';

const FRESH_MS = 150_000;
const LOCATION_MS = 20_000;

interface Prepared {
  askedAt: number;
  pending: Promise<BioOptions>;
  /** The answer has arrived. */
  isReady: boolean;
}

let prepared: Prepared | undefined;

const isFresh = (one: Prepared | undefined): one is Prepared => !!one && performance.now() - one.askedAt < FRESH_MS;

function ask(body: { setup?: true } = {}): Prepared {
  const pending = api<BioOptions>('/kyc/api/bio/options', { method: 'POST', body: JSON.stringify(body) });
  const asked: Prepared = { askedAt: performance.now(), pending, isReady: false };
  pending.then(
    () => {
      asked.isReady = true;
    },
    () => {
      // Asked again by the next tap, which says what is wrong.
      if (prepared === asked) prepared = undefined;
    },
  );
  return asked;
}

/** Asks ahead what the scan begins with: some browsers open the passkey prompt only straight from a tap. */
export function prepareBio(): void {
  if (!isFresh(prepared)) prepared = ask();
}

const say = (words: string): void => {
  $('#kycBioState').textContent = words;
};

export async function bioScan({ change, hasArrived }: Ways): Promise<void> {
  const button = $('#kycBioStart');
  if (button.disabled) return;
  button.disabled = true;
  // A tap that has to wait for this may no longer open the passkey prompt.
  const wasReady = !isProfileChanged() && isFresh(prepared) && prepared.isReady;
  if (!(await isWrittenSaved(LEGAL_DETAILS))) {
    button.disabled = false;
    return;
  }
  const asked = isFresh(prepared) ? prepared : ask();
  prepared = undefined;
  const face = loadFace();
  face.catch(() => {});
  let stage: BioStage = 'device';
  let setup = false;
  let preview: BioPreview | undefined;
  try {
    const options = await asked.pending;
    ({ setup } = options);
    const passkey = setup
      ? 'Set up a passkey with your device screen lock'
      : 'Unlock your passkey with your face, fingerprint or device PIN';
    say(`1 of 4 · ${passkey}`);
    const credential = await credentialFor(options);
    stage = 'camera';
    const box = { frame: $('#kycFace'), video: $('#kycCamera'), cue: $('#kycFaceCue') };
    preview = openBioCamera(box);
    await preview.ready;
    stage = 'location';
    say('2 of 4 · Your location');
    box.cue.textContent = 'Recording capture location…';
    const location = await preview.waitFor(captureLocation());
    preview.assertActive();
    stage = 'camera';
    say('3 of 4 · The face check: follow the words on the camera');
    const capture = await faceCheck({ ...box, actions: options.actions, sweep: options.sweep === true, face, say, preview });
    preview.close();
    stage = 'send';
    say('4 of 4 · Checking…');
    const { token: challengeToken, faceToken } = options;
    const device = deviceLabel(navigator.userAgent);
    const record: BioScanRecord = { challengeToken, credential, setup, device, faceToken, location, ...capture };
    const send = () => api<KycStatus>('/kyc/api/bio', { method: 'POST', body: JSON.stringify(record) });
    await busy(() => change(() => retry(send)));
    toast('Bio scan done');
  } catch (failure) {
    // Sent again after a lost answer, it is refused: it was taken the first time.
    if (stage === 'send' && (await hasArrived('bio'))) toast('Bio scan done');
    else if (failure instanceof CaptureCancelled) {
      say('Biometric capture cancelled.');
      prepared = ask();
    } else {
      const told = scanFailure(stage, failure as Error, { wasReady, setup });
      say(told.words);
      toast(told.words, 'error');
      prepared = ask(told.setup ? { setup: true } : {});
    }
  } finally {
    preview?.close();
    button.disabled = false;
  }
}

async function credentialFor({ setup, options }: BioOptions): Promise<BioScanRecord['credential']> {
  const { webauthn } = window.zuntSignIn!;
  if (!setup) return webauthn.confirm(options);
  const made = await navigator.credentials.create({ publicKey: webauthn.options(options) });
  return webauthn.json(made as unknown as Parameters<typeof webauthn.json>[0]);
}

function captureLocation(): Promise<CaptureLocation> {
  if (!navigator.geolocation) return Promise.reject(new Error('This device cannot share its location'));
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude, accuracy }, timestamp }) => {
        const observed = new Date(timestamp);
        if (!timestamp || Number.isNaN(observed.getTime())) reject(new Error('A current location could not be obtained. Try again.'));
        else resolve({ latitude, longitude, accuracy, observedAt: observed.toISOString() });
      },
      () => reject(new Error('Allow this device to share its location for the bio scan, then tap Start bio scan again.')),
      { enableHighAccuracy: true, timeout: LOCATION_MS, maximumAge: 0 },
    );
  });
}
