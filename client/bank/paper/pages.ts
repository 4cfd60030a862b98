// Draws a list on the bank's letterhead and writes it as a PDF.
import { jpegCanvasesPdf } from '#page/jpeg-canvases-pdf.ts';
import { bank } from '../page.ts';
import { type BankSheet, layoutSheet, type Measure, PAGE } from '../rules/sheet-layout.ts';

const SCALE = 1.5;
const QUALITY = 0.92;
const FONTS = '-apple-system, BlinkMacSystemFont, "Segoe UI", "Helvetica Neue", Helvetica, Arial, sans-serif';
const LOGO = { x: 72, y: 64, width: 210 };

let logo: HTMLImageElement | undefined;
/** Until it is there, papers are printed without it. */
export function loadLogo(): void {
  logo = new Image();
  logo.src = '/bank-assets/dezezir-logo.webp';
}

const font = (size: number, weight: number): string => `${weight} ${size}px ${FONTS}`;

/** All pages, one after the other on the same canvas: a long statement would fill the memory otherwise. */
export function* sheetPages(sheet: BankSheet): Generator<HTMLCanvasElement> {
  const canvas = document.createElement('canvas');
  canvas.width = PAGE.width * SCALE;
  canvas.height = PAGE.height * SCALE;
  const pen = canvas.getContext('2d', { alpha: false });
  if (!pen) throw new Error('This browser cannot draw the page');
  const measure: Measure = (text, size, weight) => {
    const wanted = font(size, weight);
    if (pen.font !== wanted) pen.font = wanted;
    return pen.measureText(text).width;
  };
  const { building } = bank.data?.building ? { building: bank.data.building } : bank;
  const pages = layoutSheet(sheet, { building, time: new Date().toLocaleString() }, measure);
  pen.scale(SCALE, SCALE);
  for (const { texts, rules } of pages) {
    pen.fillStyle = '#fff';
    pen.fillRect(0, 0, PAGE.width, PAGE.height);
    if (logo?.complete && logo.naturalWidth) {
      pen.drawImage(logo, LOGO.x, LOGO.y, LOGO.width, Math.round((LOGO.width * logo.naturalHeight) / logo.naturalWidth));
    }
    for (const { x, y, width, height, colour } of rules) {
      pen.fillStyle = colour;
      pen.fillRect(x, y, width, height);
    }
    for (const { text, x, baseline, size, weight, colour, isRight } of texts) {
      pen.font = font(size, weight);
      pen.fillStyle = colour;
      pen.textAlign = isRight ? 'right' : 'left';
      pen.fillText(text, x, baseline);
    }
    yield canvas;
  }
}

export const pdfBlob = (canvases: Iterable<HTMLCanvasElement>): Promise<Blob> => jpegCanvasesPdf(canvases, QUALITY);

export const pdfFile = async (sheet: BankSheet): Promise<File> =>
  new File([await pdfBlob(sheetPages(sheet))], `${sheet.file}.pdf`, { type: 'application/pdf' });
