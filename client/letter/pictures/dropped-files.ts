// Pictures and PDFs that are dropped, pasted or chosen come onto the letter as pictures.
import { toast } from '#page/drawing/toast.ts';
import { $ } from '../dom.ts';
import { sameLetter } from '../owner.ts';
import { letterPages, pageOf } from '../pages/pages.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { isLetterDropPdf, isPictureFile, LETTER_DROP_MAX_BYTES, LETTER_DROP_PDF_PAGES } from '../rules/picture-kinds.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { withPdf } from '../templates/pdf-pages.ts';
import { activeLetterPageBody } from '../writing/selection.ts';
import { boundedLetterCloudImage, boundedLetterJpeg } from './bounded-pictures.ts';
import { insertLetterImage, NEXT_PICTURE } from './placed-assets.ts';

const PAGE_WIDTH = 1400;

export const letterTransferFiles = (transfer: DataTransfer | null): File[] => [...(transfer?.files ?? [])];
export const letterDragCarriesFiles = ({ dataTransfer }: DragEvent): boolean => !!dataTransfer?.types.includes('Files');

function letterPageAt(x?: number, y?: number): HTMLElement {
  const under = Number.isFinite(x) && Number.isFinite(y) ? document.elementsFromPoint(x!, y!) : [];
  return (
    under.find((element): element is HTMLElement => element.matches('.letter-page')) ?? pageOf(activeLetterPageBody()) ?? letterPages()[0]!
  );
}

async function letterPdfPageImages(file: File): Promise<{ pictures: string[]; total: number }> {
  return withPdf(new Uint8Array(await file.arrayBuffer()), async (pdf) => {
    const pictures: string[] = [];
    const canvas = document.createElement('canvas');
    for (let number = 1; number <= Math.min(pdf.pages, LETTER_DROP_PDF_PAGES); number += 1) {
      const page = await pdf.page(number);
      await page.draw(canvas, PAGE_WIDTH / page.width);
      pictures.push(boundedLetterJpeg(canvas, canvas.width, canvas.height));
    }
    return { pictures, total: pdf.pages };
  });
}

export async function insertLetterFiles(files: readonly File[], clientX?: number, clientY?: number): Promise<void> {
  if (!$('#letterCreatorDialog').open) return;
  const page = letterPageAt(clientX, clientY);
  const isWanted = sameLetter();
  let count = 0;
  let revision: number | undefined;
  const place = (picture: string, name: string): void => {
    if (!isWanted() || !page.isConnected) throw new Error('Another letter was opened meanwhile');
    const isFurther = state.letterDocumentRevision === revision;
    insertLetterImage(picture, 'image', name, { page, clientX, clientY, offset: NEXT_PICTURE * count, isFurther });
    count += 1;
    // The next file may take seconds.
    invalidateLetterCertification();
    revision = state.letterDocumentRevision;
  };
  const skipped: string[] = [];
  for (const file of files) {
    const { name } = file;
    try {
      if (file.size > LETTER_DROP_MAX_BYTES) throw new Error(`${name} is larger than 50 MB`);
      if (isPictureFile(file)) {
        const record = { id: '', localFile: file, fileName: name, contentType: file.type || 'image/jpeg' };
        place(await boundedLetterCloudImage(record), name.slice(0, 120));
      } else if (isLetterDropPdf(file)) {
        const { pictures, total } = await letterPdfPageImages(file);
        for (const [index, picture] of pictures.entries()) place(picture, `${name.slice(0, 100)} - page ${index + 1}`);
        if (total > pictures.length) toast(`${name}: the first ${pictures.length} of ${total} pages were placed on the letter`);
      } else skipped.push(name);
    } catch (failure) {
      skipped.push(`${name} (${(failure as Error).message})`);
    }
  }
  if (count > 0 && isWanted()) {
    recordLetterEvent(count === 1 ? 'Picture dropped onto the letter' : `${count} pictures dropped onto the letter`);
  }
  if (skipped.length > 0) toast(`Only pictures and PDFs can be placed on a letter: ${skipped.join(', ')}`, 'error', 7000);
}
