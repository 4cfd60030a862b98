// Pictures that come into a shop's repository.
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Sharp } from 'sharp';
import { type Database, inOneStep, row, run } from '../base/data/database.ts';
import { barePicture } from '../base/files/bare-picture.ts';
import { keepBytes, keptFile } from '../base/files/kept-files.ts';
import { readPicture } from '../base/files/read-picture.ts';
import { noteUnnamed } from '../base/files/unnamed-files.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { beginOf, isTurnable, pictureType } from './file-kinds.ts';
import { keptPicture, picturePath } from './repository.ts';

const NOT_READ = 'This picture could not be read. Save it as PNG or JPEG.';
const WIDEST = 4096;

export interface AddedPicture {
  path: string;
  name: string;
}

/** The folder when it is one of the shop's own; a picture for any other lies in none. */
export function ownFolder(database: Database, shop: string, folder: string): string | null {
  return row(database, "select 1 from shop_folders where shop = ? and id = ? and kind = 'own'", shop, folder) ? folder : null;
}

const nextPlace = '(select coalesce(max(place), 0) + 1 from shop_pictures where shop = ?)';

function add(platform: Platform, shop: string, bytes: Uint8Array, type: string, { id, name, folder }: NewPicture): AddedPicture {
  const { database, settings } = platform;
  const made = id ?? randomUUID();
  // It came again because its answer was lost.
  const before = keptPicture(database, shop, made);
  if (before) return { path: picturePath(shop, made), name: before.name };
  const digest = keepBytes(settings, 'shop-pictures', bytes);
  run(
    database,
    `insert into shop_pictures (id, shop, folder, name, type, digest, place) values (?, ?, ?, ?, ?, ?, ${nextPlace})`,
    made,
    shop,
    ownFolder(database, shop, folder),
    name,
    type,
    digest,
    shop,
  );
  return { path: picturePath(shop, made), name };
}

export interface NewPicture {
  id?: string;
  name: string;
  folder: string;
}

const asShown = (picture: Sharp): Promise<Buffer> =>
  picture.rotate().resize({ width: WIDEST, height: WIDEST, fit: 'inside', withoutEnlargement: true }).webp({ quality: 90 }).toBuffer();

/** One that is built in an odd way is written anew. */
const bareOrNew = (bytes: Uint8Array, type: string): Promise<Buffer> => barePicture(bytes, type).catch(() => readPicture(bytes, asShown));

/** Keeps a picture that a browser shows as it is, and turns any other that can be read into one. */
export async function addPicture(platform: Platform, shop: string, bytes: Uint8Array, picture: NewPicture): Promise<AddedPicture> {
  const type = pictureType(bytes);
  if (!type && !isTurnable(bytes)) refuse(415, NOT_READ);
  try {
    // Read as a whole: half a picture is none.
    if (type) await readPicture(bytes, (read) => read.resize(16).raw().toBuffer());
    const kept = type ? await bareOrNew(bytes, type) : await readPicture(bytes, asShown);
    const keptType = pictureType(kept)!;
    return add(platform, shop, kept, keptType, picture);
  } catch {
    return refuse(415, NOT_READ);
  }
}

/** Takes out of earlier pictures, one after the other, what new ones are kept without. */
export async function bareEarlierPictures(platform: Platform): Promise<void> {
  const { database, settings } = platform;
  const earlier = 'select shop, shop_pictures.id, type, digest from shop_pictures_as_sent join shop_pictures using (shop, id) limit 1';
  while (database.open) {
    const next = row<{ shop: string; id: string; type: string; digest: string }>(database, earlier);
    if (!next) return;
    const { shop, id, type, digest } = next;
    // One that cannot be read is shown to nobody either.
    const bare = await readFile(keptFile(settings, 'shop-pictures', digest))
      .then((bytes) => bareOrNew(bytes, type))
      .catch(() => undefined);
    if (!database.open) return;
    inOneStep(database, () => {
      if (bare) {
        const now = keepBytes(settings, 'shop-pictures', bare);
        const change = 'update shop_pictures set digest = ?, type = ? where shop = ? and id = ? and digest = ?';
        run(database, change, now, pictureType(bare) ?? type, shop, id, digest);
        if (now !== digest) noteUnnamed(database, 'shop-pictures', digest);
      }
      run(database, 'delete from shop_pictures_as_sent where shop = ? and id = ?', shop, id);
    });
  }
}

/** A picture of any size becomes one that a page can show. */
export async function addLargePicture(platform: Platform, shop: string, file: string, picture: NewPicture): Promise<AddedPicture> {
  const begin = beginOf(file);
  if (!pictureType(begin) && !isTurnable(begin)) refuse(415, NOT_READ);
  try {
    const shown = await readPicture(file, asShown, 1_500_000_000);
    return add(platform, shop, shown, 'image/webp', picture);
  } catch {
    return refuse(415, NOT_READ);
  }
}
