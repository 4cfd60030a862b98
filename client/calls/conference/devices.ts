// Camera and microphone of a conference: opened when its person comes in, switched, and fetched anew when one went away.
import { leaveMicrophone, takeMicrophone, whenMicrophoneIsFree } from '#page/device/microphone.ts';
import { toast } from '#page/drawing/toast.ts';
import { $ } from '../dom.ts';
import { type Kind, sendTrack } from '../link/send-track.ts';
import { STILL_OFF, switchOff } from '../link/switch-off.ts';
import { state } from '../state.ts';
import { firstAvailableConferenceBackground } from './gallery.ts';
import { type Devices, type PrivateCamera, privateConferenceCamera, stopPictures, stopTracks } from './private-camera.ts';
import { sendPicture } from './sent.ts';
import { showOwnCamera, showOwnPicture } from './tiles.ts';

const { conference } = state;

const NAMES = { video: 'Camera', audio: 'Microphone' } as const;
const CANNOT_TELL = 'Person recognition could not start. Camera is off and audio remains active to protect your location.';

export const tracksOf = (stream: MediaStream | undefined, kind: Kind): MediaStreamTrack[] =>
  (stream?.getTracks() ?? []).filter((track) => track.kind === kind);

export function title(button: HTMLElement, words: string, isPressed: boolean): void {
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

/** Those that were opened last. They may wait for their person to come in. */
let latest: PrivateCamera | undefined;
/** Ends what is being opened. To prepare the picture takes long on a slow line, with the camera on. */
let opening: AbortController | undefined;
/** Who has taken the microphone since they were asked for. */
let takenBy = '';

export async function openDevices(devices?: Devices): Promise<PrivateCamera> {
  let opened: PrivateCamera | undefined;
  const own = new AbortController();
  const { signal } = own;
  opening = own;
  latest = undefined;
  takenBy = '';
  const camera = await privateConferenceCamera(
    {
      isTracking: () => conference.tracking,
      background: () => conference.background ?? firstAvailableConferenceBackground(),
      failed: () => signal.aborted || losePicture(opened),
      granted(...streams) {
        const stop = (): void => stopTracks(...streams);
        if (signal.aborted) stop();
        else signal.addEventListener('abort', stop);
      },
      letGo,
    },
    devices,
  );
  if (opening === own) opening = undefined;
  opened = latest = camera;
  // Preparing the picture takes a while, in which they may have begun to speak elsewhere.
  if (takenBy) fallSilent();
  for (const track of camera.rawStream.getTracks()) track.addEventListener('ended', () => lose(track));
  return camera;
}

/** Its person has left before they were in. */
export function endPreparing(): void {
  opening?.abort();
  if (latest) release(latest);
  opening = latest = undefined;
}

export function release({ stream, rawStream, stopRenderer }: Partial<PrivateCamera>): void {
  leaveMicrophone(letGo);
  stopRenderer?.();
  stopTracks(stream, rawStream);
}

function showDevices(): void {
  updateConferenceMediaButtons();
  showOwnPicture();
}

/** The person cannot be told from their room: the picture ends for everybody, and the sound stays. */
function losePicture(camera?: PrivateCamera): void {
  const isShown = !!camera && tracksOf(camera.rawStream, 'video').some((track) => conference.rawStream?.getTracks().includes(track));
  if (camera) stopPictures(camera.stream, camera.rawStream);
  toast(CANNOT_TELL, 'error');
  if (isShown) endPicture();
}

function endPicture(): void {
  conference.stopRenderer?.();
  conference.stopRenderer = conference.wakeRenderer = undefined;
  stopPictures(conference.stream!, conference.rawStream!);
  if (!conference.display) void sendPicture(null);
  showDevices();
}

/** A headset was unplugged, or the browser's permission withdrawn. */
function lose(track: MediaStreamTrack): void {
  const { mesh, stream, rawStream } = conference;
  if (!rawStream?.getTracks().includes(track)) return;
  const kind = track.kind as Kind;
  if (kind === 'video') endPicture();
  else {
    for (const from of [stream, rawStream]) from?.removeTrack(track);
    void sendTrack(mesh, kind, null);
    showDevices();
  }
  toast(`The ${NAMES[kind].toLowerCase()} went away - press its button to switch it on again`, 'error');
}

function letGo(taker: string): void {
  takenBy = taker;
  fallSilent();
}

function fallSilent(): void {
  const { stream, rawStream, display } = conference;
  const streams = [stream, rawStream, latest?.stream, latest?.rawStream];
  const words = switchOff({ streams, display, taker: takenBy, where: 'in this conference' });
  if (!words) return;
  showSwitched();
  toast(words);
  isSilenced = true;
}

/** The microphone was switched off here because its person spoke elsewhere. */
let isSilenced = false;
whenMicrophoneIsFree(() => {
  const isOff = tracksOf(conference.stream, 'audio').every(({ enabled }) => !enabled);
  if (isSilenced && conference.participantId && isOff) toast(STILL_OFF);
  isSilenced = false;
});

function enable(kind: Kind, isOn: boolean): void {
  // Both pictures follow, whichever of them is sent.
  for (const stream of [conference.stream, conference.rawStream]) for (const track of tracksOf(stream, kind)) track.enabled = isOn;
  showSwitched();
}

function showSwitched(): void {
  updateConferenceMediaButtons();
  showOwnCamera();
}

export async function toggleConferenceMedia(kind: Kind): Promise<void> {
  const tracks = tracksOf(conference.stream, kind);
  if (tracks.length === 0) {
    await fetchAnew(kind);
    return;
  }
  const isOn = !tracks.some(({ enabled }) => enabled);
  if (isOn && kind === 'audio') takeMicrophone(letGo, 'taken by a call');
  enable(kind, isOn);
}

/** For each kind, so that a second press while the browser still asks its person changes nothing. */
const fetching = new Set<Kind>();

async function fetchAnew(kind: Kind): Promise<void> {
  const { mesh } = conference;
  if (!mesh || fetching.has(kind)) return;
  fetching.add(kind);
  try {
    const camera = await openDevices({ video: kind === 'video', audio: kind === 'audio' });
    if (mesh.isOver) {
      release(camera);
      return;
    }
    // Where the person could not be told from their room, there was one stream for both.
    if (conference.stream === conference.rawStream) conference.stream = new MediaStream(conference.stream!);
    for (const track of camera.stream.getTracks()) conference.stream!.addTrack(track);
    for (const track of camera.rawStream.getTracks()) conference.rawStream!.addTrack(track);
    if (kind === 'audio') await sendTrack(mesh, kind, camera.rawStream.getAudioTracks()[0] ?? null);
    else {
      Object.assign(conference, { wakeRenderer: camera.wakeRenderer, stopRenderer: camera.stopRenderer });
      const seen = conference.tracking ? camera.stream : camera.rawStream;
      if (!conference.display) await sendPicture(tracksOf(seen, kind)[0] ?? null);
    }
    showDevices();
  } catch {
    toast(`${NAMES[kind]} is not available on this device`, 'error');
  } finally {
    fetching.delete(kind);
  }
}
