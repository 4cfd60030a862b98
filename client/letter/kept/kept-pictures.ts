// The pictures on the letters of this device. A page can keep words at once, but there is little room for them, and a few photographs
// would fill it. So each picture lies once among the device's files, and the letters name it.
import { deviceFiles } from '#page/device/device-files.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { letterColumn } from '../pages/pages.ts';
import { scheduleLetterRepagination } from '../pages/pagination.ts';
import { nameOfPicture, namePictures, picturesIn } from '../rules/named-pictures.ts';

const files = deviceFiles<string>('zunt-letter-pictures', 'pictures');

/** Those that the device has for sure. */
const stored = new Set<string>();

/** What is placed on the pages, with names in place of the pictures that the device has. The others stay in it. */
export const withNamedPictures = (placed: readonly string[]): string[] =>
  placed.map((html) => namePictures(html, (name) => stored.has(name)));

/** Puts the pictures away that the device does not have yet; false when there was none, or it takes none. */
export async function storePictures(placed: readonly string[]): Promise<boolean> {
  const missing = placed.flatMap(picturesIn).filter((source) => !stored.has(nameOfPicture(source)));
  try {
    for (const source of missing) {
      const name = nameOfPicture(source);
      await files.keep(name, source);
      stored.add(name);
    }
    return missing.length > 0;
  } catch {
    return false;
  }
}

let showing: Promise<unknown> = Promise.resolve();
/** Until the pictures of a letter that came back stand on its pages. */
export const keptPicturesShown = (): Promise<unknown> => showing;

/** Shows the pictures that a kept letter names. */
export function showKeptPictures(): void {
  const named = [...letterColumn().querySelectorAll<HTMLImageElement>('img[data-picture]')];
  if (named.length === 0) return;
  const show = async (image: HTMLImageElement): Promise<void> => {
    const name = image.dataset.picture!;
    const source = await files.read(name).catch(() => undefined);
    if (!source || image.dataset.picture !== name) return;
    image.src = source;
    image.removeAttribute('data-picture');
    stored.add(name);
    await image.decode().catch(() => {});
  };
  showing = Promise.all([showing, ...named.map(show)]).then(scheduleLetterRepagination);
}

const UNUSED = 'zunt-letter-pictures-unused';
const UNUSED_MS = 7 * 24 * 3_600_000;
/** Pictures go once no letter has named them for a week: until then somebody may take a step back to one. */
export async function sweepPictures(isNamed: (name: string) => boolean): Promise<void> {
  const known = JSON.parse(recall(UNUSED) ?? '{}') as Record<string, number>;
  const unused = (await files.names()).filter((name) => !isNamed(name));
  const since = Object.fromEntries(unused.map((name) => [name, known[name] ?? Date.now()]));
  for (const name of unused) {
    if (Date.now() - since[name]! < UNUSED_MS) continue;
    await files.forget(name);
    delete since[name];
  }
  remember(UNUSED, unused.length > 0 ? JSON.stringify(since) : undefined);
}
