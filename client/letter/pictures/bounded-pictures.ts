// Makes any picture small enough to stand in a letter.
import { ApiError } from '#page/asking/api.ts';
import { fetchBlob } from '#page/asking/fetch-file.ts';
import { drawScaled, scaleTo } from '#page/files/smaller-picture.ts';
import {
  isPictureFile,
  LETTER_DROP_MAX_BYTES,
  type LetterAssetRecord,
  letterAssetContentType,
  MOST_ASSET_BYTES,
} from '../rules/picture-kinds.ts';
import { MOST_PICTURE_CHARACTERS } from '../rules/placement.ts';

const START_EDGE = 1200;
const SHRINK = 0.72;
const TRIES = 6;
const JPEG_QUALITY = 0.85;

export async function loadBrowserImage(source: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.src = source;
  try {
    await picture.decode();
  } catch (cause) {
    throw new Error('The selected cloud image could not be decoded', { cause });
  }
  return picture;
}

function bounded(source: CanvasImageSource, width: number, height: number, type: 'image/png' | 'image/jpeg'): string {
  const size = { width, height };
  let edge = START_EDGE;
  for (let attempt = 0; attempt < TRIES; attempt += 1) {
    const canvas = drawScaled(source, size, scaleTo(edge, size), { seeThrough: type === 'image/png' });
    const address = canvas.toDataURL(type, JPEG_QUALITY);
    if (address.length <= MOST_PICTURE_CHARACTERS) return address;
    edge = Math.round(edge * SHRINK);
  }
  throw new Error('The selected image is too complex to embed safely');
}

export const boundedLetterJpeg = (source: CanvasImageSource, width: number, height: number): string =>
  bounded(source, width, height, 'image/jpeg');

async function bytesOf(record: LetterAssetRecord, type: string, most: number, tooLarge: string): Promise<Blob> {
  const { localFile } = record;
  if (localFile) {
    if (localFile.size > most) throw new Error(tooLarge);
    return localFile.type === type ? localFile : new Blob([localFile], { type });
  }
  const bytes = await fetchBlob(`/api/documents/${encodeURIComponent(record.id)}?preview=1`).catch((cause: unknown) => {
    throw cause instanceof ApiError ? new Error('The selected DOROVarez image is no longer available', { cause }) : cause;
  });
  if (bytes.size > MOST_ASSET_BYTES) throw new Error('DOROVarez returned an oversized image');
  return new Blob([bytes], { type });
}

async function withImage<Result>(bytes: Blob, work: (image: HTMLImageElement) => Result): Promise<Result> {
  const address = URL.createObjectURL(bytes);
  try {
    return work(await loadBrowserImage(address));
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** For signatures, stamps and logos, which are seen through. */
export async function boundedLetterAsset(record: LetterAssetRecord): Promise<string> {
  const type = letterAssetContentType(record);
  if (!type) throw new Error('Select a PNG, JPEG or WebP image');
  const bytes = await bytesOf(record, type, MOST_ASSET_BYTES, 'Select a PNG, JPEG or WebP image no larger than 5 MB');
  return withImage(bytes, (image) => bounded(image, image.naturalWidth, image.naturalHeight, 'image/png'));
}

export async function boundedLetterCloudImage(record: LetterAssetRecord): Promise<string> {
  const { localFile } = record;
  const type = letterAssetContentType(record) ?? (localFile && isPictureFile(localFile) ? localFile.type || 'image/jpeg' : undefined);
  if (!type) throw new Error('Select a picture');
  // As it is: its own type may be one that only this browser can tell.
  const bytes = await bytesOf(record, localFile?.type || type, LETTER_DROP_MAX_BYTES, 'Select a picture no larger than 50 MB');
  return withImage(bytes, (image) => boundedLetterJpeg(image, image.naturalWidth || START_EDGE, image.naturalHeight || START_EDGE)).catch(
    (failure: Error) => {
      throw failure.cause ? new Error("This picture's format can't be shown on this device", { cause: failure }) : failure;
    },
  );
}
