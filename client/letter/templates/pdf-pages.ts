// The pages of a PDF as pictures: for the paper that a letter is written on, and for a letterhead's tile.
import { services } from '#page/services.ts';
import { letterRenderWidth } from '../rules/page-pictures.ts';

const MOST_PAGES = 500;
const PICTURE_QUALITY = 0.94;
const THUMBNAIL = { width: 280, height: 396, quality: 0.85 };

type Bytes = Uint8Array<ArrayBuffer>;

/** Opens a PDF for as long as `work` takes. */
export async function withPdf<Result>(
  bytes: Bytes,
  work: (pdf: Awaited<ReturnType<NonNullable<typeof services.attachments>['openPdf']>>) => Promise<Result>,
): Promise<Result> {
  const open = new AbortController();
  try {
    const pdf = await services.attachments!.openPdf({ file: new File([bytes], 'letter.pdf') }, open.signal).catch((failure: Error) => {
      if (failure.name !== 'PasswordException') throw failure;
      throw new Error('This PDF is locked with a password. Save a copy without one first.', { cause: failure });
    });
    return await work(pdf);
  } finally {
    open.abort();
  }
}

/** Encoded beside the page's own work, which a long letterhead would hold up. */
async function pictureOf(canvas: HTMLCanvasElement): Promise<string> {
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', PICTURE_QUALITY));
  if (!picture) throw new Error('A page could not be drawn');
  return new Promise((done, fail) => {
    const reader = new FileReader();
    reader.onload = () => done(String(reader.result));
    reader.onerror = () => fail(new Error('A page could not be drawn'));
    reader.readAsDataURL(picture);
  });
}

/** Every page, one after the other. `first` is told the first one while the others are still drawn. */
export function renderLetterPdfPages(bytes: Bytes, first?: (picture: string) => void): Promise<string[]> {
  return withPdf(bytes, async (pdf) => {
    if (pdf.pages > MOST_PAGES) throw new Error('PDF templates are limited to 500 pages');
    const width = letterRenderWidth(pdf.pages);
    const pictures: string[] = [];
    const canvas = document.createElement('canvas');
    for (let number = 1; number <= pdf.pages; number += 1) {
      const page = await pdf.page(number);
      await page.draw(canvas, width / page.width);
      pictures.push(await pictureOf(canvas));
      if (number === 1) first?.(pictures[0]!);
    }
    return pictures;
  });
}

/** The first page in the middle of a white sheet. */
export function renderLetterPdfThumbnail(bytes: Bytes): Promise<string> {
  return withPdf(bytes, async (pdf) => {
    const page = await pdf.page(1);
    const { width, height, quality } = THUMBNAIL;
    const drawn = document.createElement('canvas');
    await page.draw(drawn, Math.min(width / page.width, height / page.height));
    const sheet = Object.assign(document.createElement('canvas'), { width, height });
    const context = sheet.getContext('2d')!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, width, height);
    context.drawImage(drawn, (width - drawn.width) / 2, (height - drawn.height) / 2);
    return sheet.toDataURL('image/jpeg', quality);
  });
}

export const pdfPageCount = (bytes: Bytes): Promise<number> => withPdf(bytes, async ({ pages }) => pages);
