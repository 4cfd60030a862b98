// The camera of a bio scan or a document. It goes off the moment nobody can see its picture any more, and whatever waits for it gives up.
import { h } from '#ui/h.ts';
import { isInSight } from '#ui/in-sight.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';

export class CaptureCancelled extends Error {
  override name = 'CaptureCancelled';
  constructor() {
    super('Biometric capture cancelled');
  }
}

export interface BioPreview {
  /** Once the picture plays. */
  ready: Promise<MediaStream>;
  close(): void;
  /** Fails as cancelled when the preview has closed. */
  assertActive(): void;
  /** Waits for something else, but fails as cancelled the moment the preview closes. */
  waitFor<Result>(pending: Promise<Result>): Promise<Result>;
}

export interface CameraBox {
  frame: HTMLElement;
  video: HTMLVideoElement;
  cue: HTMLElement;
}

const FACE: MediaTrackConstraints = { facingMode: 'user', width: { ideal: 960 }, height: { ideal: 720 } };

const COVERED_CHECK_MS = 400;

export function openBioCamera({ frame, video, cue }: CameraBox, wanted = FACE): BioPreview {
  const ended = new AbortController();
  const { signal } = ended;
  const cancelled = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(new CaptureCancelled())));
  cancelled.catch(() => {});
  let stream: MediaStream | undefined;
  const stop = (camera: MediaStream | undefined): void => {
    for (const track of camera?.getTracks() ?? []) track.stop();
  };
  const cancel = h('button', { class: 'button', type: 'button', onclick: close }, 'Cancel capture');
  frame.hidden = false;
  frame.append(cancel);
  cue.textContent = 'Opening camera…';
  // Its size changes when it, or anything around it, is hidden or taken away, and when somebody turns their phone.
  const seen = new ResizeObserver(() => (frame.checkVisibility() ? frame.scrollIntoView({ block: 'nearest' }) : close()));
  seen.observe(frame);
  document.addEventListener('visibilitychange', () => document.hidden && close(), { signal });
  addEventListener('pagehide', close, { signal });
  signal.addEventListener('abort', letBackUndo(close));
  // A window that is only dragged across it leaves it on. Another tab may have been chosen before it opened.
  let wasCovered = false;
  const covered = setInterval(() => {
    const isNow = document.hidden || !isInSight(frame);
    if (wasCovered && isNow) close();
    wasCovered = isNow;
  }, COVERED_CHECK_MS);

  function close(): void {
    if (signal.aborted) return;
    ended.abort();
    seen.disconnect();
    clearInterval(covered);
    stop(stream);
    video.srcObject = null;
    frame.hidden = true;
    cue.textContent = '';
    cancel.remove();
  }

  async function open(): Promise<MediaStream> {
    const camera = await navigator.mediaDevices.getUserMedia({ video: wanted, audio: false });
    if (signal.aborted) {
      stop(camera);
      throw new CaptureCancelled();
    }
    stream = camera;
    for (const track of camera.getTracks()) track.addEventListener('ended', close, { signal });
    video.srcObject = camera;
    await video.play();
    return camera;
  }
  const ready = Promise.race([cancelled, open()]);
  ready.catch(close);

  return {
    ready,
    close,
    assertActive() {
      if (signal.aborted) throw new CaptureCancelled();
    },
    waitFor: (pending) => Promise.race([cancelled, pending]),
  };
}
