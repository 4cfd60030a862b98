// Pictures from a phone's camera are made small enough to travel, and still large enough to read every line of a document.
import { drawScaled, readPicture, scaleTo, sizeOf } from '#page/files/smaller-picture.ts';

const LONG_SIDE = 2000;
const SMALL_ENOUGH = 800 * 1024;
const QUALITY = 0.86;
const PICTURES = new Set(['image/jpeg', 'image/png', 'image/webp', 'image/heic', 'image/heif']);

/** The file to send: a smaller JPEG, or the file as it was chosen. */
export async function smaller(file: File): Promise<File> {
  if (!PICTURES.has(file.type.toLowerCase())) return file;
  try {
    const picture = await readPicture(file);
    const size = sizeOf(picture);
    const scale = scaleTo(LONG_SIDE, size);
    if (scale === 1 && file.type === 'image/jpeg' && file.size <= SMALL_ENOUGH) return file;
    const canvas = drawScaled(picture, size, scale);
    const drawn = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', QUALITY));
    if (!drawn || drawn.size >= file.size) return file;
    return new File([drawn], `${file.name.replace(/\.[^.]*$/, '') || 'photo'}.jpg`, { type: 'image/jpeg' });
  } catch {
    return file;
  }
}
