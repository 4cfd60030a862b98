// Writes headings, paragraphs and tables of figures on as many A4 pages as they need, as a PDF whose text can be searched.

export type Block = { heading: string } | { text: string } | { rows: [label: string, ...figures: string[]][]; isTotal?: boolean };

const WIDTH = 595;
const HEIGHT = 842;
const MARGIN = 56;
const FIGURE = 92;

/** Of the letters from the blank to the tilde, in thousandths of their size. */
const WIDTHS =
  '278 278 355 556 556 889 667 191 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 278 278 584 584 584 556 1015 667 667 722 722 667 611 778 722 278 500 667 556 833 722 778 667 778 722 667 611 722 667 944 667 667 611 278 278 278 469 556 333 556 556 500 556 556 278 556 556 222 222 500 222 833 556 556 556 556 333 500 278 556 500 722 500 500 500 334 260 334 584'
    .split(' ')
    .map(Number);
const widthOf = (text: string, size: number): number =>
  ([...text].reduce((sum, letter) => sum + (WIDTHS[letter.normalize('NFD').charCodeAt(0) - 32] ?? 556), 0) * size) / 1000;

const SIGNS: Record<string, number> = { '€': 0x80, '…': 0x85, '‘': 0x91, '’': 0x92, '“': 0x93, '”': 0x94, '–': 0x96, '—': 0x97 };

/** The built-in fonts know the letters of Western Europe; others stand there without their marks. */
const escaped = (text: string): string =>
  [...text]
    .map((letter) => {
      const plain = letter.charCodeAt(0) < 256 ? letter : (letter.normalize('NFD')[0] ?? '');
      const code = SIGNS[letter] ?? plain.charCodeAt(0);
      return code < 256 ? String.fromCharCode(code).replace(/[\\()]/, '\\$&') : '?';
    })
    .join('');

function wrapped(text: string, size: number, width: number): string[] {
  return text.split('\n').flatMap((line) => {
    const lines = [''];
    for (const word of line.split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trim();
      if (lines.at(-1) && widthOf(longer, size) > width) lines.push(word);
      else lines[lines.length - 1] = longer;
    }
    return lines;
  });
}

export function paperPdf(title: string, subtitle: string, blocks: readonly Block[]): Uint8Array<ArrayBuffer> {
  const pages: string[][] = [];
  let y = HEIGHT;
  const write = (text: string, { x = MARGIN, size = 10, bold = false, right = false } = {}): void => {
    const from = right ? x - widthOf(text, size) * (bold ? 1.06 : 1) : x;
    pages.at(-1)!.push(`BT /${bold ? 'B' : 'R'} ${size} Tf ${from.toFixed(1)} ${(HEIGHT - y).toFixed(1)} Td (${escaped(text)}) Tj ET`);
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
  const font = (name: string): string => `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
  const first = 5;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, page) => `${first + 2 * page} 0 R`).join(' ')}] >>`,
    font('Helvetica'),
    font('Helvetica-Bold'),
    ...pages.flatMap((drawing, page) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${WIDTH} ${HEIGHT}] /Resources << /Font << /R 3 0 R /B 4 0 R >> >> /Contents ${first + 2 * page + 1} 0 R >>`,
      `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    ]),
  ];
  let text = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = text.length;
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  text += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`;
  // A copy: a buffer of its own shares its memory with others.
  return new Uint8Array(Buffer.from(text, 'latin1'));
}
