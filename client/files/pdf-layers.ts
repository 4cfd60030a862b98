// What lies over a drawn page of a PDF: its text to select, its links, and its fields to fill. The page is worth showing without
// either, so neither fails.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { h } from '#ui/h.ts';

export type Renderer = typeof import('pdfjs-dist');

/** A page with its place on screen. */
export interface PlacedPage {
  page: PDFPageProxy;
  place: HTMLElement;
  canvas: HTMLCanvasElement;
  scale: number;
}

/** Lays the text over the page's picture, once. */
export async function layText({ TextLayer }: Renderer, { page, place, canvas, scale }: PlacedPage): Promise<void> {
  if (place.querySelector('.textLayer')) return;
  const container = h('div', { class: 'textLayer' });
  canvas.after(container);
  try {
    await new TextLayer({ textContentSource: page.streamTextContent(), container, viewport: page.getViewport({ scale }) }).render();
  } catch {
    // The page can be read all the same.
  }
}

/** Puts the text beside the page's picture, for those who hear the page. */
export async function tellText({ page, place }: PlacedPage): Promise<void> {
  if (place.querySelector('.visually-hidden')) return;
  const told = place.appendChild(h('p', { class: 'visually-hidden' }));
  try {
    const { items } = await page.getTextContent();
    told.textContent = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('');
  } catch {
    // The page can be seen all the same.
  }
}

/** Lays fields and links over the page. What was typed is kept by the document. */
export async function layForm(
  { AnnotationLayer, AnnotationType }: Renderer,
  pdf: PDFDocumentProxy,
  { page, place, scale }: PlacedPage,
  showPage: (index: number) => void,
): Promise<void> {
  try {
    // Everything else, such as notes, is a part of the picture.
    const annotations = (await page.getAnnotations({ intent: 'display' }))
      .filter(({ annotationType }) => annotationType === AnnotationType.WIDGET || annotationType === AnnotationType.LINK)
      // The renderer looks for fields of the same name in the whole page of ours, where other forms may stand open.
      .map((annotation) => ({ ...annotation, fieldName: `${pdf.loadingTask.docId} ${annotation.fieldName}`, label: annotation.fieldName }));
    if (annotations.length === 0) return;
    const div = h('div', { class: 'annotationLayer' });
    place.append(div);
    const shared = { div, page, viewport: page.getViewport({ scale }), annotationStorage: pdf.annotationStorage };
    const none = {
      accessibilityManager: null,
      annotationCanvasMap: null,
      annotationEditorUIManager: null,
      structTreeLayer: null,
      commentManager: null,
    };
    const linkService = linksOf(pdf, showPage) as never;
    await new AnnotationLayer({ ...shared, ...none, linkService }).render({ ...shared, linkService, annotations, renderForms: true });
    for (const { id, alternativeText, label } of annotations)
      div.querySelector(`[data-element-id="${id}"]:is(input, select, textarea)`)?.setAttribute('aria-label', alternativeText || label);
  } catch {
    // The page can be read all the same.
  }
}

/** Links lead to other sites in a window of their own, or to another page of the document; its scripted actions lead nowhere. */
const linksOf = (pdf: PDFDocumentProxy, showPage: (index: number) => void) => ({
  addLinkAttributes(link: HTMLAnchorElement, address: string): void {
    if (/^https?:/i.test(address)) Object.assign(link, { href: address, target: '_blank', rel: 'noopener noreferrer' });
  },
  getDestinationHash: () => '#',
  getAnchorUrl: () => '#',
  async goToDestination(destination: string | unknown[]): Promise<void> {
    const [target] = (typeof destination === 'string' ? await pdf.getDestination(destination) : destination) ?? [];
    if (target) showPage(typeof target === 'number' ? target : await pdf.getPageIndex(target as Parameters<typeof pdf.getPageIndex>[0]));
  },
  executeNamedAction() {},
  executeSetOCGState() {},
});
