import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import sharp from 'sharp';
import { expect, onTestFinished, test } from 'vitest';
import { readSettings } from '../settings.ts';
import { earlierFirstPage, firstPage } from './first-page.ts';
import { keepBytes } from './kept-files.ts';

/** Sixteen points wide, its left half black, as scanners pack a page. */
const SCAN = Buffer.from(
  '/0//UQApAAAAAAAQAAAAEAAAAAAAAAAAAAAAEAAAABAAAAAAAAAAAAABBwEB/1IADAAAAAEAAAQEAAH/XAAEQED/ZAAlAAFDcmVhdGVkIGJ5IE9wZW5KUEVHIHZlcnNpb24gMi41LjD/kAAKAAAAAACuAAH/k9+FOhFQUxkKrq56Cr6l9h+AAAADCQl+HxgAAAAAwjWH2P0U4R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R9ymiPuU0R/3//2Q==',
  'base64',
);

function scannedPdf(): Buffer {
  const drawing = 'q 100 0 0 100 0 0 cm /Scan Do Q';
  const image = `<</Type/XObject/Subtype/Image/Width 16/Height 16/ColorSpace/DeviceGray/BitsPerComponent 8/Filter/JPXDecode/Length ${SCAN.length}>>`;
  const text = (words: string) => Buffer.from(words, 'latin1');
  return Buffer.concat([
    text('%PDF-1.5\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj\n'),
    text('3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 100]/Resources<</XObject<</Scan 5 0 R>>>>/Contents 4 0 R>>endobj\n'),
    text(`4 0 obj<</Length ${drawing.length}>>stream\n${drawing}\nendstream endobj\n5 0 obj${image}stream\n`),
    SCAN,
    text('\nendstream endobj\ntrailer<</Root 1 0 R>>\n%%EOF'),
  ]);
}

test('a scanned page shows what was scanned, in place of the white one that was kept earlier', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-first-page-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const settings = readSettings({ DATA_DIR: folder });
  const digest = keepBytes(settings, 'mail', scannedPdf());
  const earlier = earlierFirstPage(settings, 'mail', digest);
  mkdirSync(dirname(earlier), { recursive: true });
  writeFileSync(earlier, 'white');
  const picture = sharp(await firstPage(settings, 'mail', digest));
  const { data, info } = await picture.greyscale().raw().toBuffer({ resolveWithObject: true });
  const at = (part: number) => data[Math.floor(info.height / 2) * info.width + Math.floor(info.width * part)]!;
  expect([at(0.25) < 40, at(0.75) > 215]).toEqual([true, true]);
  expect(() => rmSync(earlier)).toThrow('ENOENT');
});
