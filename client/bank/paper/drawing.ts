// The pen with which papers are drawn. It writes in the device's own typeface, and so in every script.
import { whenBroken } from '#page/files/second-try.ts';
import { letterhead, type Measure, PAGE, type Printed, type SheetPage } from '../rules/sheet-layout.ts';

/** Pixels to a unit of the page. */
export const SCALE = 1.5;
export const QUALITY = 0.92;
const FONTS = '-apple-system, BlinkMacSystemFont, "Segoe UI", "Helvetica Neue", Helvetica, Arial, sans-serif';
const LOGO = { x: 72, y: 64, width: 210 };

let logo: HTMLImageElement | undefined;
/** Until it is there, papers are printed without it. */
export function loadLogo(): void {
  logo = new Image();
  logo.src = '/bank-assets/dezezir-logo.webp';
  whenBroken(logo);
}

const font = (size: number, weight: number): string => `${weight} ${size}px ${FONTS}`;

/** A pen on white paper of this size, in the page's units. */
export function penOn(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(width * SCALE);
  canvas.height = Math.ceil(height * SCALE);
  const pen = canvas.getContext('2d', { alpha: false });
  if (!pen) throw new Error('This browser cannot draw the page');
  pen.scale(SCALE, SCALE);
  wipe(pen);
  return pen;
}

export function wipe(pen: CanvasRenderingContext2D): void {
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, PAGE.width, PAGE.height);
}

export const measureWith =
  (pen: CanvasRenderingContext2D): Measure =>
  (text, size, weight) => {
    const wanted = font(size, weight);
    if (pen.font !== wanted) pen.font = wanted;
    return pen.measureText(text).width;
  };

export function draw(pen: CanvasRenderingContext2D, { texts, rules = [] }: Pick<SheetPage, 'texts'> & Partial<SheetPage>): void {
  for (const { x, y, width, height, colour } of rules) {
    pen.fillStyle = colour;
    pen.fillRect(x, y, width, height);
  }
  for (const { text, x, baseline, size, weight, colour, isRight } of texts) {
    pen.font = font(size, weight);
    pen.fillStyle = colour;
    pen.textAlign = isRight ? 'right' : 'left';
    pen.fillText(text, x, baseline);
  }
}

export function drawLetterhead(pen: CanvasRenderingContext2D, printed: Printed): void {
  if (logo?.complete && logo.naturalWidth) {
    pen.drawImage(logo, LOGO.x, LOGO.y, LOGO.width, Math.round((LOGO.width * logo.naturalHeight) / logo.naturalWidth));
  }
  draw(pen, letterhead(printed));
}
