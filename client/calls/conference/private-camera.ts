// The camera with the person cut out, over a picture of their choice. A mask is only ever laid on the very picture that it was made from:
// pictures wait until the next mask is there, and those between two masks show what both say is the person. So nothing of the room is seen
// at the edge of somebody who moves.
import { takeMicrophone } from '#page/device/microphone.ts';
import { steadyPause } from '#page/waiting/steady-pause.ts';
import { h } from '#ui/h.ts';
import { backgroundScale, type Size } from '../rules/conference.ts';
import { drawInterior, drawPerson } from '../rules/masks.ts';
import { type Mask, openSegmenter, type Segmenter } from './segmenter.ts';

export interface PrivateCamera {
  /** The person over the background, with the sound; the sound alone where the person cannot be told from their room. */
  stream: MediaStream;
  /** As the camera and microphone give it. */
  rawStream: MediaStream;
  wakeRenderer?(): void;
  stopRenderer?(): void;
}

interface CameraWishes {
  isTracking(): boolean;
  background(): ImageBitmap | HTMLImageElement | undefined;
  /** The person cannot be told from their room any more, or never could. */
  failed(): void;
  /** These run from now on, also while the picture is still being prepared. */
  granted?(...streams: MediaStream[]): void;
  /** Another part of the site, or another call, has the microphone now. */
  letGo(taker: string): void;
}

/** What is opened of the two. */
export interface Devices {
  video: boolean;
  audio: boolean;
}

const CAMERA: MediaTrackConstraints = {
  width: { ideal: 1280 },
  height: { ideal: 720 },
  frameRate: { min: 15, ideal: 30, max: 30 },
  facingMode: 'user',
};
const MICROPHONE: MediaTrackConstraints = { echoCancellation: true, noiseSuppression: true, autoGainControl: true };
const WIDEST = 960;
const SEEN_WIDTH = 384;
const LOOK_EVERY = 80;
const RATE = 30;
/** Pictures that wait for their mask; a device that is too slow for as many shows fewer a second. */
const MOST_WAITING = 12;
const OUT_OF_THE_WAY = 'position:fixed;top:0;left:0;width:1px;height:1px;opacity:0;pointer-events:none';
const MOST_STEPS = 10;
const SMALLER = 4;
const HIDDEN_PAUSE = 1000 / 15;

interface Surface {
  canvas: HTMLCanvasElement;
  drawing: CanvasRenderingContext2D;
}
const surface = ({ width, height }: Size, options?: CanvasRenderingContext2DSettings): Surface => {
  const canvas = h('canvas', { width, height });
  return { canvas, drawing: canvas.getContext('2d', options)! };
};

/** Older Safari draws without blurs and shadows. */
const softly = (drawing: CanvasRenderingContext2D, filter: string): boolean => {
  if (!('filter' in drawing)) return false;
  drawing.filter = filter;
  return true;
};

export function stopTracks(...streams: (MediaStream | undefined)[]): void {
  for (const stream of streams) for (const track of stream?.getTracks() ?? []) track.stop();
}

/** Ends the picture and leaves the sound. */
export function stopPictures(...streams: MediaStream[]): void {
  for (const stream of streams)
    for (const track of stream.getVideoTracks()) {
      track.stop();
      stream.removeTrack(track);
    }
}

/** Fails only when there is no camera or microphone. */
export async function privateConferenceCamera(
  wishes: CameraWishes,
  { video, audio }: Devices = { video: true, audio: true },
): Promise<PrivateCamera> {
  if (audio) takeMicrophone(wishes.letGo, 'taken by a call');
  const rawStream = await navigator.mediaDevices.getUserMedia({ video: video && CAMERA, audio: audio && MICROPHONE });
  if (!video) return { stream: new MediaStream(rawStream), rawStream };
  // The camera's picture for the segmenter goes on while what is sent of it is switched off.
  const source = rawStream.getVideoTracks()[0]!.clone();
  wishes.granted?.(rawStream, new MediaStream([source]));
  try {
    const renderer = await startRenderer(source, wishes);
    return {
      stream: new MediaStream([...renderer.output.getVideoTracks(), ...rawStream.getAudioTracks()]),
      rawStream,
      wakeRenderer: renderer.wake,
      stopRenderer: renderer.stop,
    };
  } catch {
    source.stop();
    stopPictures(rawStream);
    wishes.failed();
    return { stream: rawStream, rawStream };
  }
}

