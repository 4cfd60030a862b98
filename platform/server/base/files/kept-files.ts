// Files that people keep or send: where their bytes lie, and how they are handed out without ever being able to act on the site.
import { createHash, randomUUID } from 'node:crypto';
import {
  closeSync,
  createReadStream,
  existsSync,
  linkSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as ByteStream } from 'node:stream/web';
import { HTTPException } from 'hono/http-exception';
import { isFull } from '../data/database.ts';
import type { Asked } from '../platform.ts';
import { refuse } from '../refusal.ts';
import { filesFolder, type Settings } from '../settings.ts';

export const digestOf = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');

/** Keeps bytes under their own digest, so that a file sent to twenty people lies here once. `kind` is the subsystem's own folder. */
export function keepBytes(settings: Settings, kind: string, bytes: Uint8Array): string {
  const digest = digestOf(bytes);
  const file = keptFile(settings, kind, digest);
  if (existsSync(file)) return digest;
  mkdirSync(join(filesFolder(settings), kind), { recursive: true });
  requireRoom(settings, bytes.length);
  const part = `${file}.part`;
  try {
    // On the disk and renamed when whole, so that a killed server or a power cut leaves no half file under a good name.
    writeFileSync(part, bytes, { flush: true });
    renameSync(part, file);
  } catch (failure) {
    rmSync(part, { force: true });
    explainBroken(failure);
  }
  return digest;
}

/** Words need room after the last file, so that everybody can still sign in, write and read. */
const LEFT_FOR_WORDS = 500_000_000;
/** Of a small disk that would be too much. */
const SHARE_LEFT = 1 / 20;

export function requireRoom(settings: Settings, coming = 0): void {
  const { bavail, blocks, bsize } = statfsSync(filesFolder(settings));
  if (bavail * bsize - coming < Math.min(LEFT_FOR_WORDS, blocks * bsize * SHARE_LEFT)) refuse(507, NO_ROOM);
}
const NO_ROOM = 'There is no room left on the server.';
/** While a file arrives, others may fill the disk. */
const LOOKED_AFTER = 16_000_000;

/** Bytes that have arrived whole. One of the two must follow, in the same turn as whatever names them. */
export interface ArrivedBytes {
  digest: string;
  size: number;
  keep(): void;
  drop(): void;
}

export interface ArrivedFile extends ArrivedBytes {
  /** Where they lie until then. */
  file: string;
}

/** Takes bytes to disk as they arrive, so that a film takes no more memory than a letter. What breaks off leaves nothing behind. */
export async function receiveBytes(
  settings: Settings,
  kind: string,
  body: ReadableStream<Uint8Array> | null,
  /** Ends the upload by throwing, told how much has arrived. */
  check: (size: number) => void,
): Promise<ArrivedFile> {
  const folder = join(filesFolder(settings), kind);
  mkdirSync(folder, { recursive: true });
  const part = join(folder, `${randomUUID()}.part`);
  const drop = (): void => rmSync(part, { force: true });
  const hash = createHash('sha256');
  let size = 0;
  let lookedAt = 0;
  requireRoom(settings);
  // Open before anything can fail: a file that appears after its removal would stay.
  const file = await open(part, 'w');
  try {
    await pipeline(
      body ? Readable.fromWeb(body as ByteStream<Uint8Array>) : Readable.from([]),
      async function* (chunks: AsyncIterable<Uint8Array>) {
        for await (const chunk of chunks) {
          size += chunk.length;
          check(size);
          if (size - lookedAt > LOOKED_AFTER) {
            lookedAt = size;
            requireRoom(settings);
          }
          hash.update(chunk);
          yield chunk;
        }
      },
      file.createWriteStream({ flush: true }),
    );
  } catch (failure) {
    drop();
    throw failure;
  }
  const digest = hash.digest('hex');
  return { digest, size, file: part, drop, keep: () => renameSync(part, keptFile(settings, kind, digest)) };
}

/** A disk that is full is not the sender's fault, and a line that broke is no fault of the server's. */
export function explainBroken(failure: unknown): never {
  const { syscall } = failure as NodeJS.ErrnoException;
  if (isFull(failure)) refuse(507, NO_ROOM);
  if (failure instanceof HTTPException || syscall === 'write' || syscall === 'open') throw failure;
  return refuse(400, 'The file did not arrive whole.');
}

