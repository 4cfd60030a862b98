// Bodies such as a film written as text. Several of them at once would fill the server's memory, so they wait on its disk.
import { readFile } from 'node:fs/promises';
import type { Asked, Platform } from '../platform.ts';
import { refuse } from '../refusal.ts';
import { type WithoutFiles, withFilesApart } from './files-apart.ts';
import { type ArrivedFile, explainBroken, receiveBytes } from './kept-files.ts';

let last: Promise<unknown> = Promise.resolve();

/** Whatever is read whole and takes several times its size meanwhile: one after the other. It must not wait for another such turn itself. */
export function oneByOne<Result>(work: () => Promise<Result>): Promise<Result> {
  const mine = last.then(work);
  last = mine.then(
    () => {},
    () => {},
  );
  return mine;
}

interface LargeBody {
  /** The folder where it arrives, whose parts are dropped at the start. */
  kind: string;
  most: number;
}

/** Takes a body to disk, however slow its line is. Its route is marked `inPieces`. */
export async function bodyOnDisk(asked: Asked, { settings }: Platform, { kind, most }: LargeBody): Promise<ArrivedFile> {
  const check = (size: number): void => {
    if (size > most) refuse(413, 'This is too large.');
  };
  check(Number(asked.req.header('Content-Length')) || 0);
  return receiveBytes(settings, kind, asked.req.raw.body, check).catch(explainBroken);
}

/** The same for what can only be read whole: it is given to `work` when it is its turn. */
export async function largeBody<Result>(
  asked: Asked,
  platform: Platform,
  body: LargeBody,
  work: (bytes: Buffer) => Result | Promise<Result>,
): Promise<Result> {
  const arrived = await bodyOnDisk(asked, platform, body);
  try {
    return await oneByOne(async () => work(await readFile(arrived.file)));
  } finally {
    arrived.drop();
  }
}

/** A request that brings files as text: these go to the disk by themselves. */
export async function largeRequest<Result>(
  asked: Asked,
  platform: Platform,
  body: LargeBody,
  work: (request: WithoutFiles) => Promise<Result>,
): Promise<Result> {
  const arrived = await bodyOnDisk(asked, platform, body);
  try {
    return await oneByOne(() => withFilesApart(platform, body.kind, arrived.file, work));
  } finally {
    arrived.drop();
  }
}
