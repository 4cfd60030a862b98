// One camera window for the whole client: it takes a picture or a short film and hands it to whoever opened it. The camera runs only
// while its picture is on the screen.
import './camera.css';
import { leaveMicrophone, takeMicrophone } from '#page/device/microphone.ts';
import { COCKPIT_PART } from '#page/page-flags.ts';
import { follow } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { openChannel, whenSignedOut } from '#windows/channel.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { liftOverAll, raiseLifted } from '#windows/floating/lifted-dialog.ts';
import { outermostPage } from '#windows/frames.ts';
import { inUse, isKeyboardElsewhere } from '#windows/keyboard/keyboard.ts';
import { showBeside } from '#windows/keyboard/writing-on.ts';
import { bareType, clock, fullScreen, MAX_SECONDS, popupBox, videoType } from '../rules/camera.ts';
import type { CameraOptions } from '../services.ts';

declare global {
  interface Window {
    /** Of the office desk: takes the picture with the camera of its wall. */
    zuntWallCamera?(task: Pick<CameraOptions, 'toast' | 'photoOnly' | 'video' | 'use'>): unknown;
  }
}

const FRAME: MediaTrackConstraints = { width: { ideal: 1920 }, height: { ideal: 1080 } };
const PHOTO_QUALITY = 0.85;
const VIDEO_BITRATE = 800_000;

function takenByOffice({ toast, use, photoOnly = false, video = false, over }: CameraOptions): boolean {
  const isColumn = COCKPIT_PART || document.documentElement.classList.contains('cockpit');
  if (over || !isColumn || window === window.parent) return false;
  let wall: Window['zuntWallCamera'];
  try {
    wall = window.parent.zuntWallCamera;
  } catch {
    return false;
  }
  if (!wall) return false;
  // A file of another page ends with that page.
  wall({ toast, photoOnly, video, use: (file) => use(new File([file], file.name, { type: file.type })) });
  return true;
}

export async function openCamera(options: CameraOptions): Promise<void> {
  if (takenByOffice(options)) return;
  if (!navigator.mediaDevices?.getUserMedia) {
    options.toast('This device gives the ZUVEdizuz no camera', 'error');
    return;
  }
  if (!shown?.isConnected) showCamera(options);
}

/** It may stand in an outer page. */
let shown: HTMLElement | undefined;

