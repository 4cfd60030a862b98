// Looks for faces beside the page, so that the camera's picture and the words on it never wait.
import { Human } from '@vladmandic/human';
import { retry } from '#page/waiting/retry.ts';
import { headMatrix, shapesOf } from '../rules/face.ts';
import type { SeenFace } from './face-model.ts';

// The model comes in parts, and without the whole of each nobody is seen.
const once = globalThis.fetch;
globalThis.fetch = (...asked) =>
  retry(async () => {
    const answer = await once(...asked);
    return new Response(await answer.arrayBuffer(), answer);
  });

const none = { enabled: false };
const models = new URL('/face-model/', location.origin).href;
const human = new Human({
  // On the processor, so that it is as fast where there is no graphics card.
  backend: 'wasm',
  wasmPath: models,
  modelBasePath: models,
  cacheModels: false,
  debug: false,
  warmup: 'none',
  // Each picture is looked at for itself.
  cacheSensitivity: 0,
  filter: none,
  gesture: none,
  body: none,
  hand: none,
  object: none,
  segmentation: none,
  face: {
    enabled: true,
    detector: { maxDetected: 2, rotation: false, minConfidence: 0.4 },
    mesh: { enabled: true },
    iris: { enabled: true },
    attention: none,
    emotion: none,
    description: none,
    antispoof: none,
    liveness: none,
  },
});

async function look(picture: ImageBitmap): Promise<SeenFace[]> {
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  picture.close();
  const { face, error } = await human.detect(canvas);
  if (error) throw new Error(error);
  return face
    .filter(({ mesh }) => mesh.length > 454)
    .map(({ mesh }) => ({
      points: mesh.map(([x, y]) => ({ x: x / width, y: y / height })),
      shapes: shapesOf(mesh),
      matrix: headMatrix(mesh),
    }));
}

/** Loads everything with a face that comes with the package, and tells how long this device looks at one picture. */
async function getReady(): Promise<number> {
  await human.load();
  await human.warmup({ warmup: 'face' });
  const began = performance.now();
  await human.warmup({ warmup: 'face' });
  return performance.now() - began;
}

addEventListener('message', ({ data }: MessageEvent<ImageBitmap | 'get ready'>) => {
  (data === 'get ready' ? getReady() : look(data)).then(
    (answer) => postMessage({ answer }),
    (failure: unknown) => postMessage({ failure: String(failure) }),
  );
});
