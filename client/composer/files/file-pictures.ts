// What a PDF or a film looks like in the text: its first page, a frame of it, or a card with its name.
import type { FileItem } from '#page/files/file-data.ts';
import { drawFirstPage } from '#page/files/pdf-thumbnails.ts';
import { drawScaled } from '#page/files/smaller-picture.ts';
import { h } from '#ui/h.ts';

const WIDTH = 1200;
const PDF_WAIT_MS = 20_000;
const FRAME_WAIT_MS = 8000;
const SEEK_WAIT_MS = 3000;

const jpegOf = (canvas: HTMLCanvasElement, quality = 0.85): string => canvas.toDataURL('image/jpeg', quality);

/** A surface that lets nothing shine through. */
function surface(width: number, height: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = h('canvas', { width: Math.max(1, Math.round(width)), height: Math.max(1, Math.round(height)) });
  return [canvas, canvas.getContext('2d', { alpha: false })!];
}

export async function composePdfPicture(item: FileItem): Promise<string> {
  return jpegOf(await drawFirstPage(item, ({ width }) => WIDTH / width, PDF_WAIT_MS));
}

export async function composeVideoPicture(file: File, name: string): Promise<string> {
  const address = URL.createObjectURL(file);
  try {
    const film = h('video', { playsinline: true, preload: 'auto' });
    film.muted = true;
    film.src = address;
    await happened(film, 'loadeddata', FRAME_WAIT_MS);
    if (film.duration > 0.4) {
      film.currentTime = Math.min(1, film.duration / 3);
      await happened(film, 'seeked', SEEK_WAIT_MS).catch(() => {});
    }
    const { videoWidth, videoHeight } = film;
    const canvas = drawScaled(film, { width: videoWidth, height: videoHeight }, Math.min(1, WIDTH / videoWidth));
    drawComposePlayMark(canvas.getContext('2d')!, canvas.width, canvas.height);
    film.removeAttribute('src');
    film.load();
    return jpegOf(canvas);
  } catch {
    return composeFileCardPicture('video', name);
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Rejects when the film cannot be read, or nothing happens within the time. */
function happened(film: HTMLVideoElement, event: 'loadeddata' | 'seeked', withinMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('timeout')), withinMs);
    const end = (settle: () => void) => () => {
      clearTimeout(timer);
      settle();
    };
    film.addEventListener(event, end(resolve), { once: true });
    film.addEventListener(
      'error',
      end(() => reject(new Error('unreadable'))),
      { once: true },
    );
  });
}

/** A white triangle on a dark disc, in the middle of an area. */
function drawComposePlayMark(context: CanvasRenderingContext2D, width: number, height: number): void {
  const [x, y] = [width / 2, height / 2];
  const radius = Math.max(28, 0.12 * Math.min(width, height));
  context.fillStyle = 'rgb(0 0 0 / 0.55)';
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
  context.fillStyle = '#fff';
  context.beginPath();
  context.moveTo(x - 0.35 * radius, y - 0.5 * radius);
  context.lineTo(x + 0.55 * radius, y);
  context.lineTo(x - 0.35 * radius, y + 0.5 * radius);
  context.fill();
}

export function composeFileCardPicture(kind: 'pdf' | 'video', name: string): string {
  const [canvas, context] = surface(WIDTH, 420);
  context.fillStyle = '#f7f2ec';
  context.fillRect(0, 0, canvas.width, canvas.height);
  if (kind === 'video') drawComposePlayMark(context, WIDTH, 330);
  context.textAlign = 'center';
  if (kind === 'pdf') {
    context.fillStyle = '#9b1c20';
    context.font = 'bold 120px Arial, sans-serif';
    context.fillText('PDF', WIDTH / 2, 230);
  }
  context.fillStyle = '#171315';
  context.font = '600 38px Arial, sans-serif';
  context.fillText([...name].slice(0, 48).join(''), WIDTH / 2, 370);
  return jpegOf(canvas, 0.9);
}
