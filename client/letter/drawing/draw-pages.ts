// Draws the letter's pages as pictures: for its PDF, to print them, to file them. What stands on the screen is measured and drawn again.
import { $ } from '../dom.ts';
import { keptPicturesShown } from '../kept/kept-pictures.ts';
import { loadLetterImage } from '../pages/letter-images.ts';
import { letterPages } from '../pages/pages.ts';
import { flushLetterRepagination } from '../pages/pagination.ts';
import { LETTER_PAGE_PX_PER_CM, letterRenderWidth } from '../rules/page-pictures.ts';
import { state } from '../state.ts';
import { drawPageText, type PageDrawing } from './draw-text.ts';

const NOT_SHOWN = 'Open the Letter Creator before creating the PDF';

/** The pages without what stands at their foot, and without the rows that `left` names. */
export async function renderLetterBodyCanvases(left = ''): Promise<HTMLCanvasElement[]> {
  await keptPicturesShown();
  flushLetterRepagination();
  const pages = drawnPages();
  if (!pages.length) throw new Error(NOT_SHOWN);
  const width = letterRenderWidth(pages.length);
  const canvases = [];
  for (const page of pages) canvases.push(await drawPage(page, width, left));
  return canvases;
}

/** Up to the last page that holds anything, or that belongs to the letterhead. */
function drawnPages(): HTMLElement[] {
  const pages = letterPages();
  const holds = (page: HTMLElement): boolean =>
    !!page.querySelector('.letter-page-body')!.textContent!.trim() || !!page.querySelector('.letter-placed-asset');
  return pages.slice(0, Math.max(1, pages.findLastIndex(holds) + 1, state.letterReservedPages));
}

async function drawPage(page: HTMLElement, width: number, left: string): Promise<HTMLCanvasElement> {
  const template = page.querySelector<HTMLImageElement>(':scope > .letterhead-template');
  const pictures = [...page.querySelectorAll('img')].filter(
    (picture) => picture !== template && picture.id !== 'letterFooterQr' && picture.checkVisibility({ visibilityProperty: true }),
  );
  // All are there before the first is drawn, so that the page is drawn as it stands at one moment.
  const load = async (picture: HTMLImageElement): Promise<[HTMLImageElement, HTMLImageElement]> => [
    picture,
    await loadLetterImage(picture.currentSrc || picture.src),
  ];
  const letterhead = template?.getAttribute('src') ? await loadLetterImage(template.src) : undefined;
  const loaded = await Promise.all(pictures.map(load));

  const box = page.getBoundingClientRect();
  if (!box.width || !box.height) throw new Error(NOT_SHOWN);
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = Math.round((width * box.height) / box.width);
  // It is read again, to be encoded.
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  if (letterhead) context.drawImage(letterhead, 0, 0, canvas.width, canvas.height);

  const drawing: PageDrawing = {
    context,
    left: box.left,
    top: box.top,
    across: canvas.width / box.width,
    down: canvas.height / box.height,
    scale: canvas.height / page.offsetHeight,
  };
  const isBehind = ([picture]: (typeof loaded)[number]): boolean =>
    picture.closest<HTMLElement>('.letter-placed-asset')?.dataset.wrap === 'behind';
  const placeOf = (element: Element): [x: number, y: number, width: number, height: number] => {
    const { left, top, width: across, height: down } = element.getBoundingClientRect();
    return [(left - drawing.left) * drawing.across, (top - drawing.top) * drawing.down, across * drawing.across, down * drawing.down];
  };
  const draw = ([picture, image]: (typeof loaded)[number]): void => context.drawImage(image, ...placeOf(picture));
  loaded.filter(isBehind).forEach(draw);
  const body = page.querySelector<HTMLElement>('.letter-page-body')!;
  context.save();
  context.beginPath();
  // A list's numbers may stand in the margin.
  const [, top, , height] = placeOf(body);
  context.rect(0, top, canvas.width, height);
  context.clip();
  drawPageText(drawing, body, left);
  context.restore();
  loaded.filter((picture) => !isBehind(picture)).forEach(draw);
  return canvas;
}

const FOOTER_INK = '#342e31';
const FOOTER_FONT = 'Arial, sans-serif';
const QR_CM = 0.95;

/** The filing key, the page's number and, on a certified letter, its QR code. */
function drawLetterFooter(canvas: HTMLCanvasElement, pageNumber: number, totalPages: number): void {
  const { width, height } = canvas;
  const context = canvas.getContext('2d')!;
  const unit = width / 1190;
  const cm = LETTER_PAGE_PX_PER_CM * unit;
  context.fillStyle = FOOTER_INK;
  context.direction = 'ltr';
  if (state.letterFilingKey) {
    context.font = `700 ${15 * unit}px ${FOOTER_FONT}`;
    context.textAlign = 'left';
    context.fillText(state.letterFilingKey, cm, height - cm / 2);
  }
  context.font = `${12 * unit}px ${FOOTER_FONT}`;
  context.textAlign = 'center';
  context.fillText(`Page ${pageNumber} of ${totalPages}`, width / 2, height - cm / 2);
  const qr = $('#letterFooterQr');
  if ($('#letterFooterCertification').hidden || !qr.src.startsWith('data:image/png')) return;
  context.imageSmoothingQuality = 'high';
  // On the foot's own line: higher up it would cover the last words of a full page.
  context.drawImage(qr, width - (1 + QR_CM) * cm, height - (0.5 + QR_CM) * cm, QR_CM * cm, QR_CM * cm);
}

export async function renderLetterCanvases(): Promise<HTMLCanvasElement[]> {
  const canvases = await renderLetterBodyCanvases();
  for (const [index, canvas] of canvases.entries()) drawLetterFooter(canvas, index + 1, canvases.length);
  return canvases;
}
