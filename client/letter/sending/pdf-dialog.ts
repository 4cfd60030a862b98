// The letter as it will be handed out: looked at once more, then saved, printed or sent.
import { busy } from '#page/sending/busy.ts';
import { h } from '#ui/h.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { inUse } from '#windows/keyboard/keyboard.ts';
import { issueLetter } from '../certify/certification.ts';
import { closeLetterQr } from '../certify/qr-dialog.ts';
import { $ } from '../dom.ts';
import { prepareLetterPdf, revokeLetterPdf } from '../drawing/letter-pdf.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { letterProfile } from '../owner.ts';
import { state } from '../state.ts';

const say = (words: string): void => {
  $('#letterPdfStatus').textContent = words;
};

let making: Promise<unknown> | undefined;
export const isPdfInTheMaking = (): boolean => !!making;
/** Until the window has its final PDF: the pages that it shows before have no certificate. */
export const letterPdfMade = async (): Promise<unknown> => making;

/** True when the PDF is ready. One that cannot be certified is handed out without a certificate. */
export async function openLetterPdfDialog(expectedProfile = letterProfile()): Promise<boolean> {
  if (!requireLetterMailbox('create and send the PDF document')) return false;
  const dialog = $('#letterPdfDialog');
  say('Creating the final PDF from the current letter...');
  closeLetterQr();
  openFloatingWindow(dialog);
  try {
    const work = busy(async () => {
      const isCertified = await issueLetter(expectedProfile);
      await prepareLetterPdf(expectedProfile);
      return isCertified;
    });
    const made = work
      .catch(() => {})
      .finally(() => {
        if (making === made) making = undefined;
      });
    making = made;
    const isCertified = await work;
    const ready = 'PDF ready. Review it, then download, print or send the actual file.';
    say(isCertified ? ready : `${ready} It has no certificate.`);
    return true;
  } catch (failure) {
    say((failure as Error).message);
    return false;
  } finally {
    if (!dialog.open) revokeLetterPdf();
  }
}

const WIDTH = 595;
const PRINT_QUALITY = 0.92;

/** Writes the pages into the hidden frame, each on a sheet of its own shape. */
async function printLetterCanvases(canvases: readonly HTMLCanvasElement[]): Promise<void> {
  const paper = $('#letterPdfPrintFrame').contentDocument!;
  const heights = canvases.map(({ width, height }) => Math.round((WIDTH * height) / width));
  const sheets = heights.map((height, index) => `@page p${index} { size: ${WIDTH}pt ${height}pt; margin: 0 }`);
  const blocks = heights.map((_, index) => `.letter-print-page:nth-child(${index + 1}) { page: p${index} }`);
  const style = paper.createElement('style');
  style.textContent = `
    @page { size: ${WIDTH}pt ${heights[0] ?? WIDTH}pt; margin: 0 } ${sheets.join(' ')}
    * { margin: 0 } .letter-print-page { width: ${WIDTH}pt; overflow: hidden; break-after: page } .letter-print-page:last-child { break-after: auto }
    img { display: block; width: 100%; height: auto } ${blocks.join(' ')}`;
  const title = paper.createElement('title');
  title.textContent = 'Print';
  const charset = paper.createElement('meta');
  charset.setAttribute('charset', 'utf-8');
  paper.head.replaceChildren(charset, title, style);
  const pictures = canvases.map((canvas) => {
    const picture = paper.createElement('img');
    picture.alt = '';
    picture.src = canvas.toDataURL('image/jpeg', PRINT_QUALITY);
    return picture;
  });
  paper.body.replaceChildren(
    ...pictures.map((picture) => {
      const block = paper.importNode(h('div', { class: 'letter-print-page' }));
      block.append(picture);
      return block;
    }),
  );
  await Promise.allSettled(pictures.map((picture) => picture.decode()));
}

export async function printLetterPdf(): Promise<void> {
  await letterPdfMade();
  try {
    if (state.letterLastRenderedCanvases.length === 0) await prepareLetterPdf(letterProfile());
    await printLetterCanvases(state.letterLastRenderedCanvases);
  } catch (failure) {
    say((failure as Error).message);
    return;
  }
  const frame = $('#letterPdfPrintFrame').contentWindow!;
  const before = inUse();
  frame.focus();
  frame.print();
  // Nobody sees what is typed there.
  before?.focus({ preventScroll: true });
}
