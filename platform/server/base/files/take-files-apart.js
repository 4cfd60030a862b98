// Takes the files out of a request that has arrived on the disk: a mail of 200 MB would hold up everybody for seconds.
import { createHash, randomUUID } from 'node:crypto';
import { closeSync, fsyncSync, mkdirSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs';
import { join } from 'node:path';

/** Within a text of JSON quotes are written with a sign before them, so this is always a field. */
const FIELD = Buffer.from('"contentBase64":"');
const QUOTE = 0x22;
const ESCAPE = 0x5c;
/** What is shorter is read with the words. */
const LEAST = 10_000;
/** Four signs are three bytes. */
const AT_ONCE = 4 * 750_000;

/** Writes each file as a part into the folder. In its place stands `mark` with its number. */
export function takeFilesApart(source, folder, mark) {
  const body = readFileSync(source);
  mkdirSync(folder, { recursive: true });
  const files = [];
  const pieces = [];
  let written = 0;
  try {
    for (let found = body.indexOf(FIELD); found >= 0; ) {
      const start = found + FIELD.length;
      const end = body.indexOf(QUOTE, start);
      if (end < 0) break;
      const content = body.subarray(start, end);
      if (content.length >= LEAST && !content.includes(ESCAPE)) {
        const part = join(folder, `${randomUUID()}.part`);
        files.push({ part, ...writeBytes(part, content) });
        pieces.push(body.subarray(written, start), Buffer.from(`${mark}${files.length - 1}`));
        written = end;
      }
      found = body.indexOf(FIELD, end);
    }
    pieces.push(body.subarray(written));
    return { text: Buffer.concat(pieces).toString('utf8'), files };
  } catch (failure) {
    for (const { part } of files) rmSync(part, { force: true });
    throw failure;
  }
}

function writeBytes(part, content) {
  const hash = createHash('sha256');
  const file = openSync(part, 'w');
  let size = 0;
  try {
    for (let at = 0; at < content.length; at += AT_ONCE) {
      const bytes = Buffer.from(content.latin1Slice(at, Math.min(content.length, at + AT_ONCE)), 'base64');
      hash.update(bytes);
      for (let done = 0; done < bytes.length; ) done += writeSync(file, bytes, done);
      size += bytes.length;
    }
    // On the disk before anything names it, whatever happens to the power.
    fsyncSync(file);
  } catch (failure) {
    rmSync(part, { force: true });
    throw failure;
  } finally {
    closeSync(file);
  }
  const padding = content.at(-1) !== 0x3d ? 0 : content.at(-2) !== 0x3d ? 1 : 2;
  return { digest: hash.digest('hex'), size, isWhole: size === Math.floor((content.length * 3) / 4) - padding };
}
