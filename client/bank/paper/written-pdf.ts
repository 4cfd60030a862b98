// A long list as a PDF whose pages are written, not drawn: a hundred thousand bookings take seconds and a few megabytes. What a PDF's own
// typefaces lack, such as the letterhead or a name in Greek, is put in as a small picture.
import { jpegOf } from '#page/files/jpeg-canvases-pdf.ts';
import { type JpegPage, jpegPicture } from '#page/rules/jpeg-pages-pdf.ts';
import { isWestern, lettersWidth, pdfText } from '#page/rules/pdf-letters.ts';
import { pdfObjects } from '#page/rules/pdf-objects.ts';
import { type BankSheet, layoutSheet, type Measure, PAGE, type PlacedText, type Printed, pageFoot } from '../rules/sheet-layout.ts';
import { draw, drawLetterhead, measureWith, penOn, QUALITY, SCALE, wipe } from './drawing.ts';

const HEAD_HEIGHT = 152;

const isBold = (weight: number): boolean => weight >= 600;
const figure = (value: number): string => String(Math.round(value * 100) / 100);
const inked = (colour: string): string =>
  `${[1, 3, 5].map((at) => figure(Number.parseInt(colour.slice(at, at + 2), 16) / 255)).join(' ')} rg`;

async function packed(drawing: string): Promise<Uint8Array<ArrayBuffer>> {
  const { readable, writable } = new CompressionStream('deflate');
  const pen = writable.getWriter();
  void pen.write(new TextEncoder().encode(drawing));
  void pen.close();
  return new Uint8Array(await new Response(readable).arrayBuffer());
}

function letterheadPicture(printed: Printed): Promise<JpegPage> {
  const pen = penOn(PAGE.width, HEAD_HEIGHT);
  drawLetterhead(pen, printed);
  return jpegOf(pen.canvas, QUALITY);
}

export async function writtenPdf(sheet: BankSheet, printed: Printed): Promise<Blob> {
  const { reserve, write, end } = pdfObjects();
  const [root, tree, resources] = [reserve(), reserve(), reserve()];
  const pen = penOn(PAGE.width, 50);
  const widthDrawn = measureWith(pen);
  const measure: Measure = (text, size, weight) =>
    isWestern(text) ? lettersWidth(text, size, isBold(weight)) : widthDrawn(text, size, weight);

  /** A text in another script as it looks, in sixteen greys: one for each digit. */
  function picture(placed: PlacedText): string {
    const { text, x, baseline, size, weight, isRight } = placed;
    const room = widthDrawn(text, size, weight);
    const [width, height] = [2 * Math.ceil((room * SCALE) / 2), Math.ceil(size * 1.6 * SCALE)];
    wipe(pen);
    draw(pen, { texts: [{ ...placed, x: 0, baseline: size * 1.2, isRight: false }] });
    let greys = '';
    const { data } = pen.getImageData(0, 0, width, height);
    for (let at = 0; at < data.length; at += 4) greys += (data[at]! >> 4).toString(16);
    const place = [width / SCALE, 0, 0, height / SCALE, isRight ? x - room : x, PAGE.height - baseline + size * 1.2 - height / SCALE];
    return `q ${place.map(figure).join(' ')} cm BI /W ${width} /H ${height} /CS /G /BPC 4 /F /AHx ID ${greys}> EI Q`;
  }

  function written(texts: readonly PlacedText[]): string {
    const letters: string[] = [];
    const drawn: string[] = [];
    let look = '';
    for (const placed of texts) {
      const { text, x, baseline, size, weight, colour, isRight } = placed;
      if (!isWestern(text)) drawn.push(picture(placed));
      else if (text) {
        const wanted = `/${isBold(weight) ? 'B' : 'R'} ${size} Tf ${inked(colour)}`;
        if (look !== wanted) letters.push(wanted);
        look = wanted;
        const from = isRight ? x - measure(text, size, weight) : x;
        letters.push(`1 0 0 1 ${figure(from)} ${figure(PAGE.height - baseline)} Tm ${pdfText(text)} Tj`);
      }
    }
    return ['BT', ...letters, 'ET', ...drawn].join('\n');
  }

  const head = await letterheadPicture(printed);
  const shown = `/Head ${write(jpegPicture(head), head.jpeg)} 0 R`;
  const top = `q ${PAGE.width} 0 0 ${HEAD_HEIGHT} 0 ${PAGE.height - HEAD_HEIGHT} cm /Head Do Q`;
  const bodies: number[] = [];
  for await (const { texts, rules } of layoutSheet(sheet, measure)) {
    const lines = rules.map(
      ({ x, y, width, height, colour }) => `${inked(colour)} ${x} ${figure(PAGE.height - y - height)} ${width} ${height} re f`,
    );
    // The page's unit is half a point.
    const body = await packed(['0.5 0 0 0.5 0 0 cm', top, ...lines, written(texts)].join('\n'));
    bodies.push(write(`<< /Length ${body.length} /Filter /FlateDecode >>`, body));
  }

  const pages: number[] = [];
  for (const [index, body] of bodies.entries()) {
    const foot = written(pageFoot(printed, index + 1, bodies.length));
    const contents = `[${body} 0 R ${write(`<< /Length ${foot.length} >>`, foot)} 0 R]`;
    pages.push(write(`<< /Type /Page /Parent ${tree} 0 R /Contents ${contents} >>`));
  }
  const font = (name: string): number => write(`<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`);
  const fonts = `/R ${font('Helvetica')} 0 R /B ${font('Helvetica-Bold')} 0 R`;
  write(`<< /Font << ${fonts} >> /XObject << ${shown} >> >>`, undefined, resources);
  const box = `/MediaBox [0 0 ${PAGE.width / 2} ${PAGE.height / 2}] /Resources ${resources} 0 R`;
  write(`<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((page) => `${page} 0 R`).join(' ')}] ${box} >>`, undefined, tree);
  write(`<< /Type /Catalog /Pages ${tree} 0 R >>`, undefined, root);
  return new Blob(end(), { type: 'application/pdf' });
}
