// Where pictures, films and documents open: a popup that floats over the outermost page of the site, moved and sized by hand. That page has
// no sheet of the chats, so a popup carries its look itself.
import { follow } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { type Box, EDGES, type Edge, fitted, resized } from '../rules/popup-geometry.ts';
import { type Look, outerPage, type Page, styled } from './outer-page.ts';
import { type FileAccess, menuLarge } from './popup-menu.ts';

declare global {
  interface Window {
    /** Of the outermost page: counts how often a chat's popup came to the front. */
    zuntPopups?: number;
    /** The popup that the keys go to. */
    zuntPopupTop?: HTMLElement;
  }
  interface KeyboardEvent {
    /** A popup has taken it. */
    zuntPopup?: true;
  }
}

const FRONT = 2_147_483_000;
const STEPS = 600;
/** A press that strays further is no click. */
const SLACK = 5;
/** The foot of a film, where its own controls are. */
const FILM_CONTROLS = 56;

interface Large {
  label: string;
  /** Besides `chat-viewer`. */
  kind?: string;
  /** The box is as large as its picture or film, and sized with it. */
  isTight: boolean;
  /** Gives it the size that the window has room for. */
  resize(): void;
  file?: FileAccess;
  /** Hears the other keys while the popup is in front. */
  keys?(event: KeyboardEvent): void;
  /** What ends with the popup. */
  closing?(): void;
}

const CENTRED: Look = { left: '50%', top: '50%', transform: 'translate(-50%, -50%)' };

const popups = new WeakMap<Element, () => void>();

function closeLarge(node: Element): void {
  popups.get(node)?.();
}

/** Shows `node` in a popup. The signal ends with it. */
export function openLarge(
  node: HTMLElement,
  { label, kind = '', isTight, resize, file, keys, closing }: Large,
): { page: Page; signal: AbortSignal } {
  const page = outerPage();
  const opener = document.activeElement;
  const open = new AbortController();
  const { signal } = open;
  node.className = `chat-viewer ${kind}`.trim();
  node.setAttribute('role', 'dialog');
  node.setAttribute('aria-label', label);
  styled(node, { position: 'relative', display: 'grid', placeItems: 'center', overflow: 'hidden', borderRadius: '16px' });
  const frame = h('div', { class: 'chat-popup', dataset: { ixoFree: '' } }, node, (Object.keys(EDGES) as Edge[]).map(handle));
  styled(frame, { position: 'fixed', ...CENTRED, touchAction: 'none' });
  if (isTight) styled(frame, { borderRadius: '16px', boxShadow: '0 20px 56px rgb(30 10 16 / 0.45)' });

  const close = (): void => {
    if (signal.aborted) return;
    open.abort();
    closing?.();
    const hadFocus = frame.contains(page.document.activeElement);
    frame.remove();
    forgetStep();
    if (hadFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    if (page.zuntPopupTop === frame) page.zuntPopupTop = [...page.document.querySelectorAll<HTMLElement>('.chat-popup')].at(-1);
  };
  const forgetStep = letBackUndo(close);
  popups.set(node, close);
  // What was opened from a page goes with it.
  addEventListener('pagehide', close, { signal });

  for (const at of new Set([document, page.document]))
    at.addEventListener(
      'keydown',
      (event) => {
        if (page.zuntPopupTop !== frame || event.zuntPopup || event.isComposing) return;
        if (event.key !== 'Escape') {
          if (!(event.target as Element).closest?.('input, textarea, select, [contenteditable]')) keys?.(event);
          return;
        }
        event.zuntPopup = true;
        event.preventDefault();
        event.stopPropagation();
        close();
      },
      { capture: true, signal },
    );
  if (file)
    frame.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      menuLarge(page, event, file);
    });
  // Whoever turns their phone sees it whole again, and its close button. Where a hand has put it, it stays while that can be pressed.
  const followWindow = (): void => {
    const { left, top, right, bottom } = node.querySelector('[aria-label="Close"]')!.getBoundingClientRect();
    const isInSight = left >= 0 && top >= 0 && right <= page.innerWidth && bottom <= page.innerHeight;
    if (frame.style.transform === 'none' && isInSight) return;
    styled(frame, CENTRED);
    resize();
  };
  page.addEventListener('resize', followWindow, { signal });
  letMove(frame, node, page, isTight);
  toFront(frame, page);
  page.document.body.append(frame);
  // The keys scroll what is read; anything else begins at the window itself.
  node.tabIndex = -1;
  node.style.outline = 'none';
  (writesOn() ?? node.querySelector<HTMLElement>('[tabindex="0"]') ?? node).focus({ preventScroll: true });
  return { page, signal };
}

function toFront(frame: HTMLElement, page: Page): void {
  page.zuntPopups = (page.zuntPopups ?? 0) + 1;
  frame.style.zIndex = String(FRONT + (page.zuntPopups % STEPS));
  page.zuntPopupTop = frame;
}

