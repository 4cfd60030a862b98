// Draws the sides of a business card, and the card as it turns.
import { cardSize, turned } from './rules/turn.ts';

const QUALITY = 0.92;

/** A picture in the middle of a white card, whole. With round corners it is to be looked at, without to be sent. */
export function cardSide(
  picture: HTMLImageElement,
  { width, height }: { width: number; height: number },
  isRound = true,
): HTMLCanvasElement {
  const side = Object.assign(document.createElement('canvas'), { width, height });
  const pen = side.getContext('2d')!;
  if (isRound) {
    pen.beginPath();
    pen.roundRect(0, 0, width, height, Math.round(Math.min(width, height) * 0.05));
    pen.clip();
  }
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, width, height);
  const scale = Math.min(width / picture.naturalWidth, height / picture.naturalHeight);
  const [across, down] = [picture.naturalWidth * scale, picture.naturalHeight * scale];
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, (width - across) / 2, (height - down) / 2, across, down);
  return side;
}

export const sizeOf = ({ naturalWidth, naturalHeight }: HTMLImageElement): { width: number; height: number } =>
  cardSize({ width: naturalWidth, height: naturalHeight });

/** Both sides as they are sent. */
export function cardFaces(front: HTMLImageElement, back: HTMLImageElement): { front: string; back: string } {
  const size = sizeOf(front);
  const asJpeg = (picture: HTMLImageElement): string => cardSide(picture, size, false).toDataURL('image/jpeg', QUALITY);
  return { front: asJpeg(front), back: asJpeg(back) };
}

interface Moment {
  front: HTMLCanvasElement;
  back: HTMLCanvasElement;
  width: number;
  height: number;
  /** In degrees. */
  angle: number;
}

export function drawTurn(pen: CanvasRenderingContext2D, { front, back, width, height, angle }: Moment): void {
  const { isFront, strips, shade } = turned(width, angle);
  const side = isFront ? front : back;
  const frame = pen.canvas.height;
  pen.clearRect(0, 0, width, frame);
  const slice = width / 140;
  for (const strip of strips) {
    const tall = height * strip.scale;
    pen.drawImage(side, strip.from, 0, slice, height, strip.left, (frame - tall) / 2, strip.width, tall);
  }
  if (shade <= 0.01) return;
  pen.globalCompositeOperation = 'source-atop';
  pen.fillStyle = `rgb(0 0 0 / ${shade})`;
  pen.fillRect(0, 0, width, frame);
  pen.globalCompositeOperation = 'source-over';
}
