// The signature's artwork from a file: small enough to travel with every mail.

import { drawScaled, scaleTo, sizeOf } from '#page/files/smaller-picture.ts';
import { STANDARD_ASPECT } from './rules/draft.ts';

interface PreparedPicture {
  dataUrl: string;
  aspect: number;
}

const KNOWN = /^image\/(?:png|gif|jpe?g|webp)$/i;
const MOST_CHARACTERS = 95_000;
const QUALITIES = [0.86, 0.74, 0.62, 0.5];
/** Longer sides to try, from the first down to the last. */
const FIRST_SIDE = 760;
const LEAST_SIDE = 260;
const NEXT_SIDE = 0.78;

export async function readImage(file: File | undefined): Promise<PreparedPicture> {
  if (!file || !KNOWN.test(file.type)) throw new Error('Choose a PNG, JPEG, GIF or WebP image');
  const bytes = await file.arrayBuffer().catch(() => {
    throw new Error('The selected image could not be read');
  });
  const address = URL.createObjectURL(new Blob([bytes], { type: file.type }));
  try {
    const picture = await decoded(address).catch(() => {
      throw new Error('The selected image is invalid');
    });
    return { dataUrl: smallEnough(picture), aspect: picture.naturalHeight / picture.naturalWidth };
  } finally {
    URL.revokeObjectURL(address);
  }
}

async function decoded(source: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.src = source;
  await picture.decode();
  if (!picture.naturalWidth || !picture.naturalHeight) throw new Error('This picture has no size');
  return picture;
}

function smallEnough(picture: HTMLImageElement): string {
  const size = sizeOf(picture);
  for (let side = FIRST_SIDE; side >= LEAST_SIDE; side = Math.round(side * NEXT_SIDE)) {
    const canvas = drawScaled(picture, size, scaleTo(side, size), { seeThrough: true });
    for (const quality of QUALITIES) {
      const dataUrl = encoded(canvas, quality);
      if (dataUrl.length <= MOST_CHARACTERS) return dataUrl;
    }
  }
  throw new Error('The image could not be prepared within the email size limit');
}

/** As WebP. A browser that can't write it gives a PNG, and what is too long as one becomes a JPEG on white. */
function encoded(canvas: HTMLCanvasElement, quality: number): string {
  const whole = canvas.toDataURL('image/webp', quality);
  if (whole.startsWith('data:image/webp') || whole.length <= MOST_CHARACTERS) return whole;
  return drawScaled(canvas, canvas, 1).toDataURL('image/jpeg', quality);
}

/** The same for a picture that came as an address. */
export async function readAddress(source: string): Promise<PreparedPicture> {
  const picture = await decoded(source).catch(() => undefined);
  if (!picture) return { dataUrl: source, aspect: STANDARD_ASPECT };
  const isSmall = source.startsWith('data:') && source.length <= MOST_CHARACTERS;
  return { dataUrl: isSmall ? source : smallEnough(picture), aspect: picture.naturalHeight / picture.naturalWidth };
}
