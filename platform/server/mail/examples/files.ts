// The files that the example mails carry.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { NewAttachment } from '../store.ts';
import { examplePdf, type PdfText } from './pdf.ts';

const picture = (file: string): Buffer => readFileSync(join(import.meta.dirname, 'pictures', file));

export const photo = (file: string, name: string): NewAttachment => ({ name, contentType: 'image/jpeg', bytes: picture(`${file}.jpg`) });
/** A picture that stands in the text, where `cid:` names it by its file. */
export const inText = (file: string): NewAttachment => ({ ...photo(file, `${file}.jpg`), contentId: `${file}@zunt.example` });

export const film = (): NewAttachment => ({ name: 'Turntable.webm', contentType: 'video/webm', bytes: picture('turntable.webm') });

export const textFile = (name: string, text: string): NewAttachment => ({ name, contentType: 'text/plain', bytes: Buffer.from(text) });

export const packed = (name: string, text: string): NewAttachment => ({
  name,
  contentType: 'application/gzip',
  bytes: gzipSync(text),
});

export function invoice(number: string, customer: string, lines: readonly [what: string, euros: number][]): NewAttachment {
  const money = (euros: number): string => `€ ${euros.toLocaleString('en-GB', { minimumFractionDigits: 2 })}`;
  const total = lines.reduce((sum, [, euros]) => sum + euros, 0);
  const below = 300 + lines.length * 24;
  const texts: PdfText[] = [
    { x: 56, y: 140, text: `Invoice ${number}`, size: 22, bold: true },
    { x: 56, y: 176, text: customer },
    { x: 56, y: 192, text: 'Due within 30 days, without deduction' },
    { x: 56, y: 276, text: 'Service', bold: true },
    { x: 539, y: 276, text: 'Amount', bold: true, right: true },
    ...lines.flatMap(([what, euros], index): PdfText[] => [
      { x: 56, y: 308 + index * 24, text: what },
      { x: 539, y: 308 + index * 24, text: money(euros), right: true },
    ]),
    { x: 56, y: below + 26, text: 'Total', size: 13, bold: true },
    { x: 539, y: below + 26, text: money(total), size: 13, bold: true, right: true },
  ];
  return { name: `Invoice ${number}.pdf`, contentType: 'application/pdf', bytes: examplePdf({ texts, rules: [286, below] }) };
}

/** A letter on paper: a heading and lines of text, with fields to fill in under them. */
export function paper(name: string, title: string, lines: readonly string[], fields: readonly string[] = []): NewAttachment {
  const below = 190 + lines.length * 18;
  const texts: PdfText[] = [
    { x: 56, y: 140, text: title, size: 20, bold: true },
    ...lines.map((text, index) => ({ x: 56, y: 180 + index * 18, text })),
    ...fields.map((text, index) => ({ x: 56, y: below + 30 + index * 34, text })),
  ];
  const places = fields.map((field, index) => ({ name: field, x: 200, y: below + 30 + index * 34, width: 280 }));
  return { name, contentType: 'application/pdf', bytes: examplePdf({ texts, fields: places }) };
}

const RATE = 8000;
/** A short melody, as a recording of one channel. */
export function recording(name: string): NewAttachment {
  const notes = [392, 440, 494, 587, 494, 440, 392];
  const length = 0.35;
  const sound = Buffer.alloc(Math.round(notes.length * length * RATE), 128);
  for (let index = 0; index < sound.length; index++) {
    const note = Math.floor(index / (length * RATE));
    const since = index / RATE - note * length;
    sound[index] = 128 + Math.round(70 * Math.exp(-5 * since) * Math.sin(2 * Math.PI * notes[note]! * since));
  }
  const head = Buffer.alloc(44);
  head.write('RIFF', 0);
  head.writeUInt32LE(36 + sound.length, 4);
  head.write('WAVEfmt ', 8);
  for (const [place, value] of [
    [16, 16],
    [24, RATE],
    [28, RATE],
    [40, sound.length],
  ] as const)
    head.writeUInt32LE(value, place);
  for (const [place, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.writeUInt16LE(value, place);
  head.write('data', 36);
  return { name, contentType: 'audio/wav', bytes: Buffer.concat([head, sound]) };
}
