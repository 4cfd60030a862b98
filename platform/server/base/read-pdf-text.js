// Reads the words of a PDF line by line, in a thread of its own.
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

const MOST_PAGES = 60;
const packageFolder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'));

const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
const file = await getDocument({
  data: new Uint8Array(workerData),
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
parentPort.postMessage(text);
