// Opens a PDF and shows its pages in an element. The renderer is large and loaded with the first PDF that somebody looks at.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { onFirstUse } from '#page/on-first-use.ts';
import { h } from '#ui/h.ts';
import { showCard, showPages } from './pdf-pages.ts';
import './pdf.css';

const loadRenderer = onFirstUse(async () => {
  const [renderer, worker] = await Promise.all([import('pdfjs-dist'), import('pdfjs-dist/build/pdf.worker.min.mjs?url')]);
  renderer.GlobalWorkerOptions.workerSrc = worker.default;
  return renderer;
});

/** Fonts, character maps and decoders that some files need, beside the other files of the site. */
const dataFolder = (version: string): string => (import.meta.env.DEV ? '/node_modules/pdfjs-dist' : `/assets/pdfjs-${version}`);

/** What each element shows. Ending it stops its download and its drawing and frees the document. */
const drawings = new WeakMap<HTMLElement, { ending: AbortController; pdf?: PDFDocumentProxy }>();

/** Lets go of an element's document when nobody looks at it any more. */
export const closePdf = (container: HTMLElement): void => drawings.get(container)?.ending.abort();

interface Source {
  bytes(signal: AbortSignal): Promise<Uint8Array<ArrayBuffer>>;
  /** The first page alone, every page, or every page with text to select and fields to fill. */
  show: 'card' | 'pages' | 'form';
  failed: string;
}

/** A failure is told in the container and never thrown. */
async function drawPdf(container: HTMLElement, { bytes, show, failed }: Source): Promise<void> {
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
    const [data, renderer] = await Promise.all([bytes(signal), loadRenderer()]);
    signal.throwIfAborted();
    const folder = dataFolder(renderer.version);
    const task = renderer.getDocument({
      data,
      isEvalSupported: false,
      disableFontFace: show === 'pages',
      cMapUrl: `${folder}/cmaps/`,
      cMapPacked: true,
      standardFontDataUrl: `${folder}/standard_fonts/`,
      wasmUrl: `${folder}/wasm/`,
    });
    signal.addEventListener('abort', () => void task.destroy());
    task.onPassword = () => void task.destroy();
    const pdf = await task.promise;
    drawings.set(container, { ending, pdf });
    container.replaceChildren();
    container.classList.remove('is-loading');
    const place = { renderer, pdf, container };
    if (show !== 'card') return await showPages({ ...place, isForm: show === 'form', signal, fail });
    await showCard(place);
    ending.abort();
  } catch (failure) {
    fail(failure);
  }
}

const isPdf = (bytes: Uint8Array): boolean => new TextDecoder().decode(bytes.subarray(0, 5)) === '%PDF-';

/** Draws a PDF of the server: every page with its text and fields, or the first page for a card. */
export function renderRemotePdf(address: string, container: HTMLElement, allPages = false): Promise<void> {
  return drawPdf(container, {
    async bytes(signal) {
      const answer = await fetch(address, { cache: 'no-store', signal });
      if (!answer.ok) throw new Error(`PDF request failed (${answer.status})`);
      const bytes = new Uint8Array(await answer.arrayBuffer());
      if (!isPdf(bytes)) throw new Error('The attachment response is not a PDF');
      return bytes;
    },
    show: allPages ? 'form' : 'card',
    failed: 'PDF preview unavailable. Download the original file.',
  });
}

/** Draws every page of a PDF that the page itself holds. */
export function renderLocalPdf(blob: Blob, container: HTMLElement): Promise<void> {
  return drawPdf(container, {
    bytes: async () => new Uint8Array(await blob.arrayBuffer()),
    show: 'pages',
    failed: 'PDF preview unavailable or password protected. Download the original file.',
  });
}

/** Something was typed into the fields of the container's PDF. */
export const isFilledPdf = (container: HTMLElement): boolean => (drawings.get(container)?.pdf?.annotationStorage.size ?? 0) > 0;

/** The container's PDF with what was typed into its fields, or null when nothing was. */
export async function filledPdfBytesIfEdited(container: HTMLElement): Promise<Uint8Array<ArrayBuffer> | null> {
  const pdf = drawings.get(container)?.pdf;
  if (!pdf || !isFilledPdf(container)) return null;
  return pdf.saveDocument().catch(() => null) as Promise<Uint8Array<ArrayBuffer> | null>;
}
