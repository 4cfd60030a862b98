// Certificate paper as pictures. Drawing the lathe work takes long, so that is done once for each paper; words are laid upon it.
import sharp from 'sharp';
import { inTurn } from '../../base/heavy-work/turns.ts';
import { certificatePaper, HEIGHT, type Paper, WIDTH } from './paper.ts';

export const PICTURE_WIDTHS = [240, 480, 960, 1280, 1920] as const;
/** As sharp as paper needs it. */
const PRINTED = 2828;
const KEPT_PAPERS = 40;
const drawn = new Map<string, Promise<Buffer>>();

function paperPicture(paper: Paper, width: number): Promise<Buffer> {
  const name = `${width} ${JSON.stringify(paper)}`;
  const draw = (): Promise<Buffer> =>
    sharp(Buffer.from(certificatePaper(paper)))
      .resize(width)
      .jpeg({ quality: 92 })
      .toBuffer();
  const known = drawn.get(name) ?? inTurn(draw);
  // The longest unasked goes first.
  drawn.delete(name);
  drawn.set(name, known);
  known.catch(() => drawn.delete(name));
  if (drawn.size > KEPT_PAPERS) drawn.delete(drawn.keys().next().value!);
  return known;
}

export async function certificatePicture(paper: Paper, words = '', width: number = PRINTED): Promise<Uint8Array<ArrayBuffer>> {
  const base = await paperPicture(paper, width);
  if (!words) return new Uint8Array(base);
  const height = Math.round((width * HEIGHT) / WIDTH);
  const layer = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${width}" height="${height}">${words}</svg>`;
  return new Uint8Array(
    await sharp(base)
      .composite([{ input: Buffer.from(layer) }])
      .jpeg({ quality: 86 })
      .toBuffer(),
  );
}

/** A landscape A4 page for each picture, which fills it. */
export function picturePdf(pictures: readonly Uint8Array[], title: string): Uint8Array<ArrayBuffer> {
  const page = [842, 595];
  const draw = `q ${page[0]} 0 0 ${page[1]} 0 0 cm /P Do Q`;
  const name = Buffer.from(`\ufeff${title}`, 'utf16le').swap16().toString('hex');
  const parts: (string | Uint8Array)[] = [];
  const places: number[] = [];
  let length = 0;
  const add = (part: string | Uint8Array): void => {
    parts.push(part);
    length += typeof part === 'string' ? Buffer.byteLength(part, 'latin1') : part.length;
  };
  const object = (...content: (string | Uint8Array)[]): void => {
    places.push(length);
    add(`${places.length} 0 obj\n`);
    for (const part of content) add(part);
    add('\nendobj\n');
  };
  const FIRST = 5;
  const height = Math.round((PRINTED * HEIGHT) / WIDTH);
  add('%PDF-1.4\n');
  object('<</Type/Catalog/Pages 2 0 R>>');
  object(`<</Type/Pages/Kids[${pictures.map((_, index) => `${FIRST + 2 * index} 0 R`).join(' ')}]/Count ${pictures.length}>>`);
  object(`<</Length ${draw.length}>>stream\n${draw}\nendstream`);
  object(`<</Title<${name}>>>`);
  pictures.forEach((jpeg, index) => {
    const resources = `<</XObject<</P ${FIRST + 2 * index + 1} 0 R>>>>`;
    object(`<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${page.join(' ')}]/Resources${resources}/Contents 3 0 R>>`);
    object(
      `<</Type/XObject/Subtype/Image/Width ${PRINTED}/Height ${height}/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/DCTDecode/Length ${jpeg.length}>>stream\n`,
      jpeg,
      '\nendstream',
    );
  });
  const start = length;
  const table = places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  add(
    `xref\n0 ${places.length + 1}\n0000000000 65535 f \n${table}trailer\n<</Size ${places.length + 1}/Root 1 0 R/Info 4 0 R>>\nstartxref\n${start}\n%%EOF`,
  );
  return new Uint8Array(Buffer.concat(parts.map((part) => (typeof part === 'string' ? Buffer.from(part, 'latin1') : part))));
}