function showCamera({ toast, use, photoOnly = false, video = false, recipient, over }: CameraOptions): void {
  let opener = inUse();
  // In a panel of the desk it would film unseen once another panel lies over that.
  const page = over || !window.zuntWindowFrame ? window : outermostPage();
  const isLifted = page !== window;
  const isFull = !over && fullScreen(navigator.userAgent, navigator.platform, navigator.maxTouchPoints, page.innerWidth);
  const isPopup = !over && !isFull;

  let stream: MediaStream | undefined;
  let facing: 'user' | 'environment' = photoOnly ? 'environment' : 'user';
  let isVideo = video && !photoOnly;
  let recorder: MediaRecorder | undefined;
  let ticking: ReturnType<typeof setInterval> | undefined;
  let taken: File | undefined;
  let shownAddress = '';
  let request = 0;
  const open = new AbortController();
  const { signal } = open;

  const live = h('video', { class: 'zunt-cam-live', autoplay: true, playsinline: true });
  live.muted = true;
  const photo = h('img', { alt: 'The photo taken', hidden: true, draggable: 'false' });
  const film = h('video', { controls: true, playsinline: true, hidden: true });
  const flip = cameraButton('i-refresh-cw', 'Front or back camera', 'zunt-cam-flip', switchCamera);
  flip.hidden = true;
  const time = h('span', { class: 'zunt-cam-time number', role: 'timer', hidden: true });
  const modes = [false, true].map((isFilm) =>
    h('button', { type: 'button', onclick: () => recorder || setMode(isFilm) }, isFilm ? 'Video' : 'Photo'),
  );
  const shutter = h('button', { class: 'zunt-cam-shutter', type: 'button', onclick: press });
  const bar = h(
    'div',
    { class: 'zunt-cam-bar' },
    h('div', { class: 'segments', role: 'group', 'aria-label': 'Photo or video', hidden: photoOnly }, modes),
    shutter,
  );
  const useButton = h('button', { class: 'button primary', type: 'button', onclick: accept }, 'Use');
  const after = h(
    'div',
    { class: 'zunt-cam-after', hidden: true },
    !!recipient && h('span', { class: 'zunt-cam-for' }, `For ${recipient}`),
    h('button', { class: 'button', type: 'button', onclick: retake }, 'Retake'),
    useButton,
  );
  const dialog = h(
    'dialog',
    { class: `zunt-cam${over ? ' is-over' : isPopup ? ' is-popup' : ''}`, tabindex: -1, 'aria-label': 'Camera' },
    ...[live, photo, film, cameraButton('i-x', 'Close', 'zunt-cam-close', close), flip, time, bar, after],
  );

  setMode(isVideo);
  film.addEventListener('error', () => {
    // A device that was slow to begin gives a film without a single picture.
    if (!taken || film.error?.code !== MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED) return;
    toast('Nothing was recorded. Try again.', 'error');
    retake();
  });
  live.addEventListener('resize', shape);
  live.addEventListener('loadedmetadata', shape);
  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    close();
  });
  // Escape is for the camera alone, whatever else is open below it.
  const leaveByKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    close();
  };
  for (const { document } of new Set([window, page])) document.addEventListener('keydown', leaveByKey, { capture: true, signal });
  whenSignedOut(close, { signal });
  signal.addEventListener('abort', unfinished({ isAtRisk: () => !!(recorder || taken) }));
  openChannel('zunt-call-entered').hear(giveWay, { signal });
  document.addEventListener('visibilitychange', followPage, { signal });
  // A key that is held takes no picture and uses it unseen.
  dialog.addEventListener('keydown', (event) => event.repeat && event.key === 'Enter' && event.preventDefault());
  if (isPopup) dialog.addEventListener('pointerdown', drag);
  if (over) {
    addEventListener('resize', shape, { signal });
    shape();
  }
  document.body.append(dialog);
  shown = dialog;
  const isFree = showBeside(dialog);
  // Nobody is filmed unseen.
  if (isLifted) liftOverAll(dialog);
  let forgetStep = (): void => {};
  waitForBack();
  // Whoever has written on since they asked takes no picture with a space. Behind a full screen nobody sees what they write.
  if (isFree) shutter.focus();
  else if (isFull) dialog.focus();
  void start();

  function waitForBack(): void {
    forgetStep = letBackUndo(stepBack);
  }
  /** A film that runs ends, what was taken gives way to the camera once that is meant, and only then it closes. */
  function stepBack(): void {
    if (!recorder && !taken) {
      close();
      return;
    }
    waitForBack();
    if (recorder) recorder.stop();
    else if (confirm(`Discard this ${taken!.type.startsWith('image/') ? 'photo' : 'video'}?`)) retake();
  }

  /** In whichever window, its person comes into a call, and is seen there. A film ends as the call takes the microphone. */
  function giveWay(): void {
    if (recorder || taken) return;
    // The keyboard is in the call.
    opener = undefined;
    close();
  }

  /** Behind another tab nobody sees that they are filmed. A film that is being taken ends by itself. */
  function followPage(): void {
    if (recorder || taken) return;
    if (!document.hidden) {
      void start();
      return;
    }
    request += 1;
    stopStream();
  }

  function stopStream(): void {
    for (const track of stream?.getTracks() ?? []) track.stop();
    stream = undefined;
    live.srcObject = null;
  }

  async function start(): Promise<void> {
    stopStream();
    request += 1;
    const wanted = request;
    let answer: MediaStream;
    try {
      answer = await navigator.mediaDevices.getUserMedia({ video: { ...FRAME, facingMode: facing }, audio: !photoOnly });
    } catch (failure) {
      if (wanted !== request || signal.aborted) return;
      close();
      // A browser that remembers a refusal doesn't ask again, and nothing else would be seen.
      const isRefused = /NotAllowed|Security/.test((failure as Error).name);
      const devices = photoOnly ? 'the camera' : 'camera and microphone';
      toast(isRefused ? `Allow ${devices} for ZUNT Land to take a picture` : 'The camera could not start', 'error');
      return;
    }
    if (wanted !== request || signal.aborted) {
      for (const track of answer.getTracks()) track.stop();
      return;
    }
    stream = answer;
    live.srcObject = answer;
    live.play().catch(() => {});
    const devices = await navigator.mediaDevices.enumerateDevices().catch(() => []);
    if (wanted !== request || signal.aborted || recorder || taken) return;
    flip.hidden = devices.filter(({ kind }) => kind === 'videoinput').length < 2;
  }

  function shape(): void {
    const isShaped = live.videoWidth > 0;
    const box = over
      ? over()
      : isPopup && isShaped
        ? popupBox(live.videoWidth / live.videoHeight, page.innerWidth, page.innerHeight)
        : undefined;
    if (!box) return;
    const { style } = dialog;
    if (over) style.margin = '0';
    style.width = `${box.width}px`;
    style.height = `${box.height}px`;
    if (dialog.dataset.moved !== undefined) return;
    style.left = `${box.left}px`;
    style.top = `${box.top}px`;
  }

  function setMode(isFilm: boolean): void {
    isVideo = isFilm;
    modes.forEach((button, place) => {
      button.setAttribute('aria-pressed', String((place === 1) === isFilm));
    });
    dialog.classList.toggle('is-video', isFilm);
    shutter.ariaLabel = isFilm ? 'Record a video' : 'Take a photo';
  }

  function switchCamera(): void {
    if (recorder) return;
    facing = facing === 'user' ? 'environment' : 'user';
    void start();
  }

  function press(): void {
    if (!isVideo) takePhoto();
    else if (recorder) recorder.stop();
    else record();
  }

  function takePhoto(): void {
    const { videoWidth: width, videoHeight: height } = live;
    if (!stream || !width || !height) return;
    const canvas = h('canvas', { width, height });
    canvas.getContext('2d')!.drawImage(live, 0, 0, width, height);
    const from = stream;
    canvas.toBlob((picture) => picture && from === stream && show(picture, `photo-${Date.now()}.jpg`), 'image/jpeg', PHOTO_QUALITY);
  }

  function record(): void {
    if (!stream) return;
    // A photo needs no sound: who takes one during a call is still heard there.
    takeMicrophone(letGo);
    const mimeType = videoType((type) => MediaRecorder.isTypeSupported(type));
    const parts: Blob[] = [];
    let running: MediaRecorder;
    try {
      running = new MediaRecorder(stream, { ...(mimeType && { mimeType }), videoBitsPerSecond: VIDEO_BITRATE });
      running.start();
    } catch {
      toast('This device cannot record a video here', 'error');
      return;
    }
    recorder = running;
    running.ondataavailable = ({ data }) => data.size > 0 && parts.push(data);
    running.onstop = () => {
      stopRecording();
      const type = bareType(running.mimeType || mimeType || 'video/webm');
      show(new Blob(parts, { type }), `video-${Date.now()}.${/mp4/i.test(type) ? 'mp4' : 'webm'}`);
    };
    const began = performance.now();
    dialog.classList.add('is-recording');
    flip.hidden = true;
    shutter.ariaLabel = 'Stop recording';
    time.textContent = clock(0);
    time.hidden = false;
    ticking = setInterval(() => {
      const seconds = (performance.now() - began) / 1000;
      time.textContent = clock(seconds);
      if (seconds >= MAX_SECONDS && running.state === 'recording') running.stop();
    }, 250);
  }

  function letGo(): void {
    recorder?.stop();
  }

  function stopRecording(): void {
    recorder = undefined;
    leaveMicrophone(letGo);
    clearInterval(ticking);
    dialog.classList.remove('is-recording');
    time.hidden = true;
  }

  function show(data: Blob, name: string): void {
    if (signal.aborted) return;
    taken = new File([data], name, { type: data.type });
    shownAddress = URL.createObjectURL(taken);
    const place = data.type.startsWith('image/') ? photo : film;
    place.src = shownAddress;
    place.hidden = false;
    live.hidden = true;
    flip.hidden = true;
    stopStream();
    // Nobody is filmed now. A call that is accepted lies over it until it ends.
    raiseLifted(dialog);
    const isHere = !isKeyboardElsewhere(dialog);
    bar.hidden = true;
    after.hidden = false;
    if (isHere) useButton.focus();
  }

  function forgetTaken(): void {
    taken = undefined;
    for (const place of [photo, film]) {
      place.removeAttribute('src');
      place.hidden = true;
    }
    film.load();
    URL.revokeObjectURL(shownAddress);
  }

  function retake(): void {
    forgetTaken();
    live.hidden = false;
    bar.hidden = false;
    after.hidden = true;
    if (isLifted) liftOverAll(dialog);
    setMode(isVideo);
    void start();
    shutter.focus();
  }

  function accept(): void {
    const file = taken;
    close();
    if (file) use(file);
  }

  function close(): void {
    if (signal.aborted) return;
    open.abort();
    if (recorder) {
      recorder.onstop = null;
      if (recorder.state !== 'inactive') recorder.stop();
      stopRecording();
    }
    stopStream();
    forgetTaken();
    const isHere = !isKeyboardElsewhere(dialog);
    dialog.close();
    dialog.remove();
    forgetStep();
    if (isHere && opener?.isConnected) opener.focus();
  }

  function drag(event: PointerEvent): void {
    const target = event.target as Element;
    if (event.button !== 0 || target.closest('button') || target === film) return;
    event.preventDefault();
    const { left, top, width, height } = dialog.getBoundingClientRect();
    dialog.classList.add('is-moving');
    follow(event, dialog, {
      move({ x, y }) {
        dialog.dataset.moved = '';
        dialog.style.left = `${Math.max(0, Math.min(left + x, page.innerWidth - width))}px`;
        dialog.style.top = `${Math.max(0, Math.min(top + y, page.innerHeight - height))}px`;
      },
      end: () => dialog.classList.remove('is-moving'),
    });
  }
}

const cameraButton = (symbol: Parameters<typeof icon>[0], name: string, kind: string, onclick: () => void): HTMLButtonElement =>
  h('button', { class: `zunt-cam-button ${kind}`, type: 'button', title: name, 'aria-label': name, onclick }, icon(symbol));
