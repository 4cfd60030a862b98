import { type JpegPage, jpegPagesPdf } from '../rules/jpeg-pages-pdf.ts';

export async function jpegOf(canvas: HTMLCanvasElement, quality: number, taken?: (picture: Blob) => void): Promise<JpegPage> {
  const { width, height } = canvas;
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
  if (!picture) throw new Error('This page could not be drawn.');
  taken?.(picture);
  return { width, height, jpeg: new Uint8Array(await picture.arrayBuffer()) };
}

/**
 * Writes drawn pages as a PDF. Each is taken over before the next is asked for, so a generator can draw them all on one canvas. `taken` is
 * told each page's picture, for whoever needs these too.
 */
export async function jpegCanvasesPdf(
  canvases: Iterable<HTMLCanvasElement> | AsyncIterable<HTMLCanvasElement>,
  quality: number,
  taken?: (picture: Blob) => void,
): Promise<Blob> {
  const pages: JpegPage[] = [];
  for await (const canvas of canvases) pages.push(await jpegOf(canvas, quality, taken));
  return new Blob(jpegPagesPdf(pages), { type: 'application/pdf' });
}
