// The bond's documents, read on the page: one page at a time or all in one scroll, with a search that steps from match to match.

import type { AttachmentServices } from '#files/services.ts';
import { pageData } from '#page/page-data.ts';
import { searchable } from '#page/rules/searchable.ts';
import { h } from '#ui/h.ts';
import type { BondDocument, BondPageData } from '../rules/bond.ts';

type OpenPdf = AttachmentServices['openPdf'];

const WIDTH = 760;
const LARGEST_SCALE = 2;
const AHEAD = '600px 0px';

interface DocumentState {
  /** The document last loaded. */
  doc?: BondDocument;
  pdf?: Awaited<ReturnType<OpenPdf>>;
  page: number;
  endless: boolean;
  textCache: Map<number, string>;
  matches: number[];
  /** Which match is shown; -1 without any. */
  match: number;
}
const docState: DocumentState = { page: 1, endless: false, textCache: new Map(), matches: [], match: -1 };

const find = <Found extends HTMLElement = HTMLElement>(selector: string): Found => document.querySelector<Found>(selector)!;
let openPdf: OpenPdf;
/** Ends the document that is loading or open. */
let opened = new AbortController();
/** Ends what the last redraw began. */
let drawn = new AbortController();

const documents = (): BondDocument[] => pageData<BondPageData>().EX_DOCS ?? [];

export function openFirstDocument(): void {
  const [first] = documents();
  if (first && !docState.doc && !document.querySelector('.ex-doc-item.active')) void openDocument(first.id);
}

export async function openDocument(id: string): Promise<void> {
  const wanted = documents().find((one) => one.id === id);
  if (!wanted) return;
  for (const item of document.querySelectorAll<HTMLElement>('.ex-doc-item')) {
    item.classList.toggle('active', item.dataset.doc === id);
    item.ariaPressed = String(item.dataset.doc === id);
  }
  find<HTMLAnchorElement>('#exDocOpen').href = wanted.view;
  find<HTMLAnchorElement>('#exDocDownload').href = wanted.download;
  opened.abort();
  drawn.abort();
  opened = new AbortController();
  const { signal } = opened;
  docState.pdf = undefined;
  const box = find('#exDocCanvasWrap');
  box.replaceChildren(h('p', { class: 'quiet', role: 'status' }, `Loading ${wanted.label}…`));
  try {
    const pdf = await openPdf(wanted.view, signal);
    if (signal.aborted) return;
    Object.assign(docState, { doc: wanted, pdf, page: 1, textCache: new Map(), matches: [], match: -1 });
    find<HTMLInputElement>('#exDocPageJump').max = String(pdf.pages);
    find('#exDocFindStatus').textContent = '';
    await renderDocView();
  } catch (failure) {
    if (signal.aborted) return;
    const reason = (failure as Error | undefined)?.message || 'unknown error';
    const words = `This document could not be loaded (${reason}). Use "Open PDF" or "Download" above instead.`;
    docState.pdf = undefined;
    box.replaceChildren(h('p', { class: 'quiet', role: 'alert' }, words));
  }
}

/** Draws one page at the end of a box. */
async function renderPageToCanvas(number: number, box: HTMLElement): Promise<HTMLCanvasElement> {
  const page = await docState.pdf!.page(number);
  const canvas = h('canvas', { 'data-page': number, role: 'img', 'aria-label': `Page ${number}` });
  canvas.getContext('2d', { alpha: false });
  await page.draw(canvas, Math.min(LARGEST_SCALE, WIDTH / page.width));
  box.append(canvas);
  return canvas;
}

async function renderDocView(): Promise<void> {
  const { pdf, page, endless } = docState;
  const box = find('#exDocCanvasWrap');
  drawn.abort();
  drawn = new AbortController();
  const { signal } = drawn;
  if (!pdf) {
    box.replaceChildren();
    return;
  }
  find('#exDocPageLabel').textContent = endless ? `Endless scroll — ${pdf.pages} pages` : `Page ${page} of ${pdf.pages}`;
  find<HTMLInputElement>('#exDocPageJump').value = String(page);
  if (endless) {
    await layOut(box, pdf, signal);
    return;
  }
  // The page before stays in sight until the new one is drawn.
  const holder = h('div');
  await renderPageToCanvas(page, holder);
  if (signal.aborted) return;
  box.replaceChildren(...holder.children);
  box.scrollTop = 0;
}

