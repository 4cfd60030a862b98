// The pages of a PDF on screen. All of them have their place from the start; each is drawn when it comes near sight and lets go
// of its picture when it is far again, so that a book takes no more memory than a letter.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { h } from '#ui/h.ts';
import { layForm, layText, type PlacedPage, type Renderer, tellText } from './pdf-layers.ts';

interface Shown {
  renderer: Renderer;
  pdf: PDFDocumentProxy;
  container: HTMLElement;
}

interface Size {
  width: number;
  height: number;
}

const CARD_WIDTH = 588;
/** A page as long as a roll of paper is drawn more coarsely. */
const MOST_PIXELS = 2 ** 25;

/** Of a book so many pages get their place at once: each by itself, the whole book would be laid out for each. */
const PLACED_AT_ONCE = 50;

/** `widthFor` gives a page's width on screen, told the page's own size. */
async function addPages({ pdf, container }: Shown, from: number, count: number, widthFor: (own: Size) => number): Promise<PlacedPage[]> {
  const placed = async (number: number): Promise<PlacedPage> => {
    const page = await pdf.getPage(number);
    const own = page.getViewport({ scale: 1 });
    const width = widthFor(own);
    const scale = width / own.width;
    const { height } = page.getViewport({ scale });
    const canvas = h('canvas', { width: 0, height: 0, role: 'img', 'aria-label': `Page ${number} of ${pdf.numPages}` });
    Object.assign(canvas.style, { width: `${Math.round(width)}px`, height: `${Math.round(height)}px` });
    const place = h('div', { class: 'zunt-pdf-page' }, canvas);
    place.style.setProperty('--total-scale-factor', String(scale));
    return { page, place, canvas, scale };
  };
  const pages = await Promise.all(Array.from({ length: count }, (_, index) => placed(from + index)));
  container.append(...pages.map((page) => page.place));
  return pages;
}

async function draw({ AnnotationMode }: Renderer, { page, canvas, scale }: PlacedPage, isForm: boolean): Promise<void> {
  const { width, height } = page.getViewport({ scale });
  const ratio = Math.min(2, devicePixelRatio || 1, Math.sqrt(MOST_PIXELS / (width * height)));
  const viewport = page.getViewport({ scale: scale * ratio });
  canvas.width = Math.max(1, Math.ceil(viewport.width));
  canvas.height = Math.max(1, Math.ceil(viewport.height));
  // Fields that can be filled lie over the page; drawn as well, they would be seen twice.
  await page.render({ canvas, viewport, annotationMode: isForm ? AnnotationMode.ENABLE_FORMS : AnnotationMode.ENABLE }).promise;
}

/**
 * Puts a picture in the place of a page that is drawn, once the browser has time. It carries a picture along with its window, while a
 * canvas costs it work in every frame.
 */
async function becomePicture({ canvas }: PlacedPage, isWanted = (): boolean => true): Promise<HTMLImageElement | undefined> {
  const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  if (!file || !isWanted()) return undefined;
  const address = URL.createObjectURL(file);
  // Made for the page in which the window stands now, perhaps one around this: a picture that changes pages is fetched anew.
  const picture = canvas.ownerDocument.createElement('img');
  Object.assign(picture, { src: address, alt: canvas.getAttribute('aria-label') ?? '', draggable: false });
  picture.style.cssText = canvas.style.cssText;
  const isReadable = await picture.decode().then(
    () => true,
    () => false,
  );
  URL.revokeObjectURL(address);
  if (!isReadable || !isWanted()) return undefined;
  canvas.replaceWith(picture);
  canvas.width = 0;
  return picture;
}

/** Shows the first page alone. */
export async function showCard(shown: Shown): Promise<void> {
  const [page] = await addPages(shown, 1, 1, () => CARD_WIDTH);
  await draw(shown.renderer, page!, false);
  void becomePicture(page!);
}

/** By element: draws every page of its PDF and keeps them, until what it gives back is called. */
const whole = new WeakMap<HTMLElement, () => Promise<() => void>>();
export const drawWhole = async (container: HTMLElement): Promise<() => void> => (await whole.get(container)?.()) ?? (() => {});

