// Opens a PDF and shows its pages in an element. The renderer is large and loaded with the first PDF that somebody looks at.
import type { PDFDocumentLoadingTask, PDFDocumentProxy } from 'pdfjs-dist';
import type { TextContent } from 'pdfjs-dist/types/src/display/api.js';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { base64Blob, type FileItem, saveToDevice } from '#page/files/file-data.ts';
import { busy } from '#page/sending/busy.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { h } from '#ui/h.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import sheet from './pdf.css?inline';
import { layText, type Renderer } from './pdf-layers.ts';
import { showCard, showFitted, showPages } from './pdf-pages.ts';
import type { OpenPdf } from './services.ts';
import './pdf.css';

// Its build for older browsers: the other one needs those of the last year.
const loadRenderer = onFirstUse(async () => {
  const [renderer, worker] = await Promise.all([
    import('pdfjs-dist/legacy/build/pdf.mjs'),
    import('pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'),
  ]);
  renderer.GlobalWorkerOptions.workerSrc = worker.default;
  return renderer;
});

/** `glyphs` draws letters as outlines, so that none of the document's fonts come into the page that shows it. */
async function read(
  data: Uint8Array<ArrayBuffer>,
  glyphs: boolean,
  ownerDocument = document,
): Promise<{ renderer: Renderer; task: PDFDocumentLoadingTask }> {
  const renderer = await loadRenderer();
  // Fonts, character maps and decoders that some files need, beside the other files of the site.
  const folder = import.meta.env.DEV ? '/node_modules/pdfjs-dist' : `/assets/pdfjs-${renderer.version}`;
  const task = renderer.getDocument({
    data,
    isEvalSupported: false,
    disableFontFace: glyphs,
    ownerDocument,
    cMapUrl: `${folder}/cmaps/`,
    cMapPacked: true,
    standardFontDataUrl: `${folder}/standard_fonts/`,
    wasmUrl: `${folder}/wasm/`,
  });
  task.onPassword = () => void task.destroy();
  return { renderer, task };
}

/** What each element shows. Ending it stops its download and its drawing and frees the document. */
const drawings = new WeakMap<HTMLElement, { ending: AbortController; pdf?: PDFDocumentProxy }>();

/** Lets go of an element's document when nobody looks at it any more. */
export const closePdf = (container: HTMLElement): void => drawings.get(container)?.ending.abort();

interface Source {
  bytes(signal: AbortSignal): Promise<Uint8Array<ArrayBuffer>>;
  /** The first page alone, every page, every page with text to select and fields to fill, or each whole within its element. */
  show: 'card' | 'pages' | 'form' | 'fitted';
  failed: string;
}

/** Gives the document. A failure is told in the container and never thrown; then it gives null. */
export async function drawPdf(container: HTMLElement, { bytes, show, failed }: Source): Promise<PDFDocumentProxy | null> {
  closePdf(container);
  const ending = new AbortController();
  const { signal } = ending;
  drawings.set(container, { ending });
  const fail = (failure: unknown): void => {
    if (signal.aborted) return;
    ending.abort();
    container.classList.remove('is-loading');
    container.replaceChildren(h('p', { class: 'quiet', title: failure instanceof Error ? failure.message : String(failure) }, failed));
  };
  container.classList.add('is-loading');
  container.replaceChildren('Loading PDF…');
  try {
    const [data] = await Promise.all([bytes(signal), loadRenderer()]);
    signal.throwIfAborted();
    const { renderer, task } = await read(data, show === 'pages', container.ownerDocument);
    signal.addEventListener('abort', () => void task.destroy());
    const pdf = await task.promise;
    drawings.set(container, { ending, pdf });
    container.replaceChildren();
    container.classList.remove('is-loading');
    const place = { renderer, pdf, container };
    if (show === 'form') guardForm(container, signal);
    if (show === 'fitted') await showFitted({ ...place, signal });
    else if (show !== 'card') await showPages({ ...place, isForm: show === 'form', signal, fail });
    else {
      await showCard(place);
      ending.abort();
    }
    return pdf;
  } catch (failure) {
    fail(failure);
    return null;
  }
}

async function fetchPdf(address: string, signal: AbortSignal): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = await fetchFile(address, { cache: 'no-store', signal }, 'PDF request failed');
  if (new TextDecoder().decode(bytes.subarray(0, 5)) !== '%PDF-') throw new Error('The attachment response is not a PDF');
  return bytes;
}

const withSheet = new WeakSet<Document>([document]);
/** Another page of the site has no sheet for what lies over a PDF. */
function bringSheet(page: Document): void {
  const { defaultView } = page;
  if (withSheet.has(page) || !defaultView) return;
  withSheet.add(page);
  const brought = new (defaultView as Window & typeof globalThis).CSSStyleSheet();
  brought.replaceSync(sheet);
  page.adoptedStyleSheets.push(brought);
}

