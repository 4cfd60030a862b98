// Showing one's screen to the others. Its end loads the page again, which then takes its place in the call by itself.

import { sendTrack } from '../link/send-track.ts';
import { endDisplay } from '../link/switch-off.ts';
import { call } from './call.ts';
import { stopMedia } from './devices.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';
import { saveRecording } from './recording.ts';
import { rememberStay } from './resume.ts';
import { ownTile } from './tiles.ts';

const STOP = 'Stop sharing';

/** The page goes for a moment; its person stays in the call. */
let isComingBack = false;
export const comesBack = (): boolean => isComingBack;

export async function share(): Promise<void> {
  if (call.display?.active) {
    endDisplay(call.display);
    return;
  }
  let display: MediaStream;
  try {
    display = await navigator.mediaDevices.getDisplayMedia({ video: true });
  } catch (failure) {
    notice((failure as Error).message);
    return;
  }
  const [track] = display.getVideoTracks();
  if (!track || !call.mesh) {
    for (const unused of display.getTracks()) unused.stop();
    return;
  }
  for (const before of call.display?.getTracks() ?? []) before.stop();
  call.display = display;
  track.addEventListener('ended', () => void comeBack());
  await sendTrack(call.mesh, 'video', track);
  const tile = ownTile();
  if (!tile) return;
  tile.srcObject = display;
  tile.classList.add('screen');
  $('#share').setAttribute('aria-pressed', 'true');
  $('#share').title = $('#share').ariaLabel = STOP;
  $('#shareMore').querySelector('span')!.textContent = STOP;
}

async function comeBack(): Promise<void> {
  if (!call.mesh) return;
  await saveRecording();
  rememberStay();
  isComingBack = true;
  call.mesh?.end();
  stopMedia();
  location.reload();
}
