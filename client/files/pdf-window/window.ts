// The window that pages without the main client have for a document. It needs no markup and no sheet of the page.
import { follow, gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { letBackClose } from '#windows/back/back-steps.ts';
import { showBeside } from '#windows/keyboard/writing-on.ts';
import { isPhone } from '#windows/rules/device.ts';
import viewer from '../attachments.css?inline';
import pages from '../pdf.css?inline';
import { spot, stagger, viewerParts } from '../viewer-parts.ts';
import own from './pdf-window.css?inline';

interface DocumentWindow {
  win: HTMLDialogElement;
  name: HTMLElement;
  meta: HTMLElement;
  stage: HTMLElement;
  pages: HTMLElement;
  footer: HTMLElement;
  download: HTMLAnchorElement;
}

const nonce = (document.currentScript as HTMLScriptElement | null)?.nonce ?? '';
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
  const { window: win, header, full, stage, ...parts } = viewerParts({ title, about: 'PDF', stage: 'Document', close: 'Close', full: '⤢' });
  win.classList.add('zunt-document-window');
  full.classList.add('zunt-attachment-full');
  full.addEventListener('click', () => full.setAttribute('aria-pressed', String(win.classList.toggle('dialog-fullscreen'))));
  const pages = h('div', { class: 'zunt-pdf-pages', dataset: { ixoFree: '' } });
  stage.append(pages);
  win.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    parts.leave();
  });
  document.body.append(win);
  if (onPhone) {
    win.classList.add('is-phone', 'dialog-fullscreen');
    full.hidden = full.disabled = true;
    full.ariaPressed = 'true';
    header.removeAttribute('title');
  } else bindMoves(win, header);
  const mayBegin = showBeside(win as HTMLDialogElement);
  letBackClose(win, parts.leave);
  // The keyboard begins at the pages, not at a button.
  if (mayBegin) stage.focus({ preventScroll: true });
  if (!onPhone) place(win);
  return { win, stage, pages, ...parts };
}

function place(win: HTMLElement): void {
  const box = screenBox();
  const step = stagger(document.querySelectorAll('.zunt-attachment-viewer').length);
  moveTo(win, box.left + spot(box.width, win.offsetWidth, step), box.top + spot(box.height, win.offsetHeight, step));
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
