// What stands at the bio scan's step: its start where this device can do it, the way to a phone where it can't, and what comes next.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { isMacDesktopApp } from '#page/own-windows/device.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import type { Ways } from '../documents.ts';
import { $ } from '../dom.ts';
import { LEGAL_DETAILS } from '../profile.ts';
import { firstMissing, PHONE } from '../rules/bio.ts';
import type { KycStatus } from '../rules/kyc-status.ts';
import { bioScan, prepareBio } from './scan.ts';

let shown: KycStatus;
let draws = 0;

async function bioDevice(): Promise<{ passkey: boolean; camera: boolean }> {
  const devices = await navigator.mediaDevices?.enumerateDevices().catch(() => undefined);
  const camera = !!navigator.mediaDevices && (!devices || devices.some(({ kind }) => kind === 'videoinput'));
  const hasPrompt = !!window.zuntSignIn?.webauthn.available() && !isMacDesktopApp();
  const passkey = hasPrompt && (await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable?.().catch(() => true)) !== false;
  return { passkey, camera };
}

const hint = (words: string): void => {
  $('#kycBioEntryHint').textContent = words;
};

export async function bioReady(status: KycStatus): Promise<void> {
  shown = status;
  const draw = ++draws;
  const { open, bio } = status;
  $('#kycBioPhone').hidden = !Object.values(open).some(Boolean);
  if ($('#kycBioPhone').hidden) $('#kycBioQr').replaceChildren();
  $('#kycBioRegisterLabel').textContent = bio?.at ? 'View biometric record' : 'Start biometric registration';
  if (!open.bio) {
    $('#kycBioSend').hidden = true;
    hint(bio?.at ? '' : 'Biometric registration is available after the preceding identity steps.');
    return;
  }
  const { passkey, camera } = await bioDevice();
  if (draw !== draws) return;
  const isAble = passkey && camera;
  $('#kycBioSend').hidden = !isAble;
  if (isAble) {
    hint('Use biometric registration to capture your live face and location.');
    prepareBio();
    return;
  }
  const lacking = camera
    ? 'This device has no compatible screen lock for a passkey.'
    : passkey
      ? 'This device has no camera.'
      : 'This device has no camera or compatible screen lock.';
  $('#kycBioState').textContent = `${lacking} ${PHONE}`;
  hint('Use the phone registration QR to continue with a compatible camera and screen lock.');
  if (!$('#kycBioQr').hasChildNodes()) void showPhoneCode();
}

/** Called once. */
export function bindBio(ways: Ways): void {
  $('#kycBioStart').addEventListener('click', () => void bioScan(ways));
  $('#kycBioPhone').addEventListener('click', () => void showPhoneCodeInSight());
  $('#kycBioRegister').addEventListener('click', () => {
    if (shown.bio?.at) document.querySelector<HTMLElement>('[data-kyc-thumb^="bio-"]')?.click();
    else if (!shown.open.bio) hint(`Complete ${firstMissing(shown.missing)} before biometric capture.`);
    else if (!$('#kycBioSend').hidden) void bioScan(ways);
    else {
      hint('Open the QR code on a phone to complete biometric capture.');
      void showPhoneCodeInSight();
    }
  });
}

async function showPhoneCodeInSight(): Promise<void> {
  const isThere = stillThere();
  // The phone goes on with what is stored.
  if (!(await isWrittenSaved(LEGAL_DETAILS))) return;
  await showPhoneCode();
  if (isThere()) $('#kycBioQr').scrollIntoView({ block: 'nearest' });
}

async function showPhoneCode(): Promise<void> {
  const button = $('#kycBioPhone');
  button.disabled = true;
  try {
    const { qr } = await api<{ qr: string }>('/kyc/api/phone', { method: 'POST', body: '{}' });
    const picture = h('img', { src: qr, width: 200, height: 200, alt: 'The address of this page as a QR code' });
    $('#kycBioQr').replaceChildren(picture, h('p', {}, 'Scan on your phone and sign in there'));
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
  }
}
