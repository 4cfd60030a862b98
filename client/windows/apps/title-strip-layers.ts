import './title-strip.css';
import { h } from '#ui/h.ts';
import type { TitleBarOverlay } from './app-bridges.ts';

const MERGED = 150;

interface Moved {
  translate: string;
  top: string;
}

/** Shows the strip while the overlay is visible, and keeps the page's pinned layers below it. */
export function keepTitleStrip(overlay: TitleBarOverlay): void {
  const root = document.documentElement;
  const ownWindow = new URLSearchParams(location.search).get('own') === '1';
  /** The page lays out its strip itself. */
  const ownLayout = root.hasAttribute('data-title-bar');
  const moved = new Map<HTMLElement, Moved>();
  let watching = false;
  let pending = false;

  const lowerSoon = (): void => {
    if (pending) return;
    pending = true;
    setTimeout(() => {
      pending = false;
      if (overlay.visible && !ownLayout) lowerLayers(moved, overlay.getTitlebarAreaRect().height);
      else putBack(moved);
    }, MERGED);
  };
  const mark = (): void => {
    root.classList.toggle('zunt-titlebar', overlay.visible);
    lowerSoon();
    if (!overlay.visible || watching) return;
    watching = true;
    if (!ownWindow) document.body.append(titleStrip(root));
    if (!ownLayout) {
      const changes = { childList: true, subtree: true, attributeFilter: ['hidden', 'open', 'class'] };
      new MutationObserver(lowerSoon).observe(document.body, changes);
    }
  };
  overlay.addEventListener('geometrychange', mark);
  addEventListener('load', lowerSoon);
  mark();
}

function titleStrip(root: HTMLElement): HTMLElement {
  const paint = (): void => {
    const theme = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')?.content || '#ffffff';
    root.style.setProperty('--zunt-title-bg', theme);
    root.style.setProperty('--zunt-title-ink', isDark(theme) ? '#fff' : '#201e20');
  };
  paint();
  // A window that fills the desk lends its colour.
  new MutationObserver(paint).observe(document.head, { childList: true, subtree: true, attributeFilter: ['content'] });
  return h('div', { class: 'zunt-title' }, h('strong', {}, 'Z.U.N.T'), ' ', h('small', {}, 'Zonal Understanding Neural Tool'));
}

function isDark(colour: string): boolean {
  if (!/^#[0-9a-f]{6}$/i.test(colour)) return false;
  const part = (from: number): number => Number.parseInt(colour.slice(from, from + 2), 16);
  return 0.2126 * part(1) + 0.7152 * part(3) + 0.0722 * part(5) < 128;
}

/** Moves every layer pinned to the top edge down by the strip's height. */
function lowerLayers(moved: Map<HTMLElement, Moved>, height: number): void {
  const { body } = document;
  const flowing = getComputedStyle(body).position === 'static';
  const layers: { layer: HTMLElement; top?: string }[] = [];
  const inside = (element: HTMLElement): boolean => {
    for (let around = element.parentElement; around; around = around.parentElement) {
      if (moved.has(around) || layers.some(({ layer }) => layer === around)) return true;
    }
    return false;
  };
  for (const element of body.querySelectorAll<HTMLElement>('*')) {
    if (moved.has(element) || element.closest('.zunt-title')) continue;
    const { position, top, bottom } = getComputedStyle(element);
    if (position !== 'fixed' && !(position === 'absolute' && flowing && element.offsetParent === body)) continue;
    const box = element.getBoundingClientRect();
    if (!box.height || box.top < 0 || box.top >= height || inside(element)) continue;
    const fills = top !== 'auto' && bottom !== 'auto' && box.bottom >= innerHeight - 1;
    layers.push({ layer: element, ...(fills && { top: `${Number.parseFloat(top) + height}px` }) });
  }
  for (const { layer, top } of layers) {
    moved.set(layer, { translate: layer.style.translate, top: layer.style.top });
    if (top) layer.style.top = top;
    else layer.style.translate = `0 ${height}px`;
  }
}

function putBack(moved: Map<HTMLElement, Moved>): void {
  for (const [layer, { translate, top }] of moved) Object.assign(layer.style, { translate, top });
  moved.clear();
}
