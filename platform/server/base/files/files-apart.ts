// Requests that bring files as text. Their files go to the disk by themselves, in a thread, and what is left of the request is read as any
// other.
import { randomUUID } from 'node:crypto';
import { existsSync, renameSync, rmSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { inThreadFor } from '../heavy-work/in-thread.ts';
import type { Platform } from '../platform.ts';
import { filesFolder } from '../settings.ts';
import { type ArrivedBytes, keptFile, requireRoom } from './kept-files.ts';
import type { takeFilesApart } from './take-files-apart.js';

/** Whoever only writes goes on while the disk is nearly full. */
const WORDS = 1_000_000;
/** 200 MB on a slow disk. */
const LONGEST_MS = 180_000;

export interface WithoutFiles {
  text: string;
  /** The file that a text of the request stands for; nothing for any other text. */
  fileIn(content: string): (ArrivedBytes & { isWhole: boolean }) | undefined;
}

/** Reads a request that lies on the disk. Whatever `work` has not kept goes with its end. */
export async function withFilesApart<Result>(
  { settings }: Platform,
  kind: string,
  source: string,
  work: (request: WithoutFiles) => Promise<Result>,
): Promise<Result> {
  const { size } = await stat(source);
  if (size > WORDS) requireRoom(settings, size);
  // Nobody outside can name what arrives: the mark is of this one reading.
  const mark = `~!${randomUUID()}.`;
  const folder = join(filesFolder(settings), kind);
  const module = new URL('./take-files-apart.js', import.meta.url);
  const taken = (await inThreadFor<typeof takeFilesApart>(LONGEST_MS, module, 'takeFilesApart', source, folder, mark))?.answer;
  const files = (taken?.files ?? []).map(({ part, digest, size, isWhole }) => ({
    digest,
    size,
    isWhole,
    drop: () => rmSync(part, { force: true }),
    keep() {
      const file = keptFile(settings, kind, digest);
      if (existsSync(file) || !existsSync(part)) return;
      renameSync(part, file);
    },
  }));
  try {
    const text = taken?.text ?? (await readFile(source, 'utf8'));
    return await work({ text, fileIn: (content) => (content.startsWith(mark) ? files[Number(content.slice(mark.length))] : undefined) });
  } finally {
    for (const file of files) file.drop();
  }
}
