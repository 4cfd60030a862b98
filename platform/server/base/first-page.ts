// Pictures of documents' first pages, for places that show a file before anybody opens it.
import { existsSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import sharp from 'sharp';
import { dropBytes, keptFile } from './kept-files.ts';
import type { Settings } from './settings.ts';

const LONGEST = 10_000;
const MOST_MEMORY = 512;

/** Files of which there is no such picture. */
const withoutPicture = new Set<string>();
let drawing: Promise<unknown> = Promise.resolve();

/**
 * Where the picture of a kept PDF lies, drawn at the first need; undefined when it cannot be drawn. One at a time, and none for long: a
 * file that is made to be slow holds up nobody else's request.
 */
export function firstPage(settings: Settings, kind: string, digest: string): Promise<string | undefined> {
  const file = keptFile(settings, kind, digest);
  const picture = keptFile(settings, `${kind}-pages`, digest);
  const next = drawing.then(async () => {
    if (existsSync(picture)) return picture;
    const drawn = withoutPicture.has(file) ? undefined : await drawInThread(file);
    if (!drawn) {
      withoutPicture.add(file);
      return undefined;
    }
    await mkdir(dirname(picture), { recursive: true });
    await writeFile(`${picture}.part`, drawn);
    await rename(`${picture}.part`, picture);
    return picture;
  });
  drawing = next.catch(() => {});
  return next;
}

/** How wide the picture on a card is, drawn finely. */
const CARD_WIDTH = 480;
const smallOf = (digest: string): string => `${digest}-small`;

/** The same picture as small as a card shows it. */
export async function firstPageOnCard(settings: Settings, kind: string, digest: string): Promise<string | undefined> {
  const small = keptFile(settings, `${kind}-pages`, smallOf(digest));
  if (existsSync(small)) return small;
  const picture = await firstPage(settings, kind, digest);
  if (!picture) return undefined;
  await sharp(picture).resize(CARD_WIDTH).jpeg({ quality: 80 }).toFile(`${small}.part`);
  await rename(`${small}.part`, small);
  return small;
}

/** They go with their document. */
export function dropFirstPage(settings: Settings, kind: string, digest: string): void {
  for (const name of [digest, smallOf(digest)]) dropBytes(settings, `${kind}-pages`, name);
}

function drawInThread(file: string): Promise<Uint8Array | undefined> {
  return new Promise((resolve) => {
    const worker = new Worker(new URL('./draw-first-page.js', import.meta.url), {
      workerData: file,
      execArgv: [],
      stderr: true,
      resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY },
    });
    const end = (picture?: Uint8Array): void => {
      clearTimeout(timer);
      resolve(picture);
      void worker.terminate();
    };
    const timer = setTimeout(end, LONGEST);
    worker.once('message', end);
    worker.once('error', () => end());
    worker.once('exit', () => end());
  });
}
