// The phone's side of a workstation's sign-in: a passkey and a living face confirm it.
import { askServer } from '#page/asking/ask-server.ts';
import { retry } from '#page/waiting/retry.ts';
import { faceCheck } from './bio/face-check.ts';
import { loadFace } from './bio/face-model.ts';
import { type CameraBox, openBioCamera } from './bio/preview.ts';
import { scanFailure } from './rules/bio.ts';
import type { StaffScanOptions } from './rules/staff-scan.ts';

interface StaffScanPage extends CameraBox {
  scan: HTMLButtonElement;
  message: HTMLElement;
}

/** Browsers have words of their own for it, which help nobody. */
function notConfirmed(failure: Error): never {
  const isCancelled = ['NotAllowedError', 'AbortError'].includes(failure.name);
  throw new Error(`Face ID or fingerprint was ${isCancelled ? 'cancelled' : 'not accepted'}. Try again.`);
}

const ask = <Answer>(action: string, body: object = {}): Promise<Answer> =>
  askServer<Answer>(`${location.pathname}/${action}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    otherwise: 'Open a new QR code.',
  });

/** Sent again after a lost answer, it is refused: it was taken the first time. */
async function orConfirmed(refusal: Error): Promise<{ url: string }> {
  const { state } = await ask<{ state: string }>('status').catch(() => ({ state: '' }));
  if (state !== 'confirmed') throw refusal;
  return { url: location.pathname };
}

export async function openStaffScan({ scan, message, ...box }: StaffScanPage, go = (url: string) => location.assign(url)): Promise<void> {
  const button = scan.textContent!.trim();
  // The check's words name the button of the identity panel.
  const say = (words: string): void => {
    message.textContent = words.replaceAll('Start bio scan', button);
  };
  scan.disabled = true;

  async function confirm(asked: StaffScanOptions): Promise<void> {
    const { options, actions, token } = asked;
    scan.disabled = true;
    const face = loadFace();
    face.catch(() => {});
    let preview: ReturnType<typeof openBioCamera> | undefined;
    let isSent = false;
    try {
      const credential = await window.zuntSignIn!.webauthn.confirm(options).catch(notConfirmed);
      preview = openBioCamera(box);
      await preview.ready;
      const capture = await faceCheck({ ...box, actions, sweep: true, face, say, preview });
      preview.close();
      isSent = true;
      say('4 of 4 · Checking…');
      const send = () => ask<{ url: string }>('verify', { ...capture, token, credential });
      const { url } = await retry(send).catch(orConfirmed);
      go(url);
    } catch (failure) {
      say(scanFailure('camera', failure as Error).words);
      // Until something was sent the same question can be asked again.
      if (!isSent) offer(asked);
    } finally {
      preview?.close();
    }
  }

  function offer(asked: StaffScanOptions): void {
    scan.addEventListener('click', () => void confirm(asked), { once: true });
    scan.disabled = false;
  }

  try {
    const { state } = await ask<{ state: string }>('status');
    const isConfirmed = state === 'confirmed' || (state === 'verifying' && (await ask<{ confirmed: boolean }>('finish')).confirmed);
    if (isConfirmed) {
      scan.hidden = true;
      say('Confirmed. Continue on your workstation.');
    } else if (state === 'pending') {
      const options = await ask<StaffScanOptions>('options');
      say('ZUNT will compare your live face with the approved ID in your Vadozud Evereravo.');
      offer(options);
    } else say('Start a new QR sign-in on the workstation.');
  } catch (failure) {
    say((failure as Error).message);
  }
}
