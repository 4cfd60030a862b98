// Camera and microphone: what is wished before joining, and what is switched, added and swapped during the call.
import { leaveMicrophone, takeMicrophone, whenMicrophoneIsFree } from '#page/device/microphone.ts';
import { type Kind, sendTrack } from '../link/send-track.ts';
import { STILL_OFF, saysElsewhere, switchOff } from '../link/switch-off.ts';
import { call, inputs } from './call.ts';
import { $ } from './dom.ts';
import { notice, noticeNext, noticeSays } from './notice.ts';
import { ownTile, showOwn } from './tiles.ts';

const CAMERA: MediaTrackConstraints = { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 24 } };
const MICROPHONE: MediaTrackConstraints = { echoCancellation: true, noiseSuppression: true, autoGainControl: true };
const NAMES = { audio: 'microphone', video: 'camera' } as const;

const wanted = { video: !inputs.isPrivateChat, audio: !inputs.isPrivateChat };
const onOff = (name: string, isOn: boolean): string => `${name} ${isOn ? 'on' : 'off'}`;

function showWanted(): void {
  for (const [button, kind, name] of [
    [$('#guestCamera'), 'video', 'Camera'],
    [$('#guestMicrophone'), 'audio', 'Microphone'],
  ] as const) {
    button.setAttribute('aria-pressed', String(wanted[kind]));
    button.querySelector('span')!.textContent = onOff(name, wanted[kind]);
  }
}

export function bindWantedDevices(): void {
  const flip = (kind: Kind) => (): void => {
    wanted[kind] = !wanted[kind];
    showWanted();
    // The join may be under way, with the devices open.
    switchTracks(kind, wanted[kind]);
  };
  $('#guestCamera').addEventListener('click', flip('video'));
  $('#guestMicrophone').addEventListener('click', flip('audio'));
  showWanted();
}

export function wantDevices({ video = wanted.video, audio = wanted.audio }: Partial<typeof wanted>): void {
  Object.assign(wanted, { video, audio });
  showWanted();
}

/** Who has taken the microphone since the last devices were asked for. */
let takenBy = '';

async function capture(kinds: { video: boolean; audio: boolean }): Promise<MediaStream> {
  takenBy = '';
  if (kinds.audio) takeMicrophone(letGo, 'taken by a call');
  const stream = await navigator.mediaDevices.getUserMedia({ video: kinds.video && CAMERA, audio: kinds.audio && MICROPHONE });
  for (const track of stream.getTracks()) track.addEventListener('ended', () => void lose(track));
  // The browser may have asked its person for so long that they speak elsewhere by now.
  if (takenBy) fallSilent(stream);
  return stream;
}

function letGo(taker: string): void {
  takenBy = taker;
  fallSilent(call.stream);
}

function fallSilent(stream: MediaStream): void {
  const { display } = call;
  const words = switchOff({ streams: [stream], display, taker: takenBy, where: 'here' });
  if (!words) return;
  updateDeviceButtons();
  notice(words, { stays: true });
  // The end of a shared screen loads the page again.
  if (display && !display.active) noticeNext(words);
}

whenMicrophoneIsFree(() => {
  if (saysElsewhere(noticeSays)) notice(tracksOf('audio').some(({ enabled }) => enabled) ? '' : STILL_OFF, { stays: true });
});

/** A headset was unplugged, or the browser's permission withdrawn. */
async function lose(track: MediaStreamTrack): Promise<void> {
  if (!call.stream.getTracks().includes(track)) return;
  const kind = track.kind as Kind;
  call.stream.removeTrack(track);
  updateDeviceButtons();
  notice(`The ${NAMES[kind]} went away - press its button to switch it on again`, { stays: true });
  if (kind === 'audio' || !call.display) await sendTrack(call.mesh, kind, null);
}

/** What was wished when the devices were asked for. */
let asked = { ...wanted };

/** Camera and microphone as wished, else the microphone alone, else nothing: one can always see and hear the others. */
export async function standardConferenceStream(): Promise<MediaStream> {
  asked = { ...wanted };
  const tries = [{ ...wanted }, ...(wanted.video && wanted.audio ? [{ video: false, audio: true }] : [])].filter(
    ({ video, audio }) => video || audio,
  );
  for (const [place, kinds] of tries.entries()) {
    try {
      const stream = await capture(kinds);
      // The browser may have asked its person for long, who has switched something off meanwhile.
      for (const track of stream.getTracks()) if (!wanted[track.kind as Kind]) track.enabled = false;
      if (place > 0) notice('The camera is not available - you join with your microphone');
      return stream;
    } catch {
      // The next try asks for less, unless its person has declined meanwhile.
      if (call.isLeaving) return new MediaStream();
    }
  }
  if (tries.length > 0) notice('Camera and microphone are not available - you join to see and hear the others');
  return new MediaStream();
}

