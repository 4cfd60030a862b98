// Draws the pages of a PDF into an element. The renderer is large and loaded with the first PDF that somebody looks at.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { h } from '../ui/h.ts';
import './pdf.css';

type Renderer = typeof import('pdfjs-dist');
let loading: Promise<Renderer> | undefined;

function loadRenderer(): Promise<Renderer> {
  loading ??= Promise.all([import('pdfjs-dist'), import('pdfjs-dist/build/pdf.worker.min.mjs?url')]).then(([renderer, worker]) => {
    renderer.GlobalWorkerOptions.workerSrc = worker.default;
    return renderer;
  });
  // A failed load is tried again with the next file.
  loading.catch(() => {
    loading = undefined;
  });
  return loading;
}

/** Fonts, character maps and decoders that some files need, beside the other files of the site. */
const dataFolder = (version: string): string => (import.meta.env.DEV ? '/node_modules/pdfjs-dist' : `/assets/pdfjs-${version}`);

const open = new WeakMap<HTMLElement, PDFDocumentProxy>();
/** The newest drawing of a container, so that an older one stops. */
const drawings = new WeakMap<HTMLElement, symbol>();

export interface PdfDrawing {
  bytes(): Promise<Uint8Array<ArrayBuffer>>;
  /** The first page alone is drawn at one width, for cards. */
  pages: 'first' | 'all';
  /** Lets text be selected and forms be filled. */
  layers?: boolean;
  failed: string;
}

const CARD_WIDTH = 588;

/** Draws a PDF page by page. A failure is told in the container and never thrown. */
export async function drawPdf(container: HTMLElement, { bytes, pages, layers, failed }: PdfDrawing): Promise<void> {
  const drawing = Symbol('drawing');
  drawings.set(container, drawing);
  const wanted = (): boolean => drawings.get(container) === drawing;
  container.classList.add('is-loading');
  container.replaceChildren('Loading PDF…');
  try {
    const data = await bytes();
    const renderer = await loadRenderer();
    const folder = dataFolder(renderer.version);
    const task = renderer.getDocument({
      data,
      isEvalSupported: false,
      disableFontFace: !layers && pages === 'all',
      cMapUrl: `${folder}/cmaps/`,
      cMapPacked: true,
      standardFontDataUrl: `${folder}/standard_fonts/`,
      wasmUrl: `${folder}/wasm/`,
    });
    task.onPassword = () => void task.destroy();
    const pdf = await task.promise;
    if (!wanted()) return void task.destroy();
    if (layers) open.set(container, pdf);
    container.replaceChildren();
    container.classList.remove('is-loading');
    const last = pages === 'first' ? 1 : pdf.numPages;
    for (let number = 1; number <= last; number += 1) {
      const width = pages === 'first' ? CARD_WIDTH : Math.min(900, Math.max(280, container.clientWidth - 28));
      await drawPage(renderer, await pdf.getPage(number), {
        container,
        width,
        label: `Page ${number} of ${pdf.numPages}`,
        pdf: layers ? pdf : undefined,
      });
      if (!wanted()) return;
    }
    if (!layers) void task.destroy();
  } catch (failure) {
    if (!wanted()) return;
    container.classList.remove('is-loading');
    container.replaceChildren(h('p', { class: 'quiet', title: failure instanceof Error ? failure.message : String(failure) }, failed));
  }
}

async function drawPage(
  renderer: Renderer,
  page: PDFPageProxy,
  { container, width, label, pdf }: { container: HTMLElement; width: number; label: string; pdf?: PDFDocumentProxy },
): Promise<void> {
  const scale = width / page.getViewport({ scale: 1 }).width;
  const ratio = Math.min(2, devicePixelRatio || 1);
  const viewport = page.getViewport({ scale: scale * ratio });
  const canvas = h('canvas', {
    width: Math.max(1, Math.ceil(viewport.width)),
    height: Math.max(1, Math.ceil(viewport.height)),
    role: 'img',
    'aria-label': label,
  });
  canvas.style.width = `${Math.round(viewport.width / ratio)}px`;
  const place = h('div', { class: 'zunt-pdf-page' }, canvas);
  container.append(place);
  await page.render({ canvas, viewport, annotationMode: pdf ? renderer.AnnotationMode.ENABLE_FORMS : renderer.AnnotationMode.ENABLE })
    .promise;
  if (!pdf) return;
  place.style.setProperty('--total-scale-factor', String(scale));
  const laid = page.getViewport({ scale });
  // The drawn page is worth showing without either layer.
  await layText(renderer, page, laid, place).catch(() => {});
  await layForm(renderer, page, laid, place, pdf).catch(() => {});
}

