// A PDF whose pages are pictures: what the site itself writes as a file to keep.

export interface JpegPage {
  /** Of the picture, in pixels. The page is as wide as A4 and as high as the picture's shape makes it. */
  width: number;
  height: number;
  jpeg: Uint8Array<ArrayBuffer>;
}

const PAGE_WIDTH = 595;

/** The file in parts, in their order. */
export function jpegPagesPdf(pages: readonly JpegPage[]): Uint8Array<ArrayBuffer>[] {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  const offsets: number[] = [];
  let written = 0;
  const write = (part: string | Uint8Array<ArrayBuffer>): void => {
    const bytes = typeof part === 'string' ? new TextEncoder().encode(part) : part;
    parts.push(bytes);
    written += bytes.length;
  };
  const object = (dictionary: string, stream?: string | Uint8Array<ArrayBuffer>): void => {
    offsets.push(written);
    write(`${offsets.length} 0 obj\n${dictionary}`);
    if (stream !== undefined) {
      write('\nstream\n');
      write(stream);
      write('\nendstream');
    }
    write('\nendobj\n');
  };

  write('%PDF-1.4\n');
  object('<< /Type /Catalog /Pages 2 0 R >>');
  object(`<< /Type /Pages /Kids [${pages.map((_, index) => `${3 + 3 * index} 0 R`).join(' ')}] /Count ${pages.length} >>`);
  for (const { width, height, jpeg } of pages) {
    const own = offsets.length + 1;
    const pageHeight = Math.round((PAGE_WIDTH * height) / width);
    const box = `[0 0 ${PAGE_WIDTH} ${pageHeight}]`;
    const drawing = `q ${PAGE_WIDTH} 0 0 ${pageHeight} 0 0 cm /Im0 Do Q`;
    object(`<< /Type /Page /Parent 2 0 R /MediaBox ${box} /Resources << /XObject << /Im0 ${own + 2} 0 R >> >> /Contents ${own + 1} 0 R >>`);
    object(`<< /Length ${drawing.length} >>`, drawing);
    object(
      `<< /Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.length} >>`,
      jpeg,
    );
  }
  const table = written;
  const count = offsets.length + 1;
  write(`xref\n0 ${count}\n0000000000 65535 f \n`);
  for (const offset of offsets) write(`${String(offset).padStart(10, '0')} 00000 n \n`);
  write(`trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF`);
  return parts;
}
