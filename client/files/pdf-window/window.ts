// The window that pages without the main client have for a document. It needs no markup and no sheet of the page.
import { follow, gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { isPhone } from '#windows/rules/device.ts';
import viewer from '../attachments.css?inline';
import pages from '../pdf.css?inline';
import own from './pdf-window.css?inline';

export interface DocumentWindow {
  win: HTMLDialogElement;
  meta: HTMLElement;
  stage: HTMLElement;
  pages: HTMLElement;
  footer: HTMLElement;
  download: HTMLAnchorElement;
}

const nonce = (document.currentScript as HTMLScriptElement | null)?.nonce ?? '';
const STAGGER = 28;
const IN_SIGHT = { width: 120, height: 48 };
const LEAST = { width: 300, height: 280 };

/** The part of the page that is seen: a zoomed page reaches beyond it. */
function screenBox(): { left: number; top: number; width: number; height: number } {
  const { visualViewport: seen } = window;
  if (seen) return { left: seen.offsetLeft, top: seen.offsetTop, width: seen.width, height: seen.height };
  const { clientWidth, clientHeight } = document.documentElement;
  return { left: 0, top: 0, width: clientWidth || innerWidth, height: clientHeight || innerHeight };
}

const isOnPhone = (): boolean =>
  !(window.zuntNativeDesktop?.() ?? window.zuntDesktop)?.openWindow &&
  isPhone({
    agent: navigator.userAgent,
    platform: navigator.platform,
    touchPoints: navigator.maxTouchPoints,
    coarse: matchMedia('(pointer: coarse)').matches,
    screen,
  });

function addStyle(): void {
  if (document.getElementById('zuntPdfWindowStyle')) return;
  const style = h('style', { id: 'zuntPdfWindowStyle', text: viewer + pages + own });
  style.nonce = nonce;
  document.head.append(style);
}

export function windowFor(title: string): DocumentWindow {
  addStyle();
  const onPhone = isOnPhone();
  const meta = h('div', { class: 'zunt-attachment-meta' }, 'PDF');
  const full = h(
    'button',
    {
      class: 'icon-button zunt-attachment-full',
      type: 'button',
      dataset: { attachmentFullscreen: '' },
      'aria-label': 'Toggle full-screen',
      title: 'Toggle full-screen',
      'aria-pressed': String(onPhone),
      hidden: onPhone,
      disabled: onPhone,
      onclick: () => full.setAttribute('aria-pressed', String(win.classList.toggle('dialog-fullscreen'))),
    },
    '⤢',
  );
  const close = h(
    'button',
    { class: 'icon-button zunt-attachment-close', type: 'button', 'aria-label': 'Close', onclick: () => win.close() },
    '×',
  );
  const header = h(
    'div',
    { class: 'bar zunt-attachment-header', dataset: { attachmentDragHandle: '' }, title: onPhone ? undefined : 'Drag to move' },
    h('div', { class: 'zunt-attachment-title' }, h('div', { class: 'zunt-attachment-name' }, title), meta),
    full,
    close,
  );
  const pages = h('div', { class: 'zunt-pdf-pages' });
  const stage = h('div', { class: 'zunt-attachment-stage', tabindex: 0, role: 'region', 'aria-label': 'Document' }, pages);
  const download = h('a', { class: 'button zunt-attachment-download', href: '#' }, 'Download');
  const footer = h('div', { class: 'zunt-attachment-footer' }, download);
  const win = h('dialog', { class: 'window zunt-attachment-viewer zunt-document-window', 'aria-label': title }, header, stage, footer);
  win.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    win.close();
  });
  win.addEventListener('close', () => win.remove());
  document.body.append(win);
  if (onPhone) win.classList.add('is-phone', 'dialog-fullscreen');
  else bindMoves(win, header);
  win.show();
  // The keyboard begins at the pages, not at a button.
  stage.focus({ preventScroll: true });
  if (!onPhone) place(win);
  return { win, meta, stage, pages, footer, download };
}

function place(win: HTMLElement): void {
  const box = screenBox();
  const step = STAGGER * ((document.querySelectorAll('.zunt-attachment-viewer').length - 1) % 8);
  const spot = (room: number, size: number): number => Math.max(8, Math.min(room - size - 8, (room - size) / 2 + step));
  moveTo(win, box.left + spot(box.width, win.offsetWidth), box.top + spot(box.height, win.offsetHeight));
}

const moveTo = (win: HTMLElement, left: number, top: number): void =>
  void Object.assign(win.style, { inset: 'auto', margin: '0', left: `${left}px`, top: `${top}px` });

function bindMoves(win: HTMLElement, header: HTMLElement): void {
  let grip = { x: 0, y: 0 };
  gesture(header, {
    start({ target, clientX, clientY }) {
      if ((target as Element).closest('button') || win.classList.contains('dialog-fullscreen')) return false;
      const { left, top } = win.getBoundingClientRect();
      grip = { x: clientX - left, y: clientY - top };
      header.classList.add('dragging');
    },
    move({ event }) {
      const box = screenBox();
      const within = (at: number, from: number, room: number): number => Math.min(Math.max(from, at), from + room);
      moveTo(
        win,
        within(event.clientX - grip.x, box.left, box.width - IN_SIGHT.width),
        within(event.clientY - grip.y, box.top, box.height - IN_SIGHT.height),
      );
    },
    end: () => header.classList.remove('dragging'),
  });
  if (window.zuntWindowFrame) {
    window.zuntWindowFrame.attach(win);
    return;
  }
  const corner = h('span', { class: 'zunt-document-corner', dataset: { dialogResize: 'se' }, 'aria-hidden': 'true' });
  corner.addEventListener('pointerdown', (press) => {
    if (press.button !== 0) return;
    press.preventDefault();
    const { offsetWidth, offsetHeight } = win;
    follow(press, corner, {
      move({ x, y }) {
        win.style.width = `${Math.max(LEAST.width, offsetWidth + x)}px`;
        win.style.height = `${Math.max(LEAST.height, offsetHeight + y)}px`;
      },
    });
  });
  win.append(corner);
}
