import { type JpegPage, jpegPagesPdf } from './rules/jpeg-pages-pdf.ts';

/**
 * Writes drawn pages as a PDF. Each is taken over before the next is asked for, so a generator can draw them all on one canvas. `taken` is
 * told each page's picture, for whoever needs these too.
 */
export async function jpegCanvasesPdf(
  canvases: Iterable<HTMLCanvasElement>,
  quality: number,
  taken?: (picture: Blob) => void,
): Promise<Blob> {
  const pages: JpegPage[] = [];
  for (const canvas of canvases) {
    const { width, height } = canvas;
    const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
    if (!picture) throw new Error('This page could not be drawn.');
    taken?.(picture);
    pages.push({ width, height, jpeg: new Uint8Array(await picture.arrayBuffer()) });
  }
  return new Blob(jpegPagesPdf(pages), { type: 'application/pdf' });
}
