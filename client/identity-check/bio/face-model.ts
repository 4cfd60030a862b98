// Finds faces in a camera's picture, on this device: no picture leaves it for that.
import { retry } from '#page/waiting/retry.ts';
import type { FacePoints, FaceShapes } from '../rules/face.ts';

export interface SeenFace {
  points: FacePoints;
  shapes: FaceShapes;
  /** How the head is turned. */
  matrix?: readonly number[];
}

export interface FaceModel {
  /** The faces in the video's current picture. */
  look(video: HTMLVideoElement): Promise<readonly SeenFace[]>;
}

const WIDTH = 480;
/** A device that needs longer for one picture sees no blink. */
const SLOWEST_MS = 500;
const LOADED_WITHIN = 30_000;

type Answer = { answer: unknown } | { failure: string };

async function load(): Promise<FaceModel> {
  const worker = new Worker(new URL('./face.worker.ts', import.meta.url), { type: 'module' });
  const ask = <Result>(question: ImageBitmap | 'get ready'): Promise<Result> =>
    new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Answer>) =>
        'answer' in data ? resolve(data.answer as Result) : reject(new Error(data.failure));
      // The line has lost its script.
      worker.onerror = () => reject(new TypeError('The face check could not be loaded'));
      worker.postMessage(question, question === 'get ready' ? [] : [question]);
    });
  const tooLong = new Promise<never>((_, reject) => setTimeout(() => reject(new Error('The face check took too long')), LOADED_WITHIN));
  try {
    if ((await Promise.race([ask<number>('get ready'), tooLong])) > SLOWEST_MS)
      throw new Error('This device is too slow for the face check');
  } catch (failure) {
    worker.terminate();
    throw failure;
  }
  return {
    async look(video) {
      const resizeHeight = Math.round((WIDTH * video.videoHeight) / video.videoWidth);
      return ask<SeenFace[]>(await createImageBitmap(video, { resizeWidth: WIDTH, resizeHeight }));
    },
  };
}

let loading: Promise<FaceModel> | undefined;

/** Loaded once a page, at the first need; after a failure the next call tries again. */
export function loadFace(): Promise<FaceModel> {
  loading ??= retry(load, { waits: [1000] }).catch((failure: unknown) => {
    loading = undefined;
    throw failure;
  });
  return loading;
}
