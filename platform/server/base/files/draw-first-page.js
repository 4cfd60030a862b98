import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname } from 'node:path';

const WIDTH = 1120;
const require = createRequire(import.meta.url);
const packageFolder = dirname(require.resolve('pdfjs-dist/package.json'));

/** Draws the first page of a PDF as a JPEG. */
export async function drawFirstPage(path) {
  // Comes with pdfjs-dist, where there is one for the machine.
  const { createCanvas } = await import('@napi-rs/canvas');
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const file = await getDocument({
    data: new Uint8Array(await readFile(path)),
    isEvalSupported: false,
    disableFontFace: true,
    standardFontDataUrl: `${packageFolder}/standard_fonts/`,
    cMapUrl: `${packageFolder}/cmaps/`,
    // What scanners write is read by these.
    wasmUrl: `${packageFolder}/wasm/`,
    verbosity: VerbosityLevel.ERRORS,
  }).promise;
  const page = await file.getPage(1);
  const viewport = page.getViewport({ scale: WIDTH / page.getViewport({ scale: 1 }).width });
  const canvas = createCanvas(WIDTH, Math.min(Math.round(viewport.height), WIDTH * 2));
  await page.render({ canvas, canvasContext: canvas.getContext('2d'), viewport }).promise;
  return canvas.toBuffer('image/jpeg', 82);
}