async function layOut(box: HTMLElement, pdf: NonNullable<DocumentState['pdf']>, signal: AbortSignal): Promise<void> {
  const { width, height } = await pdf.page(1);
  if (signal.aborted) return;
  const places = Array.from({ length: pdf.pages }, (_, index) =>
    h('div', { class: 'ex-doc-page ex-doc-page-placeholder', 'data-page': index + 1, style: `aspect-ratio: ${width} / ${height}` }),
  );
  box.replaceChildren(...places);
  box.scrollTop = places[docState.page - 1]!.getBoundingClientRect().top - places[0]!.getBoundingClientRect().top;
  const pageOf = (place: Element): number => Number((place as HTMLElement).dataset.page);
  const current = new IntersectionObserver(
    (entries) => {
      const seen = entries.find(({ isIntersecting }) => isIntersecting);
      if (!seen) return;
      docState.page = pageOf(seen.target);
      find<HTMLInputElement>('#exDocPageJump').value = String(docState.page);
    },
    { root: box, threshold: 0.5 },
  );
  const near = new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue;
        near.unobserve(target);
        // The drawing takes the place's room, so that the current page goes on following.
        void renderPageToCanvas(pageOf(target), target as HTMLElement).then(
          () => target.classList.remove('ex-doc-page-placeholder'),
          () => {},
        );
      }
    },
    { root: box, rootMargin: AHEAD },
  );
  for (const place of places) {
    current.observe(place);
    near.observe(place);
  }
  signal.addEventListener('abort', () => {
    current.disconnect();
    near.disconnect();
  });
}

function goTo(page: number): void {
  if (!docState.pdf) return;
  docState.page = Math.min(docState.pdf.pages, Math.max(1, Math.trunc(page) || 1));
  void renderDocView();
}

function showMatch(): void {
  const { matches, match } = docState;
  goTo(matches[match]!);
}

let searching = {};
async function search(): Promise<void> {
  const status = find('#exDocFindStatus');
  const needle = searchable(find<HTMLInputElement>('#exDocFind').value.trim());
  const { pdf, textCache } = docState;
  const mine = {};
  searching = mine;
  if (!pdf || !needle) {
    status.textContent = '';
    return;
  }
  status.textContent = 'Searching…';
  const matches: number[] = [];
  for (let page = 1; page <= pdf.pages; page += 1) {
    const text = textCache.get(page) ?? searchable(await (await pdf.page(page)).words());
    // Another search, or another document, was asked for meanwhile.
    if (searching !== mine || docState.pdf !== pdf) return;
    textCache.set(page, text);
    if (text.includes(needle)) matches.push(page);
  }
  if (!matches.length) {
    status.textContent = `No matches for "${needle}"`;
    return;
  }
  docState.endless = false;
  find<HTMLInputElement>('#exDocEndless').checked = false;
  Object.assign(docState, { matches, match: 0 });
  showMatch();
  status.textContent = `Match 1 of ${matches.length} (page ${matches[0]}) — press Enter to step through`;
}

function step(): void {
  const { matches } = docState;
  docState.match = (docState.match + 1) % matches.length;
  showMatch();
  find('#exDocFindStatus').textContent = `Match ${docState.match + 1} of ${matches.length} (page ${matches[docState.match]})`;
}

export function startDocuments(open: OpenPdf): void {
  openPdf = open;
  const on = (id: string, press: () => unknown): void => find(id).addEventListener('click', () => void press());
  for (const item of document.querySelectorAll<HTMLElement>('.ex-doc-item'))
    item.addEventListener('click', () => void openDocument(item.dataset.doc!));
  on('#exDocPrev', () => goTo(docState.page - 1));
  on('#exDocNext', () => goTo(docState.page + 1));
  on('#exDocFindBtn', search);
  find('#exDocPageJump').addEventListener('change', ({ target }) => goTo(Number((target as HTMLInputElement).value)));
  find('#exDocEndless').addEventListener('change', ({ target }) => {
    docState.endless = (target as HTMLInputElement).checked;
    if (docState.pdf) void renderDocView();
  });
  // Enter looks for the new words, and no longer steps through where the old ones stand.
  find('#exDocFind').addEventListener('input', () => {
    searching = {};
    docState.matches = [];
    find('#exDocFindStatus').textContent = '';
  });
  find('#exDocFind').addEventListener('keydown', (event) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    if (docState.matches.length) step();
    else void search();
  });
}
