// The letter as a PDF: its pages are drawn here, shown once more, and saved.
import { jpegCanvasesPdf } from '#page/files/jpeg-canvases-pdf.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { letterProfile } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { letterFileName } from '../rules/document-name.ts';
import { newLetterFilingKey } from '../rules/filing-key.ts';
import { state } from '../state.ts';
import { letterheadReady } from '../templates/letterhead.ts';
import { letterPageWords } from '../writing/written-words.ts';
import { renderLetterCanvases } from './draw-pages.ts';

const QUALITY = 0.96;

/** For a mailbox, when one is given: nothing is kept once the person works as another. */
export async function prepareLetterPdf(expectedProfile = ''): Promise<File> {
  revokeLetterPdf();
  await letterheadReady();
  state.letterFilingKey ||= newLetterFilingKey();
  updateLetterFooterMeta();
  const canvases = await renderLetterCanvases();
  const words = letterPageWords().slice(0, canvases.length);
  const jpegs: Blob[] = [];
  const pdf = await jpegCanvasesPdf(canvases, QUALITY, (jpeg) => jpegs.push(jpeg));
  if (expectedProfile && letterProfile() !== expectedProfile) throw new Error('The selected mailbox changed before this finished.');
  revokeLetterPdf();
  const file = new File([pdf], letterFileName($('#letterDocumentName').value), { type: 'application/pdf' });
  state.letterLastRenderedCanvases = canvases;
  state.letterPageJpegs = jpegs;
  state.letterPageWords = words;
  state.letterPdfFile = file;
  state.letterPdfBlobUrl = URL.createObjectURL(file);
  renderLetterPdfPreview(canvases);
  return file;
}

export function revokeLetterPdf(): void {
  if (state.letterPdfBlobUrl) URL.revokeObjectURL(state.letterPdfBlobUrl);
  state.letterPdfBlobUrl = '';
  state.letterPdfFile = undefined;
  state.letterLastRenderedCanvases = [];
  state.letterPageJpegs = [];
  state.letterPageWords = [];
  renderLetterPdfPreview([]);
}

function renderLetterPdfPreview(canvases: readonly HTMLCanvasElement[]): void {
  const page = (canvas: HTMLCanvasElement, index: number): HTMLElement =>
    h('div', { class: 'zunt-pdf-page', role: 'img', 'aria-label': `Page ${index + 1} of ${canvases.length}` }, canvas);
  $('#letterPdfPages').replaceChildren(...canvases.map(page));
}

export function downloadLetterPdf(): void {
  const { letterPdfFile: file, letterPdfBlobUrl: address } = state;
  if (file && address) h('a', { href: address, download: file.name }).click();
}
