// What kind of file goes which way into a shop's repository.

const PICTURE_NAME = /\.(?:heic|heif|avif|gif|tiff?|bmp|svg|jxl|ico|psd|psb|ai)$/i;
const LAYERED = /\.(?:psd|psb|ai)$/i;
const LARGE = 8 * 1024 * 1024;
const MB = 1_048_576;

interface NamedFile {
  name: string;
  type: string;
  size: number;
}

export const isPictureFile = ({ name, type }: Pick<NamedFile, 'name' | 'type'>): boolean =>
  type.startsWith('image/') || PICTURE_NAME.test(name);

/** Made of lines, and able to hold scripts. */
export const isDrawing = ({ name, type }: Pick<NamedFile, 'name' | 'type'>): boolean =>
  type.startsWith('image/svg') || (!type && /\.svg$/i.test(name));

/** Goes up unchanged and in pieces. */
export const isLargePicture = (file: NamedFile): boolean => isPictureFile(file) && (file.size > LARGE || LAYERED.test(file.name));

/** The store reads these as they are; any other picture is drawn first. */
export const isPlainPicture = (type: string): boolean => /^image\/(?:png|jpeg|webp)$/.test(type);

interface ChosenFile {
  name: string;
  size: number;
  lastModified: number;
}

/**
 * What tells each file of an upload from all others, also when it is chosen once more: its folder, and how it lies on the device. Files from
 * several folders can agree in all of that.
 */
export function wishesOf(files: readonly ChosenFile[], folder: string): string[] {
  const counts = new Map<string, number>();
  return files.map(({ name, size, lastModified }) => {
    const seen = JSON.stringify([folder, name, size, lastModified]);
    const count = (counts.get(seen) ?? 0) + 1;
    counts.set(seen, count);
    return `${seen} ${count}`;
  });
}

export const progressText = (name: string, sent: number, size: number, step: string): string =>
  step === 'sending' ? `Putting in ${name}: ${Math.floor(sent / MB)} of ${Math.ceil(size / MB)} MB` : `Making ${name} ready for the shop…`;

export interface UploadCount {
  all: number;
  done: number;
  failed: number;
  reason: string;
}

export const countText = ({ all, done, failed, reason }: UploadCount): string =>
  `Putting in ${done} / ${all}${failed > 0 ? ` · ${failed} not taken: ${reason}` : ''}`;

export const endText = ({ all, done, failed, reason }: UploadCount): string =>
  `${done - failed} of ${all} files copied in${failed > 0 ? ` · ${reason}` : ''}`;
