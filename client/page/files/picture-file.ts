// Pictures made small enough to travel inside a message.
import { type FileItem, fileBase64 } from './file-data.ts';
import { drawScaled, readPicture, scaleTo, sizeOf } from './smaller-picture.ts';

interface PictureItem extends FileItem {
  name: string;
  type: string;
  contentBase64: string;
  size: number;
}

const KEPT_TYPE = /^image\/(?:png|gif|jpeg|webp)$/i;
const SMALL = 900_000;
const LONGEST_EDGE = 1600;
const TRIES = 6;
const MOST_CHARACTERS = 1_400_000;
const MOST_NAME = 120;

/** A small picture of a common kind as it is; any other as a JPEG that fits. Rejects when it cannot be read. */
export async function composeInlinePicture(file: File): Promise<PictureItem> {
  const name = (file.name || 'Picture').slice(0, MOST_NAME);
  const picture = await readPicture(file).catch((cause: unknown) => {
    throw new Error('This picture could not be read', { cause });
  });
  if (KEPT_TYPE.test(file.type) && file.size <= SMALL)
    return { name, type: file.type, contentBase64: await fileBase64(file), size: file.size };
  let edge = LONGEST_EDGE;
  for (let attempt = 0; attempt < TRIES; attempt += 1) {
    const address = drawSmaller(picture, edge);
    if (address.length <= MOST_CHARACTERS) {
      const contentBase64 = address.slice(address.indexOf(',') + 1);
      return {
        name: `${name.replace(/\.[a-z\d]+$/i, '')}.jpg`,
        type: 'image/jpeg',
        contentBase64,
        size: Math.round(contentBase64.length * 0.75),
      };
    }
    edge = Math.round(edge * 0.75);
  }
  throw new Error('The picture is too complex to place in the message');
}

/** A photo as a JPEG whose longer side is `edge` at most, as a data address. Rejects when it cannot be read. */
export async function scaledPhoto(file: File, edge: number, quality = 0.9): Promise<string> {
  const picture = await readPicture(file).catch((cause: unknown) => {
    throw new Error('This photo could not be read. Choose another one.', { cause });
  });
  return drawSmaller(picture, edge, quality);
}

function drawSmaller(picture: HTMLImageElement, edge: number, quality = 0.86): string {
  const size = sizeOf(picture);
  return drawScaled(picture, size, scaleTo(edge, size)).toDataURL('image/jpeg', quality);
}
