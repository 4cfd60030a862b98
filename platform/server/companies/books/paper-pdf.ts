// Writes headings, paragraphs and tables of figures on as many A4 pages as they need, as a PDF whose text can be searched.
import { isWestern, lettersWidth, pdfText } from '#page/rules/pdf-letters.ts';
import { pdfObjects } from '#page/rules/pdf-objects.ts';
import { type Face, pdfCurves, straight } from '../../base/words/lettering.ts';

export type Block = { heading: string } | { text: string } | { rows: [label: string, ...figures: string[]][]; isTotal?: boolean };

const WIDTH = 595;
const HEIGHT = 842;
const MARGIN = 56;
const FIGURE = 92;

const faceOf = (bold: boolean): Face => (bold ? 'sans' : 'label');
/** Names that a PDF's own typefaces cannot write are drawn. */
const widthOf = (text: string, size: number, bold = false): number =>
  isWestern(text) ? lettersWidth(text, size, bold) : straight(text, faceOf(bold), size).width;

/** A word in two, after the last letter that fits. */
function broken(word: string, size: number, width: number): [string, string] {
  const letters = [...new Intl.Segmenter().segment(word)].map(({ segment }) => segment);
  let [fits, most] = [1, letters.length - 1];
  while (fits < most) {
    const middle = Math.ceil((fits + most) / 2);
    if (widthOf(letters.slice(0, middle).join(''), size) <= width) fits = middle;
    else most = middle - 1;
  }
  return [letters.slice(0, fits).join(''), letters.slice(fits).join('')];
}

function wrapped(text: string, size: number, width: number): string[] {
  return text.split('\n').flatMap((line) => {
    const lines = [''];
    for (const word of line.split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trim();
      if (!lines.at(-1) || widthOf(longer, size) <= width) lines[lines.length - 1] = longer;
      else lines.push(word);
      // Some scripts write without blanks.
      while (widthOf(lines.at(-1)!, size) > width) lines.splice(-1, 1, ...broken(lines.at(-1)!, size, width));
    }
    return lines;
  });
}

export function paperPdf(title: string, subtitle: string, blocks: readonly Block[]): Uint8Array<ArrayBuffer> {
  const pages: string[][] = [];
  let y = HEIGHT;
  const write = (text: string, { x = MARGIN, size = 10, bold = false, right = false } = {}): void => {
    const from = right ? x - widthOf(text, size, bold) : x;
    pages
      .at(-1)!
      .push(
        isWestern(text)
          ? `BT /${bold ? 'B' : 'R'} ${size} Tf ${from.toFixed(1)} ${(HEIGHT - y).toFixed(1)} Td ${pdfText(text)} Tj ET`
          : pdfCurves(text, faceOf(bold), size, from, HEIGHT - y),
      );
  };
  const down = (by: number): void => {
    y += by;
    if (y <= HEIGHT - MARGIN) return;
    pages.push(['0.13 0.12 0.13 rg']);
    y = MARGIN + by;
  };

  down(20);
  write(title, { size: 18, bold: true });
  down(18);
  write(subtitle);
  for (const block of blocks) {
    if ('heading' in block) {
      // A heading does not end a page.
      if (y > HEIGHT - MARGIN - 60) y = HEIGHT;
      down(34);
      write(block.heading, { size: 12, bold: true });
    } else if ('text' in block) {
      for (const line of wrapped(block.text, 10, WIDTH - 2 * MARGIN)) {
        down(15);
        write(line);
      }
    } else {
      for (const [label, ...figures] of block.rows) {
        const room = WIDTH - 2 * MARGIN - figures.length * FIGURE - 8;
        wrapped(label, 10, room).forEach((line, place) => {
          down(16);
          write(line, { bold: block.isTotal });
          if (place > 0) return;
          figures.forEach((figure, column) => {
            write(figure, { x: WIDTH - MARGIN - (figures.length - 1 - column) * FIGURE, right: true, bold: block.isTotal });
          });
        });
        const rule = (HEIGHT - y - 5).toFixed(1);
        pages.at(-1)!.push(`0.88 0.85 0.86 RG 0.5 w ${MARGIN} ${rule} m ${WIDTH - MARGIN} ${rule} l S`);
      }
    }
  }
  return file(pages.map((page) => page.join('\n')));
}

function file(pages: readonly string[]): Uint8Array<ArrayBuffer> {
  const { write, end } = pdfObjects();
  const font = (name: string): number => write(`<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`);
  const first = 5;
  write('<< /Type /Catalog /Pages 2 0 R >>');
  write(`<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, page) => `${first + 2 * page} 0 R`).join(' ')}] >>`);
  const fonts = `<< /R ${font('Helvetica')} 0 R /B ${font('Helvetica-Bold')} 0 R >>`;
  pages.forEach((drawing, page) => {
    write(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${WIDTH} ${HEIGHT}] /Resources << /Font ${fonts} >> /Contents ${first + 2 * page + 1} 0 R >>`,
    );
    write(`<< /Length ${drawing.length} >>`, drawing);
  });
  // A copy: a buffer of its own shares its memory with others.
  return new Uint8Array(Buffer.concat(end()));
}
