// The words of documents.
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { inflateRawSync } from 'node:zlib';

const MOST_PAGES = 60;

/** The words of a PDF, line by line. */
export async function pdfText(bytes) {
  const packageFolder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'));
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const file = await getDocument({
    data: bytes,
    isEvalSupported: false,
    cMapUrl: join(packageFolder, 'cmaps/'),
    standardFontDataUrl: join(packageFolder, 'standard_fonts/'),
    verbosity: VerbosityLevel.ERRORS,
  }).promise;
  let text = '';
  for (let number = 1; number <= Math.min(file.numPages, MOST_PAGES); number += 1) {
    const { items } = await (await file.getPage(number)).getTextContent();
    let line;
    for (const { str, hasEOL, transform } of items) {
      // Words in the same height belong to one line, also where a table sets them apart.
      if (str && line !== undefined && Math.abs(line - transform[5]) > 2 && !text.endsWith('\n')) text += '\n';
      text += str + (hasEOL ? '\n' : '');
      if (str) line = transform[5];
    }
    text += '\n';
  }
  return text;
}

const ENTRY = 0x02014b50;
const END = 0x06054b50;
const MOST_BYTES = 20_000_000;

/** A Word file is an archive; its words stand in one file of it. Undefined when there is none. */
export function wordText(bytes) {
  const archive = Buffer.from(bytes);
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
  return undefined;
}

const SIGNS = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };
const wordsOf = (markup) =>
  markup
    .replace(/<w:tab\/>/g, '\t')
    .replace(/<w:br\/>|<\/w:p>/g, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&(\w+);/g, (sign, name) => SIGNS[name] ?? sign);
