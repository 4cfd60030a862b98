// The words of a paper that somebody hands in: PDF, Word or plain text.
import { Worker } from 'node:worker_threads';
import { inflateRawSync } from 'node:zlib';
import { refuse } from './refusal.ts';

const LONGEST_MS = 15_000;
/** PDFs that are read at the same time. Each can take a quarter of a gigabyte. */
const MOST_AT_ONCE = 8;
let reading = 0;
const MOST_CHARACTERS = 200_000;
const MOST_BYTES = 20_000_000;

/** Undefined for what cannot be read. The kind follows from the content, whatever the file's name says. */
export async function documentText(bytes: Uint8Array<ArrayBuffer>): Promise<string | undefined> {
  const begin = Buffer.from(bytes.subarray(0, 5)).toString('latin1');
  const text = begin === '%PDF-' ? await pdfText(bytes) : begin.startsWith('PK') ? wordText(Buffer.from(bytes)) : plainText(bytes);
  return text?.slice(0, MOST_CHARACTERS);
}

function plainText(bytes: Uint8Array): string | undefined {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return text.includes('\0') ? undefined : text;
  } catch {
    return undefined;
  }
}

const ENTRY = 0x02014b50;
const END = 0x06054b50;

/** A Word file is an archive; its words stand in one file of it. */
function wordText(archive: Buffer): string | undefined {
  try {
    const end = archive.lastIndexOf(Buffer.from([0x50, 0x4b, 0x05, 0x06]));
    if (end < 0 || archive.readUInt32LE(end) !== END) return undefined;
    let at = archive.readUInt32LE(end + 16);
    while (archive.readUInt32LE(at) === ENTRY) {
      const [name, extra, comment] = [archive.readUInt16LE(at + 28), archive.readUInt16LE(at + 30), archive.readUInt16LE(at + 32)];
      if (archive.toString('utf8', at + 46, at + 46 + name) === 'word/document.xml') {
        const file = archive.readUInt32LE(at + 42);
        const start = file + 30 + archive.readUInt16LE(file + 26) + archive.readUInt16LE(file + 28);
        const packed = archive.subarray(start, start + archive.readUInt32LE(at + 20));
        const isPacked = archive.readUInt16LE(at + 10) === 8;
        return wordsOf((isPacked ? inflateRawSync(packed, { maxOutputLength: MOST_BYTES }) : packed).toString('utf8'));
      }
      at += 46 + name + extra + comment;
    }
  } catch {
    // An archive that says something else than it holds.
  }
  return undefined;
}

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };
const wordsOf = (markup: string): string =>
  markup
    .replace(/<w:tab\/>/g, '\t')
    .replace(/<w:br\/>|<\/w:p>/g, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&(\w+);/g, (sign, name: string) => SIGNS[name] ?? sign);

/** In a thread of its own that can be ended: a file that is made to be slow holds up nobody. */
function pdfText(bytes: Uint8Array<ArrayBuffer>): Promise<string | undefined> {
  if (reading >= MOST_AT_ONCE) refuse(503, 'Many documents are being read just now. Please try again in a moment.');
  reading += 1;
  return new Promise<string | undefined>((resolve) => {
    const worker = new Worker(new URL('./read-pdf-text.js', import.meta.url), {
      workerData: bytes,
      execArgv: [],
      stderr: true,
      resourceLimits: { maxOldGenerationSizeMb: 256 },
    });
    const end = (text?: string): void => {
      clearTimeout(timer);
      resolve(text);
      void worker.terminate();
    };
    const timer = setTimeout(end, LONGEST_MS);
    worker.once('message', end);
    worker.once('error', () => end());
    worker.once('exit', () => end());
  }).finally(() => {
    reading -= 1;
  });
}
