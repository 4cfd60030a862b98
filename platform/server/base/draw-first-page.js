// Draws the first page of a PDF, in a thread of its own that can be ended.
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

const WIDTH = 1120;
const require = createRequire(import.meta.url);
const packageFolder = dirname(require.resolve('pdfjs-dist/package.json'));

// Comes with pdfjs-dist, where there is one for the machine.
const { createCanvas } = await import('@napi-rs/canvas');
const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
const file = await getDocument({
  data: new Uint8Array(await readFile(workerData)),
  isEvalSupported: false,
  disableFontFace: true,
  standardFontDataUrl: join(packageFolder, 'standard_fonts/'),
  cMapUrl: join(packageFolder, 'cmaps/'),
  verbosity: VerbosityLevel.ERRORS,
}).promise;
const page = await file.getPage(1);
const viewport = page.getViewport({ scale: WIDTH / page.getViewport({ scale: 1 }).width });
const canvas = createCanvas(WIDTH, Math.min(Math.round(viewport.height), WIDTH * 2));
await page.render({ canvas, canvasContext: canvas.getContext('2d'), viewport }).promise;
parentPort.postMessage(canvas.toBuffer('image/jpeg', 82));
