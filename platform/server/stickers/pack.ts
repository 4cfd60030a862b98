// Sticker packs of other messengers: archives of pictures.
import { filesIn } from '../base/files/archive.js';
import { refuse } from '../base/refusal.ts';

const MOST_STICKERS = 60;
/** Of a pack with all that comes along in it; nobody makes a larger one. */
const MOST_FILES = 2000;
const LARGEST = 4_000_000;
const PICTURE = /\.(?:webp|png|gif)$/i;
/** The picture by which a pack is known in its own messenger, and what some computers leave in every archive. */
const NO_STICKER = /(?:^|\/)(?:tray[^/]*|\.[^/]*)$|^__MACOSX\//i;

/** The pictures of a pack, in the order of their names. */
export function picturesOfPack(bytes: Uint8Array): Uint8Array[] {
  try {
    const found: ReturnType<typeof filesIn> extends Generator<infer File> ? File[] : never = [];
    let files = 0;
    for (const file of filesIn(bytes)) {
      files += 1;
      if (files > MOST_FILES) break;
      if (PICTURE.test(file.name) && !NO_STICKER.test(file.name)) found.push(file);
    }
    if (found.length > 0)
      return found
        .sort((one, other) => one.name.localeCompare(other.name, 'en', { numeric: true }))
        .slice(0, MOST_STICKERS)
        .map(({ read }) => read(LARGEST));
  } catch {
    // No archive, or a broken one.
  }
  return refuse(400, 'No stickers were found in this file.');
}
