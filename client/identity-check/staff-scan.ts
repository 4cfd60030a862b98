// The phone's side of a workstation's sign-in: a passkey and a living face confirm it.
import { askServer } from '#page/ask-server.ts';
import { faceCheck } from './bio/face-check.ts';
import { loadFace } from './bio/face-model.ts';
import { type CameraBox, openBioCamera } from './bio/preview.ts';
import type { StaffScanOptions } from './rules/staff-scan.ts';

export interface StaffScanPage extends CameraBox {
  scan: HTMLButtonElement;
  message: HTMLElement;
}

const ask = <Answer>(action: string, body: object = {}): Promise<Answer> =>
  askServer<Answer>(`${location.pathname}/${action}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    otherwise: 'Open a new QR code.',
  });

export async function openStaffScan({ scan, message, ...box }: StaffScanPage, go = (url: string) => location.assign(url)): Promise<void> {
  const say = (words: string): void => {
    message.textContent = words;
  };
  scan.disabled = true;

  async function confirm({ options, actions, token }: StaffScanOptions): Promise<void> {
    scan.disabled = true;
    const face = loadFace();
    face.catch(() => {});
    let preview: ReturnType<typeof openBioCamera> | undefined;
    try {
      const credential = await window.zuntSignIn!.webauthn.confirm(options);
      preview = openBioCamera(box);
      await preview.ready;
      const capture = await faceCheck({ ...box, actions, sweep: true, face, say, preview });
      preview.close();
      const { url } = await ask<{ url: string }>('verify', { ...capture, token, credential });
      go(url);
    } catch (failure) {
      say((failure as Error).message);
    } finally {
      preview?.close();
    }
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
      scan.addEventListener('click', () => void confirm(options), { once: true });
      scan.disabled = false;
    } else say('Start a new QR sign-in on the workstation.');
  } catch (failure) {
    say((failure as Error).message);
  }
}
