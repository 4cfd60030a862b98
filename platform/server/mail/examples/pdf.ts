// One-page PDF documents for the example mails: an invoice, a form to fill in.

export interface PdfText {
  x: number;
  /** From the top of the page, in points. */
  y: number;
  text: string;
  size?: number;
  bold?: boolean;
  /** `x` is where the text ends. */
  right?: boolean;
}
interface PdfField {
  name: string;
  x: number;
  y: number;
  width: number;
}

const WIDTH = 595;
const HEIGHT = 842;

/** Draws texts and rules on an A4 page; `fields` can be written in. */
export function examplePdf({ texts, rules = [], fields = [] }: { texts: PdfText[]; rules?: number[]; fields?: PdfField[] }): Buffer {
  const drawing = [
    '0.5 0.09 0.16 rg 56 770 36 36 re f 0.13 0.12 0.13 rg',
    ...rules.map((y) => `0.85 0.81 0.82 RG 0.7 w 56 ${HEIGHT - y} m ${WIDTH - 56} ${HEIGHT - y} l S`),
    ...texts.map(({ x, y, text, size = 10, bold = false, right = false }) => {
      const from = right ? x - text.length * size * (bold ? 0.56 : 0.52) : x;
      return `BT /${bold ? 'B' : 'R'} ${size} Tf ${from.toFixed(1)} ${HEIGHT - y} Td (${escapeText(text)}) Tj ET`;
    }),
  ].join('\n');
  const firstField = 7;
  const widgets = fields.map((_, index) => `${firstField + index} 0 R`).join(' ');
  const objects = [
    `<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [${widgets}] /NeedAppearances true /DR << /Font << /R 4 0 R >> >> /DA (/R 10 Tf 0 g) >> >>`,
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${WIDTH} ${HEIGHT}] /Resources << /Font << /R 4 0 R /B 5 0 R >> >> /Contents 6 0 R /Annots [${widgets}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold /Encoding /WinAnsiEncoding >>',
    `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    ...fields.map(
      ({ name, x, y, width }) =>
        `<< /Type /Annot /Subtype /Widget /FT /Tx /F 4 /P 3 0 R /T (${escapeText(name)}) /Rect [${x} ${HEIGHT - y - 5} ${x + width} ${HEIGHT - y + 14}] /DA (/R 10 Tf 0 g) /MK << /BC [0.83 0.8 0.81] >> >>`,
    ),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  file += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.from(file, 'latin1');
}

const escapeText = (text: string): string => text.replace('€', '\x80').replace(/[\\()]/g, '\\$&');