type Viewport = ReturnType<PDFPageProxy['getViewport']>;

async function layText(renderer: Renderer, page: PDFPageProxy, viewport: Viewport, place: HTMLElement): Promise<void> {
  const container = h('div', { class: 'textLayer' });
  place.append(container);
  await new renderer.TextLayer({ textContentSource: await page.getTextContent(), container, viewport }).render();
}

async function layForm(
  renderer: Renderer,
  page: PDFPageProxy,
  viewport: Viewport,
  place: HTMLElement,
  pdf: PDFDocumentProxy,
): Promise<void> {
  const annotations = await page.getAnnotations({ intent: 'display' });
  if (annotations.length === 0) return;
  const div = h('div', { class: 'annotationLayer' });
  place.append(div);
  const shared = { div, page, viewport, linkService: links as never, annotationStorage: pdf.annotationStorage };
  const none = {
    accessibilityManager: null,
    annotationCanvasMap: null,
    annotationEditorUIManager: null,
    structTreeLayer: null,
    commentManager: null,
  };
  const layer = new renderer.AnnotationLayer({ ...shared, ...none });
  await layer.render({ ...shared, annotations, renderForms: true });
}

/** Links of a document lead to other sites in a window of their own; its scripted actions lead nowhere. */
const links = {
  externalLinkEnabled: true,
  isInPresentationMode: false,
  addLinkAttributes(link: HTMLAnchorElement, address: string): void {
    if (!/^https?:/i.test(address)) return;
    link.href = address;
    link.target = '_blank';
    link.rel = 'noopener noreferrer';
  },
  getDestinationHash: () => '',
  getAnchorUrl: () => '',
  goToDestination: async () => {},
  executeNamedAction() {},
  executeSetOCGState() {},
  eventBus: { dispatch() {}, on() {}, off() {} },
};

/** The container's PDF with what was typed into its fields, or null when nothing was. */
export async function filledPdfBytesIfEdited(container: HTMLElement): Promise<Uint8Array | null> {
  const pdf = open.get(container);
  if (!pdf || pdf.annotationStorage.size === 0) return null;
  return pdf.saveDocument().catch(() => null);
}

/** Lets go of a container's document when nobody looks at it any more. */
export function closePdf(container: HTMLElement): void {
  drawings.delete(container);
  void open.get(container)?.loadingTask.destroy();
  open.delete(container);
}

const isPdf = (bytes: Uint8Array): boolean => new TextDecoder().decode(bytes.subarray(0, 5)) === '%PDF-';

/** Draws a PDF of the server: every page with its text and fields, or the first page for a card. */
export function renderRemotePdf(address: string, container: HTMLElement, allPages = false): Promise<void> {
  return drawPdf(container, {
    async bytes() {
      const answer = await fetch(address, { cache: 'no-store' });
      if (!answer.ok) throw new Error(`PDF request failed (${answer.status})`);
      const bytes = new Uint8Array(await answer.arrayBuffer());
      if (!isPdf(bytes)) throw new Error('The attachment response is not a PDF');
      return bytes;
    },
    pages: allPages ? 'all' : 'first',
    layers: allPages,
    failed: 'PDF preview unavailable. Download the original file.',
  });
}

/** Draws every page of a PDF that the page itself holds. */
export function renderLocalPdf(blob: Blob, container: HTMLElement): Promise<void> {
  return drawPdf(container, {
    bytes: async () => new Uint8Array(await blob.arrayBuffer()),
    pages: 'all',
    failed: 'PDF preview unavailable or password protected. Download the original file.',
  });
}
