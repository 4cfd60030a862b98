// The buttons under the pictures: camera, microphone, screen, recording, framing, and whether one's room is seen.
import { toast } from '#page/drawing/toast.ts';
import { $ } from '../dom.ts';
import { selfRecording } from '../link/self-recording.ts';
import { state } from '../state.ts';
import { title, tracksOf } from './devices.ts';
import { stopTracks } from './private-camera.ts';
import { cameraStream, sendPicture } from './sent.ts';
import { showOwnPicture } from './tiles.ts';

const { conference } = state;

const NO_PICTURE = 'Camera is not available';

const sayTracking = (): void => {
  const button = $('#conferenceTracking');
  button.querySelector('span')!.textContent = conference.tracking ? 'Person tracking on' : 'Person tracking off';
  button.setAttribute('aria-pressed', String(conference.tracking));
};

export async function togglePersonTracking(): Promise<void> {
  if (conference.tracking && !confirm('Turn off person tracking? Your physical surroundings may be visible to participants.')) return;
  conference.tracking = !conference.tracking;
  sayTracking();
  if (!conference.participantId) return;
  if (conference.tracking) conference.wakeRenderer?.();
  const [track] = tracksOf(cameraStream(), 'video');
  if (!track) {
    toast(NO_PICTURE, 'error');
    return;
  }
  endSharing();
  await sendPicture(track);
  showOwnPicture();
}

export function endSharing(): void {
  stopTracks(conference.display);
  conference.display = undefined;
  title($('#conferenceShare'), 'Share screen', false);
}

export async function shareConferenceScreen(): Promise<void> {
  if (!navigator.mediaDevices?.getDisplayMedia) {
    toast('Screen sharing is not supported on this device or browser', 'error');
    return;
  }
  const { participantId, display: shared } = conference;
  if (shared) return returnToCamera(shared);
  try {
    const display = await navigator.mediaDevices.getDisplayMedia({ video: true });
    const [track] = display.getVideoTracks();
    if (!track || conference.participantId !== participantId) {
      stopTracks(display);
      return;
    }
    endSharing();
    conference.display = display;
    track.addEventListener('ended', () => void returnToCamera(display));
    title($('#conferenceShare'), 'Stop sharing', true);
    showOwnPicture();
    await sendPicture(track);
  } catch (failure) {
    toast(`Screen sharing could not start: ${(failure as Error).message}`, 'error');
  }
}

async function returnToCamera(display: MediaStream): Promise<void> {
  if (conference.display !== display) return;
  endSharing();
  showOwnPicture();
  await sendPicture(tracksOf(cameraStream(), 'video')[0] ?? null);
}

export const { toggle: toggleConferenceRecording, save: saveRecording } = selfRecording({
  stream: cameraStream,
  room: () => conference.room,
  say: toast,
  show(isOn) {
    const button = $('#conferenceRecord');
    title(button, isOn ? 'Stop recording' : 'Start recording', isOn);
    button.classList.toggle('recording', isOn);
  },
});

export function toggleConferenceFraming(): void {
  const fills = $('#videoGrid').classList.toggle('fill-video');
  const button = $('#conferenceFraming');
  button.querySelector('span')!.textContent = fills ? 'Fill video window' : 'Fit full image';
  button.setAttribute('aria-pressed', String(fills));
}
