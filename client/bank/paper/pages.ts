// Writes a list on the bank's letterhead as a PDF.
import { jpegCanvasesPdf } from '#page/files/jpeg-canvases-pdf.ts';
import { bank } from '../page.ts';
import { type BankSheet, layoutSheet, PAGE, type Printed, pageFoot, type SheetPage } from '../rules/sheet-layout.ts';
import { draw, drawLetterhead, measureWith, penOn, QUALITY, wipe } from './drawing.ts';
import { writtenPdf } from './written-pdf.ts';

/** As a picture, a page takes a moment and some 400 kB: with more rows than these the pages are written. */
const MOST_DRAWN = 1000;

/** All pages, one after the other on the same canvas: together they would fill the memory. */
async function* sheetPages(sheet: BankSheet, printed: Printed): AsyncGenerator<HTMLCanvasElement> {
  const pen = penOn(PAGE.width, PAGE.height);
  const pages: SheetPage[] = [];
  for await (const page of layoutSheet(sheet, measureWith(pen))) pages.push(page);
  for (const [index, page] of pages.entries()) {
    wipe(pen);
    drawLetterhead(pen, printed);
    draw(pen, page);
    draw(pen, { texts: pageFoot(printed, index + 1, pages.length) });
    yield pen.canvas;
  }
}

export async function pdfFile(sheet: BankSheet): Promise<File> {
  const { building = bank.building } = bank.data ?? {};
  const printed = { building, time: new Date().toLocaleString() };
  const rows = sheet.tables.reduce((sum, table) => sum + table.rows.length, 0);
  const pdf = await (rows > MOST_DRAWN ? writtenPdf(sheet, printed) : jpegCanvasesPdf(sheetPages(sheet, printed), QUALITY));
  return new File([pdf], `${sheet.file}.pdf`, { type: 'application/pdf' });
}