/** Shows every page, until the signal ends it. What fails after all have their place is told to `fail`. */
export async function showPages({
  isForm,
  signal,
  fail,
  ...shown
}: Shown & { isForm: boolean; signal: AbortSignal; fail(failure: unknown): void }): Promise<void> {
  const { renderer, pdf, container } = shown;
  const width = Math.min(900, Math.max(280, container.clientWidth - 28));
  const pages = new Map<Element, PlacedPage>();
  const near = new Set<Element>();
  const pictures = new Map<Element, HTMLImageElement>();
  /** One after the other: the page that was seen first is there first. */
  let drawing = Promise.resolve();
  let isWhole = false;
  const isWanted = (element: Element): boolean => isWhole || near.has(element);
  const drawIfNear = async (element: Element): Promise<void> => {
    const page = pages.get(element)!;
    if (signal.aborted || !isWanted(element) || page.canvas.width > 0 || pictures.has(element)) return;
    await draw(renderer, page, isForm);
    await (isForm ? layText(renderer, page) : tellText(page));
    // The next page is drawn meanwhile.
    void becomePicture(page, () => isWanted(element) && page.canvas.width > 0).then((picture) => picture && pictures.set(element, picture));
  };
  const release = (element: Element): void => {
    if (isWanted(element)) return;
    const { canvas, page } = pages.get(element)!;
    pictures.get(element)?.replaceWith(canvas);
    pictures.delete(element);
    canvas.width = 0;
    page.cleanup();
  };
  const seeing = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (isIntersecting) {
          near.add(target);
          drawing = drawing.then(() => drawIfNear(target)).catch(fail);
        } else if (near.delete(target)) release(target);
      }
    },
    { scrollMargin: '100%' },
  );
  signal.addEventListener('abort', () => seeing.disconnect());
  let placed = (): void => {};
  const allPlaced = new Promise<void>((resolve) => {
    placed = resolve;
  });
  whole.set(container, async () => {
    isWhole = true;
    await allPlaced;
    for (const element of pages.keys()) drawing = drawing.then(() => drawIfNear(element)).catch(fail);
    await drawing;
    return () => {
      isWhole = false;
      for (const element of pages.keys()) release(element);
    };
  });

  for (let from = 1; from <= pdf.numPages && !signal.aborted; ) {
    const count = from === 1 ? 1 : Math.min(PLACED_AT_ONCE, pdf.numPages + 1 - from);
    for (const page of await addPages(shown, from, count, () => width)) {
      pages.set(page.place, page);
      // Fields of one name share their value across pages, so all of them are there from the start.
      if (isForm) await layForm(renderer, pdf, page, (index) => container.children[index]?.scrollIntoView());
      if (from === 1) {
        near.add(page.place);
        await drawIfNear(page.place);
      }
      seeing.observe(page.place);
    }
    from += count;
  }
  placed();
}

const LEAST_ROOM = 120;
const STEADY_MS = 200;
const NOTICEABLE = 2;

/** Shows every page whole within the element, and lays them out again when its size has changed. */
export async function showFitted({ signal, ...shown }: Shown & { signal: AbortSignal }): Promise<void> {
  const { container } = shown;
  let laidOut = roomIn(container);
  let layout = lay(shown, laidOut, signal);
  let pause: ReturnType<typeof setTimeout> | undefined;
  const sizes = new ResizeObserver(() => {
    clearTimeout(pause);
    pause = setTimeout(() => {
      const room = roomIn(container);
      const hasChanged = Math.abs(room.width - laidOut.width) > NOTICEABLE || Math.abs(room.height - laidOut.height) > NOTICEABLE;
      if (!container.isConnected || !hasChanged) return;
      laidOut = room;
      layout.end();
      layout = lay(shown, room, signal);
    }, STEADY_MS);
  });
  sizes.observe(container);
  signal.addEventListener('abort', () => {
    sizes.disconnect();
    clearTimeout(pause);
    layout.end();
  });
  await layout.done;
}

function roomIn(container: HTMLElement): Size {
  const { paddingLeft, paddingRight, paddingTop, paddingBottom } = getComputedStyle(container);
  const less = (...spaces: string[]): number => spaces.reduce((sum, space) => sum + (Number.parseFloat(space) || 0), 0);
  return {
    width: Math.max(LEAST_ROOM, container.clientWidth - less(paddingLeft, paddingRight)),
    height: Math.max(LEAST_ROOM, container.clientHeight - less(paddingTop, paddingBottom)),
  };
}

function lay(shown: Shown, room: Size, signal: AbortSignal): { done: Promise<void>; end(): void } {
  const { renderer, pdf, container } = shown;
  const pages = new Map<Element, PlacedPage>();
  let hasEnded = false;
  const seeing = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (!isIntersecting) continue;
        seeing.unobserve(target);
        // One that cannot be drawn leaves the others as they are.
        void draw(renderer, pages.get(target)!, false).catch(() => {});
      }
    },
    { root: container, rootMargin: '100% 0px' },
  );
  const work = async (): Promise<void> => {
    container.replaceChildren();
    for (let number = 1; number <= pdf.numPages; number += 1) {
      if (hasEnded || signal.aborted || !container.isConnected) return;
      const fitting = (own: Size): number => own.width * Math.min(room.width / own.width, room.height / own.height);
      const page = (await addPages(shown, number, 1, fitting))[0]!;
      if (hasEnded) page.place.remove();
      else {
        pages.set(page.place, page);
        seeing.observe(page.place);
      }
    }
  };
  return {
    done: work(),
    end() {
      hasEnded = true;
      seeing.disconnect();
    },
  };
}
