// The first pages of PDFs as small pictures. One is drawn after the other, so that ten of them do not stop the page.
import { services } from '../services.ts';
import type { FileItem } from './file-data.ts';

const LONGER_SIDE = 144;
const LONGEST_WAIT_MS = 15_000;

/** What is to be seen of a page: its width and height are in points. */
type Scale = (page: { width: number; height: number }) => number;

/** Draws the first page of a PDF. Rejects when it cannot be read within the time, or asks for a password. */
export async function drawFirstPage(item: FileItem, scale: Scale, withinMs: number): Promise<HTMLCanvasElement> {
  if (!services.attachments) throw new Error('This page shows no PDFs');
  const ending = new AbortController();
  const timer = setTimeout(() => ending.abort(), withinMs);
  try {
    const page = await (await services.attachments.openPdf(item, ending.signal)).page(1);
    const canvas = document.createElement('canvas');
    await page.draw(canvas, scale(page));
    return canvas;
  } finally {
    clearTimeout(timer);
    ending.abort();
  }
}

const thumbnails = new WeakMap<FileItem, Promise<string>>();
let lastDrawn: Promise<unknown> = Promise.resolve();

/** The address of a PDF's first page, drawn once. */
export function attachmentThumbnail(item: FileItem): Promise<string> {
  const known = thumbnails.get(item);
  if (known) return known;
  const draw = async (): Promise<string> => {
    const canvas = await drawFirstPage(item, ({ width, height }) => LONGER_SIDE / Math.max(width, height), LONGEST_WAIT_MS);
    return canvas.toDataURL('image/png');
  };
  const drawn = lastDrawn.then(draw, draw);
  lastDrawn = drawn.catch(() => {});
  thumbnails.set(item, drawn);
  return drawn;
}