async function startRenderer(source: MediaStreamTrack, { isTracking, background, failed }: CameraWishes) {
  // A browser gives the pictures of a video that stands nowhere only now and then.
  const video = h('video', { playsinline: true, 'aria-hidden': 'true', tabindex: -1, style: OUT_OF_THE_WAY });
  document.body.append(video);
  video.muted = true;
  video.srcObject = new MediaStream([source]);
  let segmenter: Segmenter | undefined;
  try {
    await video.play();
    const camera = { width: video.videoWidth || 1280, height: video.videoHeight || 720 };
    const sized = (width: number): Size => ({ width, height: Math.round((width * camera.height) / camera.width) });
    const size = sized(Math.min(camera.width, WIDEST));
    const seen = surface(sized(SEEN_WIDTH), { alpha: false });
    segmenter = await openSegmenter(seen.canvas.width, seen.canvas.height);
    return render(video, { source, size, seen, segmenter, isTracking, background, failed });
  } catch (failure) {
    segmenter?.close();
    video.remove();
    throw failure;
  }
}

interface Rendering extends Omit<CameraWishes, 'letGo'> {
  source: MediaStreamTrack;
  size: Size;
  seen: Surface;
  segmenter: Segmenter;
}

/** A picture of the camera, and the masks that say what of it may be seen. */
interface Ready {
  picture: Surface;
  masks: Surface[];
}