function letMove(frame: HTMLElement, node: HTMLElement, page: Page, isTight: boolean): void {
  let endDrag: (() => void) | undefined;
  let wasDragged = false;
  frame.addEventListener('pointerdown', (press) => {
    toFront(frame, page);
    wasDragged = false;
    if (endDrag) {
      // A second finger zooms.
      endDrag();
      return;
    }
    const edge = (press.target as HTMLElement).dataset.edge as Edge | undefined;
    if (press.button !== 0 || (!edge && isBusy(press, node))) return;
    if (edge) press.preventDefault();
    const media = isTight ? (node.querySelector<HTMLElement>('img, video') ?? node) : node;
    let from: Box | undefined;
    endDrag = follow(press, frame, {
      slack: SLACK,
      move({ x, y }) {
        from ??= frame.getBoundingClientRect();
        wasDragged = true;
        const { left, top, width, height } = edge
          ? resized(from, edge, x, y, isTight)
          : { ...from, left: Math.round(from.left + x), top: Math.round(from.top + y) };
        styled(frame, { left: `${left}px`, top: `${top}px`, transform: 'none' });
        if (edge) styled(media, { width: `${width}px`, height: `${height}px` });
      },
      end() {
        endDrag = undefined;
      },
    });
  });
  // A film that was moved goes on as it did.
  frame.addEventListener(
    'click',
    (event) => {
      // The keyboard's clicks count none.
      if (!wasDragged || event.detail === 0) return;
      event.stopPropagation();
      event.preventDefault();
      wasDragged = false;
    },
    { capture: true },
  );
}

/** A press here is for what the popup shows. */
function isBusy({ target, clientY }: PointerEvent, node: HTMLElement): boolean {
  if ((target as Element).closest('button, .textLayer span') || node.classList.contains('is-zoomed')) return true;
  const film = node.querySelector('video');
  return !!film && clientY > film.getBoundingClientRect().bottom - FILM_CONTROLS;
}

/** Sides leave the corners free; all of them reach 6 px out of the box. */
function handle(edge: Edge): HTMLElement {
  const [across, down] = EDGES[edge];
  const along = (direction: number, from: 'left' | 'top', to: 'right' | 'bottom'): Look =>
    direction < 0 ? { [from]: '-6px' } : direction > 0 ? { [to]: '-6px' } : { [from]: '12px', [to]: '12px' };
  const size = { width: across ? '14px' : 'auto', height: down ? '14px' : 'auto' };
  const look = { position: 'absolute', zIndex: '1', cursor: `${edge}-resize`, touchAction: 'none', ...size };
  return styled(h('div', { dataset: { edge } }), { ...look, ...along(across, 'left', 'right'), ...along(down, 'top', 'bottom') });
}

/** Gives a picture or film the size that its window allows. */
export function fitLarge(media: HTMLElement, width: number, height: number): void {
  const { innerWidth, innerHeight } = media.ownerDocument.defaultView ?? outerPage();
  const size = fitted({ width, height }, { width: innerWidth, height: innerHeight });
  if (size) styled(media, { width: `${size.width}px`, height: `${size.height}px` });
}

const SHAPES = { close: 'M6 6l12 12M18 6L6 18', previous: 'M15 5l-7 7 7 7', next: 'M9 5l7 7-7 7' };

/** A button on the popup: a sign with a shadow, readable on every picture. */
export function buttonOver(shape: keyof typeof SHAPES, label: string, look: Look, press: () => void): HTMLElement {
  const svg = 'http://www.w3.org/2000/svg';
  const sign = document.createElementNS(svg, 'svg');
  const line = document.createElementNS(svg, 'path');
  line.setAttribute('d', SHAPES[shape]);
  sign.setAttribute('viewBox', '0 0 24 24');
  sign.append(line);
  const size = shape === 'close' ? '22px' : '36px';
  styled(sign, {
    width: size,
    height: size,
    fill: 'none',
    stroke: 'currentColor',
    strokeWidth: '2',
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
  });
  const button = h('button', { type: 'button', 'aria-label': label, title: label }, sign);
  button.addEventListener('click', (event) => {
    event.stopPropagation();
    press();
  });
  const bare: Look = { padding: '0', border: '0', borderRadius: '50%', background: 'none', color: '#fff', cursor: 'pointer' };
  const shadow = 'drop-shadow(0 0 1.5px rgb(0 0 0 / 0.8)) drop-shadow(0 1px 5px rgb(0 0 0 / 0.5))';
  const place: Look = { position: 'absolute', zIndex: '1', display: 'grid', placeItems: 'center', width: '40px', height: '40px' };
  return styled(button, { ...bare, ...place, filter: shadow, ...look });
}

export const shutOf = (node: Element, look: Look = {}): HTMLElement =>
  buttonOver('close', 'Close', { top: '10px', right: '10px', ...look }, () => closeLarge(node));
