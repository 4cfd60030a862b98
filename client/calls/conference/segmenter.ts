// All that a conference knows of whatever tells a person from their room.

export interface Mask {
  width: number;
  height: number;
  /** How surely each point shows the person, from 0 to 255, row by row. */
  confidences: Uint8Array;
}

export interface Segmenter {
  /** The mask of a picture, which is given away. `at` rises from call to call. Nothing when there is none. */
  look(picture: ImageBitmap, at: number): Promise<Mask | undefined>;
  close(): void;
}

/** The first picture waits until everything is loaded. */
const FIRST_WITHIN = 40_000;
const NEXT_WITHIN = 8000;

type Answer = { mask?: Mask; failure?: string };

export async function openSegmenter(width: number, height: number): Promise<Segmenter> {
  const worker = new Worker(new URL('./segmenter.worker.ts', import.meta.url));
  const ask = (picture: ImageBitmap, at: number, within: number): Promise<Mask | undefined> =>
    new Promise((resolve, reject) => {
      const late = setTimeout(() => reject(new Error('The person was not found in time')), within);
      worker.onmessage = ({ data: { mask, failure } }: MessageEvent<Answer>) => {
        clearTimeout(late);
        if (failure) reject(new Error(failure));
        else resolve(mask);
      };
      worker.onerror = ({ message }) => {
        clearTimeout(late);
        reject(new Error(message || 'Person recognition could not be loaded'));
      };
      worker.postMessage({ picture, at }, [picture]);
    });
  try {
    const nobody = new ImageData(width, height);
    await ask(await createImageBitmap(nobody), 1, FIRST_WITHIN);
  } catch (failure) {
    worker.terminate();
    throw failure;
  }
  return { look: (picture, at) => ask(picture, at, NEXT_WITHIN), close: () => worker.terminate() };
}
