// The words of documents.
import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { filesIn } from '../files/archive.js';

const MOST_PAGES = 60;

/** The words of a PDF, line by line. */
export async function pdfText(bytes) {
  const packageFolder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'));
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const file = await getDocument({
    data: bytes,
    isEvalSupported: false,
    cMapUrl: `${packageFolder}/cmaps/`,
    standardFontDataUrl: `${packageFolder}/standard_fonts/`,
    verbosity: VerbosityLevel.ERRORS,
  }).promise;
  let text = '';
  for (let number = 1; number <= Math.min(file.numPages, MOST_PAGES); number += 1) {
    const { items } = await (await file.getPage(number)).getTextContent();
    let line;
    let size = 0;
    for (const { str, width, height, hasEOL, transform } of items) {
      // Words in the same height belong to one line, also where a table sets them apart.
      if (str && line !== undefined && Math.abs(line - transform[5]) > 2 && !text.endsWith('\n')) text += '\n';
      size = height || size;
      // Room for three blanks parts the cells of its row.
      text += (str === ' ' && width > 0.75 * size ? '\t' : str) + (hasEOL ? '\n' : '');
      if (str) line = transform[5];
    }
    text += '\n';
  }
  return text;
}

const MOST_BYTES = 20_000_000;
const MOST_FILES = 2000;

/** A Word file is an archive; its words stand in one file of it. Undefined when there is none. */
export function wordText(bytes) {
  let files = 0;
  for (const { name, read } of filesIn(bytes)) {
    files += 1;
    if (name === 'word/document.xml') return wordsOf(Buffer.from(read(MOST_BYTES)).toString('utf8'));
    if (files > MOST_FILES) return undefined;
  }
  return undefined;
}

const SIGNS = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };
const written = (text) =>
  text.replace(/&(?:#(x[\da-f]{1,6}|\d{1,7})|(\w{2,4}));/gi, (sign, code, name) => {
    const point = code && Number(code.replace(/^x/i, '0x'));
    return code ? (point <= 0x10ffff ? String.fromCodePoint(point) : '') : (SIGNS[name] ?? sign);
  });

/** What was moved away, and what programs show that cannot show the part before it. */
const PASSED_OVER = new Set(['w:moveFrom', 'mc:Fallback']);

/** The words as they stand now: what was struck out while changes were tracked is none of them. A table's row is one line. */
function wordsOf(markup) {
  const parts = [];
  let isText = false;
  let over = 0;
  let stops = 0;
  let cells = 0;
  let isFirstCell = true;
  /** Between paragraphs of one cell. */
  let gap = '';
  const add = (part) => {
    parts.push(gap, part);
    gap = '';
  };
  const end = (sign) => {
    gap = '';
    parts.push(sign);
  };
  for (const [, ends, tag, isEmpty, words] of markup.matchAll(/<(\/?)([\w:]+)(?:[^<>]*?)(\/?)>|([^<]+)/g)) {
    const way = ends ? -1 : isEmpty ? 0 : 1;
    if (PASSED_OVER.has(tag)) over += way;
    if (over > 0) continue;
    if (words !== undefined) {
      if (isText) add(written(words));
    } else if (tag === 'w:t') isText = way > 0;
    // Where a paragraph's tabs stop is no tab.
    else if (tag === 'w:tabs') stops += way;
    else if (tag === 'w:tab' && !stops && !ends) add('\t');
    else if ((tag === 'w:br' || tag === 'w:cr') && !ends) add('\n');
    else if (tag === 'w:noBreakHyphen' && !ends) add('-');
    else if (tag === 'w:p' && way <= 0) {
      if (cells) gap = ' ';
      else end('\n');
    } else if (tag === 'w:tc') {
      cells += way;
      if (way > 0 && !isFirstCell) end('\t');
      isFirstCell = false;
    } else if (tag === 'w:tr') {
      isFirstCell = way > 0;
      if (way < 0) end(cells ? ' ' : '\n');
    }
  }
  return parts.join('');
}
