// The buttons under the pictures: camera, microphone, screen, recording, framing, and whether one's room is seen.
import { saveToDevice } from '#page/file-data.ts';
import { toast } from '#page/toast.ts';
import { unfinished } from '#windows/unfinished.ts';
import { $ } from '../dom.ts';
import { recordingName } from '../rules/conference.ts';
import { state } from '../state.ts';
import { stopTracks } from './private-camera.ts';
import { cameraStream, sendPicture } from './sent.ts';
import { showOwnCamera, showOwnPicture } from './tiles.ts';

const { conference } = state;

const NAMES = { video: 'Camera', audio: 'Microphone' } as const;
type Kind = keyof typeof NAMES;
const NO_PICTURE = 'Camera is not available';

const tracksOf = (stream: MediaStream | undefined, kind: Kind): MediaStreamTrack[] =>
  (stream?.getTracks() ?? []).filter((track) => track.kind === kind);

function title(button: HTMLElement, words: string, isPressed: boolean): void {
  button.title = words;
  button.ariaLabel = words;
  button.setAttribute('aria-pressed', String(isPressed));
}

export function updateConferenceMediaButtons(): void {
  for (const [button, kind] of [
    [$('#conferenceCamera'), 'video'],
    [$('#conferenceMicrophone'), 'audio'],
  ] as const) {
    const isOn = tracksOf(conference.stream, kind).some(({ enabled, readyState }) => enabled && readyState === 'live');
    title(button, `${NAMES[kind]} ${isOn ? 'on' : 'off'}`, isOn);
  }
}

export function toggleConferenceMedia(kind: Kind): void {
  const tracks = tracksOf(conference.stream, kind);
  if (tracks.length === 0) {
    toast(`${NAMES[kind]} is not available on this device`, 'error');
    return;
  }
  const isOn = !tracks.some(({ enabled }) => enabled);
  // Both pictures follow, whichever of them is sent.
  for (const track of [...tracks, ...(kind === 'video' ? tracksOf(conference.rawStream, kind) : [])]) track.enabled = isOn;
  updateConferenceMediaButtons();
  showOwnCamera();
}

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

function endSharing(): void {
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

const SLICE = 1000;
const LONGEST_WAIT = 3000;
let recorder: MediaRecorder | undefined;
let saved: Promise<void> = Promise.resolve();

function showRecording(isOn: boolean): void {
  const button = $('#conferenceRecord');
  title(button, isOn ? 'Stop recording' : 'Start recording', isOn);
  button.classList.toggle('recording', isOn);
}

export function toggleConferenceRecording(): void {
  if (recorder) {
    recorder.stop();
    return;
  }
  const stream = cameraStream();
  let running: MediaRecorder;
  try {
    if (!stream) throw new Error();
    running = new MediaRecorder(stream);
    running.start(SLICE);
  } catch {
    toast('Recording is not supported by this browser', 'error');
    return;
  }
  const { room } = conference;
  const parts: Blob[] = [];
  recorder = running;
  running.addEventListener('dataavailable', ({ data }) => data.size > 0 && parts.push(data));
  saved = new Promise((resolve) => {
    running.addEventListener('stop', () => {
      recorder = undefined;
      showRecording(false);
      saveToDevice(new Blob(parts, { type: running.mimeType || 'video/webm' }), recordingName(room, new Date()));
      resolve();
    });
  });
  showRecording(true);
}

export function endRecording(): void {
  if (recorder?.state === 'recording') recorder.stop();
}

/** Ends a recording that runs, and waits until its file was handed over. */
export async function saveRecording(): Promise<void> {
  endRecording();
  await Promise.race([saved, new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT))]);
}
unfinished({ finish: saveRecording, isAtRisk: () => recorder !== undefined });

export function toggleConferenceFraming(): void {
  const fills = $('#videoGrid').classList.toggle('fill-video');
  const button = $('#conferenceFraming');
  button.querySelector('span')!.textContent = fills ? 'Fill video window' : 'Fit full image';
  button.setAttribute('aria-pressed', String(fills));
}
