// A PDF whose pages are pictures: what the site itself writes as a file to keep.
import { pdfObjects } from './pdf-objects.ts';

export interface JpegPage {
  /** Of the picture, in pixels. The page is as wide as A4 and as high as the picture's shape makes it. */
  width: number;
  height: number;
  jpeg: Uint8Array<ArrayBuffer>;
}

const PAGE_WIDTH = 595;

/** What a picture's object says of it. */
export const jpegPicture = ({ width, height, jpeg }: JpegPage): string =>
  `<< /Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.length} >>`;

/** The file in parts, in their order. */
export function jpegPagesPdf(pages: readonly JpegPage[]): Uint8Array<ArrayBuffer>[] {
  const { write, end } = pdfObjects();
  write('<< /Type /Catalog /Pages 2 0 R >>');
  write(`<< /Type /Pages /Kids [${pages.map((_, index) => `${3 + 3 * index} 0 R`).join(' ')}] /Count ${pages.length} >>`);
  pages.forEach((page, index) => {
    const { width, height, jpeg } = page;
    const own = 3 + 3 * index;
    const pageHeight = Math.round((PAGE_WIDTH * height) / width);
    const box = `[0 0 ${PAGE_WIDTH} ${pageHeight}]`;
    const drawing = `q ${PAGE_WIDTH} 0 0 ${pageHeight} 0 0 cm /Im0 Do Q`;
    write(`<< /Type /Page /Parent 2 0 R /MediaBox ${box} /Resources << /XObject << /Im0 ${own + 2} 0 R >> >> /Contents ${own + 1} 0 R >>`);
    write(`<< /Length ${drawing.length} >>`, drawing);
    write(jpegPicture(page), jpeg);
  });
  return end();
}
