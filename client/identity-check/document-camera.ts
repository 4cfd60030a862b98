// Takes the pictures of an identity document by itself, as soon as each side lies still in the frame.
import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { CaptureCancelled, openBioCamera } from './bio/preview.ts';
import { isOtherSide, type Look, SCANNED_SIDES, type Sight, sightOf } from './rules/document-scan.ts';

interface CameraPanel {
  host: HTMLElement;
  /** The kind of document. */
  type: string;
  submit(files: File[]): Promise<unknown>;
}

const LOOK_EVERY = 150;
/** So many looks in a row must find it still. */
const STILL_LOOKS = 5;
const SHOWN_MS = 700;
const LOOKED_AT = { width: 240, height: 160 };
/** The drawn frame with what lies close around it. */
const WITH_AROUND = 1.16;
const CAMERA: MediaTrackConstraints = { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } };
const HINTS: Readonly<Record<Exclude<Sight, 'still'> | 'taken', string>> = {
  moving: 'hold it still',
  dark: 'it needs more light',
  away: 'all of it, or press “Take it now”',
  blurred: 'it is not sharp yet',
  taken: 'turn it over',
};

const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));

/** Opens at once. The function that it gives closes it. */
export function startCameraPanel({ host, type, submit }: CameraPanel): () => void {
  const video = h('video', { playsinline: true });
  video.muted = true;
  const cue = h('p', { role: 'status' });
  let isWanted = false;
  const shutter = h(
    'button',
    {
      class: 'button',
      type: 'button',
      onclick: () => {
        isWanted = true;
      },
    },
    'Take it now',
  );
  const edge = h('span', { class: 'kyc-scan-edge' });
  const frame = h('div', { class: 'kyc-face kyc-scan' }, video, edge, cue, shutter);
  host.append(frame);
  const preview = openBioCamera({ frame, video, cue }, CAMERA);

  async function lookAt(side: string, taken: Look | undefined): Promise<Look> {
    let before: Look | undefined;
    let still = 0;
    isWanted = false;
    for (;;) {
      const look = lookOf(video, edge);
      if (isWanted) return look;
      const sight = isOtherSide(look, taken) ? sightOf(look, before) : 'taken';
      still = sight === 'still' ? still + 1 : 0;
      if (still >= STILL_LOOKS) return look;
      const hint = sight === 'still' ? 'keep still…' : HINTS[sight];
      const words = `Lay ${side} into the frame: ${hint}`;
      if (cue.textContent !== words) cue.textContent = words;
      before = look;
      await preview.waitFor(pause(LOOK_EVERY));
    }
  }

  async function scan(): Promise<File[]> {
    await preview.ready;
    const files: File[] = [];
    let taken: Look | undefined;
    for (const side of SCANNED_SIDES[type] ?? []) {
      taken = await lookAt(side, taken);
      files.push(await preview.waitFor(pictureOf(video, `${type}-${files.length + 1}.jpg`)));
      cue.textContent = '✓';
      await preview.waitFor(pause(SHOWN_MS));
    }
    return files;
  }

  void (async () => {
    try {
      const files = await scan();
      preview.close();
      await submit(files);
    } catch (failure) {
      if (failure instanceof CaptureCancelled) return;
      const isRefused = (failure as Error).name === 'NotAllowedError';
      toast(isRefused ? 'The camera was not allowed. Choose files instead.' : 'The camera could not start', 'error');
    } finally {
      preview.close();
      frame.remove();
    }
  })();
  return preview.close;
}

function lookOf(video: HTMLVideoElement, edge: HTMLElement): Look {
  const [seen, wanted] = [video.getBoundingClientRect(), edge.getBoundingClientRect()];
  // The picture fills its box, and is cut off at two sides.
  const scale = Math.max(seen.width / video.videoWidth, seen.height / video.videoHeight);
  const [across, down] = [(wanted.width * WITH_AROUND) / scale, (wanted.height * WITH_AROUND) / scale];
  const left = (video.videoWidth - across) / 2 + (wanted.left + wanted.right - seen.left - seen.right) / 2 / scale;
  const top = (video.videoHeight - down) / 2 + (wanted.top + wanted.bottom - seen.top - seen.bottom) / 2 / scale;
  const { width, height } = LOOKED_AT;
  const drawing = h('canvas', { width, height }).getContext('2d')!;
  drawing.drawImage(video, left, top, across, down, 0, 0, width, height);
  const { data } = drawing.getImageData(0, 0, width, height);
  const greys = Uint8Array.from({ length: width * height }, (_, at) => (data[at * 4]! + data[at * 4 + 1]! + data[at * 4 + 2]!) / 3);
  return { greys, width, shape: across / down };
}

function pictureOf(video: HTMLVideoElement, name: string): Promise<File> {
  const canvas = h('canvas', { width: video.videoWidth, height: video.videoHeight });
  canvas.getContext('2d')!.drawImage(video, 0, 0);
  return new Promise((resolve, reject) =>
    canvas.toBlob(
      (picture) => (picture ? resolve(new File([picture], name, { type: 'image/jpeg' })) : reject(new Error('No picture'))),
      'image/jpeg',
      0.92,
    ),
  );
}