const tracksOf = (kind: Kind): MediaStreamTrack[] => call.stream.getTracks().filter((track) => track.kind === kind);

function switchTracks(kind: Kind, isOn: boolean): void {
  const tracks = tracksOf(kind);
  if (kind === 'audio' && isOn && tracks.length > 0) takeMicrophone(letGo, 'taken by a call');
  for (const track of tracks) track.enabled = isOn;
}

export function updateDeviceButtons(): void {
  for (const [button, kind, name] of [
    [$('#microphone'), 'audio', 'Microphone'],
    [$('#camera'), 'video', 'Camera'],
  ] as const) {
    const isOn = tracksOf(kind).some(({ enabled }) => enabled);
    const label = onOff(name, isOn);
    button.setAttribute('aria-pressed', String(isOn));
    button.setAttribute('aria-label', label);
    button.title = label;
  }
  ownTile()?.classList.toggle('off', !tracksOf('video').some(({ enabled }) => enabled));
}

export async function toggleDevice(kind: Kind): Promise<void> {
  const tracks = tracksOf(kind);
  if (tracks.length === 0) await addDevice(kind);
  else {
    const isOn = tracks.some(({ enabled }) => enabled);
    // What it said of a device that was off.
    if (!isOn) notice('');
    switchTracks(kind, !isOn);
  }
  updateDeviceButtons();
}

/** For each kind, so that a second press while the browser still asks its person changes nothing. */
const adding = new Set<Kind>();

/** Brings in a device that was left off or refused at joining. */
async function addDevice(kind: Kind): Promise<void> {
  const { mesh } = call;
  if (!mesh || adding.has(kind)) return;
  adding.add(kind);
  notice('');
  try {
    const stream = await capture({ video: kind === 'video', audio: kind === 'audio' });
    const track = stream.getTracks()[0]!;
    if (mesh.isOver) {
      track.stop();
      return;
    }
    call.stream.addTrack(track);
    // A shared screen stays.
    if (kind === 'video' && call.display) return;
    if (!call.display) showOwn(call.stream);
    await sendTrack(mesh, kind, track);
  } catch {
    notice(`The ${NAMES[kind]} is not available`);
  } finally {
    adding.delete(kind);
  }
}

/** What was switched on while the call joined, when the devices had been asked for without it. */
export async function addLateDevices(): Promise<void> {
  for (const kind of ['audio', 'video'] as const) if (wanted[kind] && !asked[kind] && tracksOf(kind).length === 0) await addDevice(kind);
  updateDeviceButtons();
}

let facing: 'user' | 'environment' = 'user';

async function openCamera(side: typeof facing): Promise<MediaStreamTrack> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { ...CAMERA, facingMode: { exact: side } } });
  const track = stream.getVideoTracks()[0]!;
  track.addEventListener('ended', () => void lose(track));
  facing = side;
  return track;
}

/** Gives nothing where the camera that is on stays. */
async function otherCamera(old: MediaStreamTrack): Promise<MediaStreamTrack | undefined> {
  const other = facing === 'user' ? 'environment' : 'user';
  try {
    return await openCamera(other).catch((failure: Error) => {
      if (failure.name !== 'NotReadableError') throw failure;
      // Many phones open one camera at a time.
      old.stop();
      return openCamera(other);
    });
  } catch {
    notice('The other camera is not available');
    return old.readyState === 'live' ? undefined : openCamera(facing);
  }
}

/** Swaps the camera at the front for the one at the back. */
export async function flipCamera(): Promise<void> {
  const [old] = tracksOf('video');
  const { mesh } = call;
  if (!old || !mesh) {
    notice('The camera is off');
    return;
  }
  if (adding.has('video')) return;
  adding.add('video');
  const track = await otherCamera(old)
    .catch(() => void lose(old))
    .finally(() => adding.delete('video'));
  if (!track) return;
  if (mesh.isOver || call.isLeaving) {
    track.stop();
    return;
  }
  track.enabled = old.enabled;
  call.stream.removeTrack(old);
  call.stream.addTrack(track);
  old.stop();
  if (call.display) return;
  await sendTrack(mesh, 'video', track);
  showOwn(call.stream);
  ownTile()?.classList.toggle('rear', facing === 'environment');
}

export async function offerFlip(): Promise<void> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices();
    $('#flip').hidden = devices.filter(({ kind }) => kind === 'videoinput').length < 2;
  } catch {
    $('#flip').hidden = true;
  }
}

/** Lets go of every camera and microphone, and of the screen; also of those that are still being asked for. */
export function stopMedia(): void {
  call.isLeaving = true;
  leaveMicrophone(letGo);
  for (const stream of [call.stream, call.display]) for (const track of stream?.getTracks() ?? []) track.stop();
}