function render(video: HTMLVideoElement, { source, size, seen, segmenter, isTracking, background, failed }: Rendering) {
  const { width, height } = size;
  const output = surface(size, { alpha: false });
  const clean = surface(size);
  const portrait = surface(size);
  const small = surface({ width: Math.ceil(width / SMALLER), height: Math.ceil(height / SMALLER) });
  const free: Surface[] = [];
  let made = 0;
  let waiting: Surface[] = [];
  let ready: Ready[] = [];
  /** Three in turn: the last two are looked at while the next is written. */
  let interiors: Surface[] = [];
  let person: Surface | undefined;
  let pixels: ImageData | undefined;
  let steady = new Float32Array();
  let latest: Mask | undefined;
  let isLooking = false;
  let lookedAt = 0;
  let composedAt = 0;
  /** Only the call asked for last counts. */
  let scheduled = 0;
  let isStopped = false;
  /** Counts how often tracking began: a mask of an earlier time is for a picture that is gone. */
  let turn = 0;

  const release = (pictures: readonly Surface[]): void => void free.push(...pictures);

  function schedule(): void {
    if (isStopped || !isTracking()) return;
    scheduled += 1;
    const mine = scheduled;
    const called = (): void => {
      if (mine === scheduled) next();
    };
    // A page that nobody looks at is drawn no more, but the others still look at its person.
    if (document.hidden) void steadyPause(HIDDEN_PAUSE).then(called);
    else if ('requestVideoFrameCallback' in video) video.requestVideoFrameCallback(called);
    else requestAnimationFrame(called);
  }
  // Hidden before its next picture, it would wait for ever.
  const ended = new AbortController();
  document.addEventListener('visibilitychange', next, { signal: ended.signal });

  function next(): void {
    if (isStopped || !isTracking()) return;
    if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) {
      take();
      compose();
    }
    schedule();
  }

  function take(): void {
    if (free.length === 0 && made < MOST_WAITING) {
      free.push(surface(size, { alpha: false }));
      made += 1;
    }
    const picture = free.pop();
    if (!picture) return;
    picture.drawing.drawImage(video, 0, 0, width, height);
    waiting.push(picture);
    const now = performance.now();
    if (isLooking || now - lookedAt < LOOK_EVERY) return;
    isLooking = true;
    lookedAt = now;
    seen.drawing.drawImage(picture.canvas, 0, 0, seen.canvas.width, seen.canvas.height);
    const began = turn;
    createImageBitmap(seen.canvas)
      .then((bitmap) => segmenter.look(bitmap, now))
      .then(
        (mask) => {
          isLooking = false;
          if (began === turn && !isStopped) takeMask(picture, mask);
        },
        () => {
          if (isStopped) return;
          stop();
          failed();
        },
      );
  }

  function takeMask(picture: Surface, mask: Mask | undefined): void {
    const upTo = waiting.splice(0, waiting.indexOf(picture) + 1);
    release(ready.map((one) => one.picture));
    ready = [];
    if (!mask) {
      release(upTo);
      return;
    }
    if (pixels?.width !== mask.width || pixels.height !== mask.height) {
      pixels = new ImageData(new Uint8ClampedArray(mask.width * mask.height * 4).fill(255), mask.width, mask.height);
      steady = new Float32Array(mask.confidences.length);
      interiors = [];
      person = surface(mask);
    }
    const before = interiors.at(-1);
    const now = interiors.length < 3 ? surface(mask) : interiors.shift()!;
    interiors.push(now);
    drawInterior(mask.confidences, pixels.data);
    now.drawing.putImageData(pixels, 0, 0);
    latest = mask;
    if (!before) release(upTo.splice(0, upTo.length - 1));
    ready = upTo.map((one, place) => ({ picture: one, masks: place < upTo.length - 1 ? [before!, now] : [now] }));
  }

  function compose(): void {
    const shown = ready.shift();
    if (!shown || !latest || !person || !pixels) return;
    // The edge moves as fast where fewer pictures are drawn a second.
    const now = performance.now();
    const steps = Math.max(1, Math.min(MOST_STEPS, Math.round(((now - composedAt) * RATE) / 1000)));
    composedAt = now;
    for (let step = 0; step < steps; step += 1) drawPerson(latest.confidences, steady, pixels.data);
    person.drawing.putImageData(pixels, 0, 0);

    clean.drawing.globalCompositeOperation = 'copy';
    clean.drawing.drawImage(shown.picture.canvas, 0, 0);
    clean.drawing.globalCompositeOperation = 'destination-in';
    for (const mask of shown.masks) clean.drawing.drawImage(mask.canvas, 0, 0, width, height);
    free.push(shown.picture);

    // The person's own colours fill the soft edge around them, and never those of the room.
    const { drawing } = portrait;
    drawing.clearRect(0, 0, width, height);
    if (blurSmall(clean, 8)) drawing.drawImage(small.canvas, 0, 0, width, height);
    drawing.drawImage(clean.canvas, 0, 0);
    drawing.globalCompositeOperation = 'destination-in';
    // So much smaller than the picture, the mask is soft already.
    drawing.drawImage(person.canvas, 0, 0, width, height);
    drawing.globalCompositeOperation = 'source-over';

    drawBackground();
    if (blurSmall(portrait, 12, 'brightness(0)')) {
      output.drawing.globalAlpha = 0.42;
      output.drawing.drawImage(small.canvas, 0, Math.max(4, 0.006 * height), width, height);
      output.drawing.globalAlpha = 1;
    }
    output.drawing.drawImage(portrait.canvas, 0, 0);
  }

  /** A blur costs by its points: a quarter of the size each way looks the same and takes a sixteenth of the time. */
  function blurSmall({ canvas }: Surface, radius: number, also = ''): boolean {
    const { drawing } = small;
    drawing.clearRect(0, 0, small.canvas.width, small.canvas.height);
    if (!softly(drawing, `${also} blur(${radius / SMALLER}px)`)) return false;
    drawing.drawImage(canvas, 0, 0, small.canvas.width, small.canvas.height);
    return true;
  }

  let behind: { image?: CanvasImageSource; drawn: Surface } | undefined;
  function drawBackground(): void {
    const image = background();
    if (!behind || behind.image !== image) {
      const drawn = surface(size, { alpha: false });
      drawConferenceBackground(drawn.drawing, image, width, height);
      behind = { image, drawn };
    }
    output.drawing.drawImage(behind.drawn.canvas, 0, 0);
  }

  function wake(): void {
    turn += 1;
    release([...waiting, ...ready.map(({ picture }) => picture)]);
    waiting = [];
    ready = [];
    interiors = [];
    steady.fill(0);
    // Until the first mask is there, nobody is seen.
    drawBackground();
    schedule();
  }

  function stop(): void {
    isStopped = true;
    ended.abort();
    segmenter.close();
    source.stop();
    video.srcObject = null;
    video.remove();
  }

  drawBackground();
  const stream = output.canvas.captureStream(RATE);
  schedule();
  return { output: stream, wake, stop };
}

function drawConferenceBackground(
  drawing: CanvasRenderingContext2D,
  image: ImageBitmap | HTMLImageElement | undefined,
  width: number,
  height: number,
): void {
  drawing.fillStyle = '#000';
  drawing.fillRect(0, 0, width, height);
  if (!image?.width) return;
  const scale = backgroundScale(image, { width, height });
  softly(drawing, 'blur(1px)');
  drawing.drawImage(
    image,
    (width - image.width * scale) / 2,
    (height - image.height * scale) / 2,
    image.width * scale,
    image.height * scale,
  );
  softly(drawing, 'none');
}