/** Takes away what was arriving when the server was last killed. */
export function dropParts(settings: Settings): void {
  for (const kind of readdirSync(filesFolder(settings), { withFileTypes: true })) {
    if (!kind.isDirectory()) continue;
    const folder = join(filesFolder(settings), kind.name);
    for (const name of readdirSync(folder)) if (name.endsWith('.part')) rmSync(join(folder, name), { force: true });
  }
}

export const keptFile = (settings: Settings, kind: string, digest: string): string => join(filesFolder(settings), kind, digest);

/** Gives bytes of one kind to another: they lie on the disk once where it can, for as long as either has them. */
export function shareBytes(settings: Settings, from: string, to: string, digest: string): void {
  const file = keptFile(settings, to, digest);
  if (existsSync(file)) return;
  mkdirSync(join(filesFolder(settings), to), { recursive: true });
  const source = keptFile(settings, from, digest);
  try {
    linkSync(source, file);
  } catch {
    // Some disks have no links.
    keepBytes(settings, to, readFileSync(source));
  }
}

export const dropBytes = (settings: Settings, kind: string, digest: string): void =>
  rmSync(keptFile(settings, kind, digest), { force: true });

const MEDIA_TYPE = /^[a-z]+\/[\w.+-]+(?:; ?charset=[\w-]+)?$/i;
const SHOWN = /^(?:image|audio|video)\/|^application\/pdf$/i;

const LOOKED_AT = 1_000_000;

/** How a plain text is written. Older programs use the device's own signs, which are no UTF-8. */
function signsOf(file: string): string {
  const begin = Buffer.alloc(Math.min(LOOKED_AT, statSync(file).size));
  const opened = openSync(file, 'r');
  try {
    readSync(opened, begin);
    new TextDecoder('utf-8', { fatal: true }).decode(begin, { stream: true });
    return 'utf-8';
  } catch {
    return 'windows-1252';
  } finally {
    closeSync(opened);
  }
}

/** Answers with a file, or with the part of it that was asked for. What could be more than a picture, sound, film or PDF is a download. */
export function answerFile(
  asked: Asked,
  file: string,
  { digest, name, type, preview = false }: { digest: string; name: string; type: string; preview?: boolean },
): Response {
  const essence = type.split(';')[0]!.trim().toLowerCase();
  const plainText = essence === 'text/plain';
  const shown = SHOWN.test(essence) || (preview && plainText);
  const headers = new Headers({
    // A script that somebody keeps here would otherwise run as one of the site's own.
    'Content-Type':
      !shown || !MEDIA_TYPE.test(type)
        ? 'application/octet-stream'
        : plainText && !type.includes('charset')
          ? `${type}; charset=${signsOf(file)}`
          : type,
    'Content-Disposition': `${shown ? 'inline' : 'attachment'}; filename*=UTF-8''${encodeName(name)}`,
    'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'; img-src data:",
    'Cache-Control': 'private, no-cache',
    ETag: `"${digest.slice(0, 32)}"`,
    'Accept-Ranges': 'bytes',
  });
  if (asked.req.header('If-None-Match') === headers.get('ETag')) return new Response(null, { status: 304, headers });
  const { size } = statSync(file);
  // A download that goes on after a break may by now name another file.
  const isSame = [undefined, headers.get('ETag')].includes(asked.req.header('If-Range'));
  const range = isSame ? askedRange(asked.req.header('Range'), size) : undefined;
  if (range === 'outside') {
    headers.set('Content-Range', `bytes */${size}`);
    return new Response(null, { status: 416, headers });
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  headers.set('Content-Length', String(end - start + 1));
  if (range) headers.set('Content-Range', `bytes ${start}-${end}/${size}`);
  const bytes = size === 0 ? null : (Readable.toWeb(createReadStream(file, { start, end })) as ReadableStream<Uint8Array>);
  return new Response(bytes, { status: range ? 206 : 200, headers });
}

const encodeName = (name: string): string =>
  encodeURIComponent(name.replace(/\p{Surrogate}/gu, '\uFFFD')).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);

/** One range of bytes, as players ask for it; anything else gets the whole file. */
export function askedRange(header: string | undefined, size: number): { start: number; end: number } | 'outside' | undefined {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return start > end ? 'outside' : { start, end };
}