/** A PDF whose pages somebody else draws, perhaps into another page of the site. Rejects when it cannot be read. */
export async function openPdf(source: string | FileItem, signal: AbortSignal): Promise<OpenPdf> {
  const bytes = typeof source === 'string' ? fetchPdf(source, signal) : base64Blob(source).arrayBuffer();
  const [data] = await Promise.all([bytes, loadRenderer()]);
  signal.throwIfAborted();
  const { renderer, task } = await read(new Uint8Array(data), true);
  signal.addEventListener('abort', () => void task.destroy());
  const pdf = await task.promise;
  return {
    pages: pdf.numPages,
    async page(number) {
      const page = await pdf.getPage(number);
      const { width, height } = page.getViewport({ scale: 1 });
      return {
        width,
        height,
        async draw(canvas, scale) {
          const viewport = page.getViewport({ scale });
          Object.assign(canvas, { width: Math.round(viewport.width), height: Math.round(viewport.height) });
          await page.render({ canvas, viewport }).promise;
        },
        async layText(place, canvas) {
          bringSheet(place.ownerDocument);
          for (const axis of ['x', 'y']) place.style.setProperty(`--scale-round-${axis}`, '1px');
          await layText(renderer, { page, place, canvas, scale: 1 });
        },
        async words() {
          // Safari has no loop over a stream, which the whole text at once would need.
          const reader = page.streamTextContent().getReader();
          const words: string[] = [];
          for (;;) {
            const { done, value } = (await reader.read()) as ReadableStreamReadResult<TextContent>;
            if (done) return words.join(' ');
            words.push(...value.items.flatMap((item) => ('str' in item ? item.str : [])));
          }
        },
      };
    },
  };
}

/** Draws a PDF of the server: every page with its text and fields, or the first page for a card. */
export async function renderRemotePdf(address: string, container: HTMLElement, allPages = false): Promise<void> {
  await drawPdf(container, {
    bytes: (signal) => fetchPdf(address, signal),
    show: allPages ? 'form' : 'card',
    failed: 'PDF preview unavailable. Download the original file.',
  });
}

/** Draws every page of a PDF that the page itself holds. */
export async function renderLocalPdf(blob: Blob, container: HTMLElement): Promise<void> {
  await drawPdf(container, {
    bytes: async () => new Uint8Array(await blob.arrayBuffer()),
    show: 'pages',
    failed: 'PDF preview unavailable or password protected. Download the original file.',
  });
}

/** By element: what stood in its fields when they were saved last, or handed on. */
const taken = new WeakMap<HTMLElement, string>();
const filledIn = (container: HTMLElement): string =>
  isFilledPdf(container) ? drawings.get(container)!.pdf!.annotationStorage.serializable.hash : '';
const isUnsavedForm = (container: HTMLElement): boolean => ![taken.get(container) ?? '', ''].includes(filledIn(container));

/** Whether an element's document may go; where a form was filled in and not saved, its person is asked. */
export function mayDropForm(container: HTMLElement): boolean {
  if (!isUnsavedForm(container)) return true;
  const goes = confirm('What you filled in is not saved. Close all the same?');
  // Its page may end next, and asks nothing more.
  if (goes) taken.set(container, filledIn(container));
  return goes;
}

/** While a form stands in a page, neither that nor a window around it ends without a question. */
function guardForm(container: HTMLElement, signal: AbortSignal): void {
  signal.addEventListener('abort', unfinished({ isAtRisk: () => isUnsavedForm(container) }));
  const ask = (event: Event): void => {
    const { root } = (event as CustomEvent<{ root: Node }>).detail;
    if ((root === document || root.contains(container)) && !mayDropForm(container)) event.preventDefault();
  };
  document.addEventListener('zunt:before-close', ask, { signal, capture: true });
}

/** Something was typed into the fields of the container's PDF. */
export const isFilledPdf = (container: HTMLElement): boolean => (drawings.get(container)?.pdf?.annotationStorage.size ?? 0) > 0;

/** The container's PDF with what was typed into its fields, or null when nothing was. */
export async function filledPdfBytesIfEdited(container: HTMLElement): Promise<Uint8Array<ArrayBuffer> | null> {
  const pdf = drawings.get(container)?.pdf;
  if (!pdf || !isFilledPdf(container)) return null;
  const filled = filledIn(container);
  const bytes = (await pdf.saveDocument().catch(() => null)) as Uint8Array<ArrayBuffer> | null;
  if (bytes) taken.set(container, filled);
  return bytes;
}

export const NOT_SAVED = 'What you filled in could not be saved. Please try again.';

/** Saves a form as it was filled in; the file on the server is the empty one. False when that failed. */
export async function saveFilledPdf(container: HTMLElement, name: string): Promise<boolean> {
  const bytes = await busy(() => filledPdfBytesIfEdited(container));
  if (bytes) saveToDevice(new Blob([bytes], { type: 'application/pdf' }), name);
  return !!bytes;
}

/** Saves what an element shows: the form as it was filled in, else the file itself. */
export async function savePdf(container: HTMLElement, address: string, name: string): Promise<void> {
  if (isFilledPdf(container)) {
    if (!(await saveFilledPdf(container, name))) throw new Error(NOT_SAVED);
    return;
  }
  saveToDevice(new Blob([await fetchFile(address, {}, 'PDF request failed')], { type: 'application/pdf' }), name);
}
