// Pictures in the size in which they are shown: a folder of photographs would otherwise bring every one of them whole.
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { answerFile, keptFile } from '../base/files/kept-files.ts';
import { readPicture } from '../base/files/read-picture.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import type { Settings } from '../base/settings.ts';

const WIDTHS = [160, 240, 320, 640, 960, 1280, 1920, 2560, 3840];
/** Browsers show these as they are. */
const PICTURE = /^image\/(?:png|jpeg|gif|webp|avif)$/;
const LARGEST_PHOTOGRAPH = 268_000_000;
const PHOTOGRAPHS = new Set<string | undefined>(['png', 'jpeg', 'webp', 'heif']);

export const isPicture = (type: string): boolean => PICTURE.test(type);

interface KeptPicture {
  digest: string;
  name: string;
  type: string;
}

const sizedFile = (settings: Settings, kind: string, digest: string, width: number): string =>
  keptFile(settings, `${kind}-pictures`, `${digest}-${width}`);

/** Answers with a kept picture, as wide as the request's `w` says, or the next width that is offered. */
export async function answerPicture(
  asked: Asked,
  { settings }: Platform,
  kind: string,
  picture: KeptPicture,
  wanted = Number(asked.req.query('w')) || 0,
): Promise<Response> {
  const { digest, name, type } = picture;
  if (!isPicture(type)) refuse(404, 'There is no picture of this file.');
  const original = keptFile(settings, kind, digest);
  const width = WIDTHS.find((one) => one >= wanted);
  // What moves stays whole.
  const sized = wanted > 0 && width && type !== 'image/gif' ? sizedFile(settings, kind, digest, width) : '';
  if (!sized || !(existsSync(sized) || (await draw(original, sized, width!)))) return answerFile(asked, original, { digest, name, type });
  return answerFile(asked, sized, { digest: `${width}-${digest}`, name: `${name}.webp`, type: 'image/webp' });
}

/** False when the picture cannot be read, or is too large to try. */
async function draw(original: string, sized: string, width: number): Promise<boolean> {
  mkdirSync(dirname(sized), { recursive: true });
  const part = `${sized}.${process.hrtime.bigint()}.part`;
  try {
    return await readPicture(
      original,
      async (picture) => {
        // A drawing that only calls itself a photograph could name other files here.
        const { format, pages = 1 } = await picture.metadata();
        // A moving one stays whole, too.
        if (!PHOTOGRAPHS.has(format) || (format === 'webp' && pages > 1)) return false;
        await picture.rotate().resize({ width, withoutEnlargement: true }).webp({ quality: 82 }).toFile(part);
        renameSync(part, sized);
        return true;
      },
      LARGEST_PHOTOGRAPH,
    );
  } catch {
    rmSync(part, { force: true });
    return false;
  }
}

export function dropPictures(settings: Settings, kind: string, digest: string): void {
  for (const width of WIDTHS) rmSync(sizedFile(settings, kind, digest, width), { force: true });
}
