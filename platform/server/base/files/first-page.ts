// Pictures of documents' first pages, for places that show a file before anybody opens it.
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import sharp from 'sharp';
import { inThread } from '../heavy-work/in-thread.ts';
import type { Settings } from '../settings.ts';
import { dropBytes, keptFile } from './kept-files.ts';

const folderOf = (kind: string): string => `${kind}-first-pages`;
/** Where pictures lie that were drawn before scanned pages could be: each is drawn anew at its next need. */
const earlierFolder = (kind: string): string => `${kind}-pages`;
export const earlierFirstPage = (settings: Settings, kind: string, digest: string): string =>
  keptFile(settings, earlierFolder(kind), digest);

/** Files of which there is no such picture. */
const withoutPicture = new Set<string>();
/** Several people look at a new file at once, and it is drawn for all of them. */
const drawing = new Map<string, Promise<string | undefined>>();

/** Where the picture of a kept PDF lies, drawn at the first need; undefined when it cannot be drawn. */
export function firstPage(settings: Settings, kind: string, digest: string): Promise<string | undefined> {
  const file = keptFile(settings, kind, digest);
  const picture = keptFile(settings, folderOf(kind), digest);
  if (existsSync(picture)) return Promise.resolve(picture);
  const draws = async (): Promise<string | undefined> => {
    try {
      const made = await draw(file, picture);
      if (made) dropEarlier(settings, kind, digest);
      return made;
    } finally {
      drawing.delete(picture);
    }
  };
  const drawn = drawing.get(picture) ?? draws();
  drawing.set(picture, drawn);
  return drawn;
}

async function draw(file: string, picture: string): Promise<string | undefined> {
  if (withoutPicture.has(file)) return undefined;
  const drawn = await inThread<(path: string) => Promise<Uint8Array>>(
    new URL('./draw-first-page.js', import.meta.url),
    'drawFirstPage',
    file,
  );
  if (!drawn) {
    withoutPicture.add(file);
    return undefined;
  }
  await mkdir(dirname(picture), { recursive: true });
  await writeFile(`${picture}.part`, drawn);
  await rename(`${picture}.part`, picture);
  return picture;
}

function dropEarlier(settings: Settings, kind: string, digest: string): void {
  for (const name of [digest, smallOf(digest)]) dropBytes(settings, earlierFolder(kind), name);
}

/** How wide the picture on a card is, drawn finely. */
const CARD_WIDTH = 480;
const smallOf = (digest: string): string => `${digest}-small`;

/** The same picture as small as a card shows it. */
export async function firstPageOnCard(settings: Settings, kind: string, digest: string): Promise<string | undefined> {
  const small = keptFile(settings, folderOf(kind), smallOf(digest));
  if (existsSync(small)) return small;
  const picture = await firstPage(settings, kind, digest);
  if (!picture) return undefined;
  // Two may make it at once.
  const part = `${small}.${randomUUID()}.part`;
  await sharp(picture).resize(CARD_WIDTH).jpeg({ quality: 80 }).toFile(part);
  await rename(part, small);
  return small;
}

/** They go with their document. */
export function dropFirstPage(settings: Settings, kind: string, digest: string): void {
  for (const name of [digest, smallOf(digest)]) dropBytes(settings, folderOf(kind), name);
  dropEarlier(settings, kind, digest);
}
