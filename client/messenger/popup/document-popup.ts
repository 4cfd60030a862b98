import { readAddress } from '#page/rules/read-address.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { roomFor } from '../rules/popup-geometry.ts';
import { outerPage, type Page, styled } from './outer-page.ts';
import { openLarge, shutOf } from './popup.ts';
import { fileAt } from './popup-menu.ts';
import { saveLink } from './save-link.ts';

const MOST_SHARP = 2;
/** Whoever pulls at the window's edge has come to rest. */
const RESTS_MS = 300;

/** Opens a PDF page by page; a page of the site, or what cannot be drawn, shows itself in a frame. */
export function showDocument(address: string, name: string, { isPage = false } = {}): void {
  const column = styled(h('div', { tabindex: 0 }), {
    width: '100%',
    height: '100%',
    overflow: 'hidden auto',
    overscrollBehavior: 'contain',
  });
  styled(column, { display: 'grid', alignContent: 'start', gap: '12px', touchAction: 'pan-y pinch-zoom', outline: 'none' });
  // An empty one would lie unseen over the page, and take its presses.
  column.append(
    styled(h('p', { role: 'status' }, 'Loading…'), {
      minHeight: '100vh',
      margin: '0',
      padding: '18px 24px',
      borderRadius: '8px',
      background: '#fff',
      color: '#201e20',
      font: '500 15px/1.5 "Inter Variable", system-ui, sans-serif',
    }),
  );
  const node = h('div', {}, column);
  const resize = (): void => {
    const { innerWidth, innerHeight } = outerPage();
    const { width, height } = roomFor({ width: innerWidth, height: innerHeight });
    styled(node, { width: `${Math.round(width)}px`, height: `${Math.round(height)}px` });
  };
  resize();
  // White on white paper would not be seen.
  node.append(shutOf(node, { color: '#201e20', filter: 'drop-shadow(0 0 3px #fff)' }));
  const { page, signal } = openLarge(node, {
    label: name || 'Document',
    kind: 'is-document',
    isTight: false,
    resize,
    file: isPage
      ? undefined
      : {
          blob: () => fileAt(address, 'application/pdf'),
          name: () => name || 'Document.pdf',
          image: ({ target }) => ((target as Element).closest('.chat-popup-page') ?? column).querySelector('canvas'),
        },
  });
  if (isPage) showFramed(address, name, column);
  else
    void readPages(address, name, column, page, signal).catch(
      () => signal.aborted || showFramed(address, name, column, name || 'Document.pdf'),
    );
}

/** Each page has its place at once, is drawn when it comes near sight, and lets go of its picture when it is far again. */
async function readPages(address: string, name: string, column: HTMLElement, page: Page, signal: AbortSignal): Promise<void> {
  const pdf = await services.attachments!.openPdf(address, signal);
  const drawings = new WeakMap<Element, () => Promise<void>>();
  const near = new Set<Element>();
  let drawing = Promise.resolve();
  const seeing = new page.IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (isIntersecting) {
          near.add(target);
          drawing = drawing.then(() => (near.has(target) ? drawings.get(target)!() : undefined)).catch(() => {});
        } else if (near.delete(target)) Object.assign(target, { width: 0, height: 0 });
      }
    },
    { root: column, rootMargin: '100% 0px' },
  );
  signal.addEventListener('abort', () => seeing.disconnect());
  const widths = new Map<HTMLElement, number>();
  let drawnFor = column.clientWidth;
  let resting: ReturnType<typeof setTimeout> | undefined;
  // On a phone that was turned, letters would stay as coarse as they were drawn.
  const drawAnew = (): void => {
    if (signal.aborted || column.clientWidth === drawnFor) return;
    drawnFor = column.clientWidth;
    for (const surface of near) {
      seeing.unobserve(surface);
      Object.assign(surface, { width: 0, height: 0 });
      seeing.observe(surface);
    }
  };
  // What lies over a page is as large as the page.
  const sizing = new page.ResizeObserver(() => {
    for (const [place, width] of widths) place.style.setProperty('--total-scale-factor', String(column.clientWidth / width));
    clearTimeout(resting);
    resting = setTimeout(drawAnew, RESTS_MS);
  });
  sizing.observe(column);
  signal.addEventListener('abort', () => sizing.disconnect());
  for (let number = 1; number <= pdf.pages && !signal.aborted; number += 1) {
    const { width, height, draw, layText } = await pdf.page(number);
    signal.throwIfAborted();
    const surface = h('canvas', { width: 0, height: 0, role: 'img', 'aria-label': `${name || 'Document'}, page ${number}` });
    styled(surface, { display: 'block', width: '100%', aspectRatio: `${width} / ${height}`, borderRadius: '8px', background: '#fff' });
    const place = styled(h('div', { class: 'chat-popup-page' }, surface), { position: 'relative' });
    place.style.setProperty('--total-scale-factor', String((column.clientWidth || 1000) / width));
    widths.set(place, width);
    drawings.set(surface, async () => {
      const sharpness = Math.min(MOST_SHARP, page.devicePixelRatio || 1);
      if (signal.aborted || surface.width > 0) return;
      await draw(surface, ((column.clientWidth || 1000) / width) * sharpness);
      if (!signal.aborted) await layText(place, surface);
    });
    if (number === 1) column.replaceChildren(place);
    else column.append(place);
    // Whoever looks sees the first page before the places of the others are there.
    if (number === 1) await drawings.get(surface)!();
    seeing.observe(surface);
  }
}

/** `file`: its name, where it can be saved. */
function showFramed(address: string, name: string, column: HTMLElement, file = ''): void {
  const isOurs = readAddress(address, location.href)?.origin === location.origin;
  const frame = h('iframe', { src: address, title: name || 'Document', ...(!isOurs && { sandbox: '' }) });
  styled(frame, { width: '100%', height: '100%', border: '0', background: '#fff' });
  // Whoever has pressed something in its page has the keyboard there.
  frame.addEventListener('load', () =>
    frame.contentDocument?.addEventListener('keydown', ({ key, defaultPrevented }) => {
      if (key === 'Escape' && !defaultPrevented)
        frame.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    }),
  );
  column.replaceChildren(...(file ? [styled(saveLink(address, file), { margin: '14px 56px 0 14px' })] : []), frame);
  if (file) column.style.gridTemplateRows = 'auto 1fr';
  column.style.alignContent = 'stretch';
}
