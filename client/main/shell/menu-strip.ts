import { askServer } from '#page/ask-server.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { type HeaderMenuItem, headerMenuItems, type MenuMotion, menuStep, REST_AFTER_TOUCH } from '../rules/header-menu.ts';
import { state } from '../state.ts';

const calm = matchMedia('(prefers-reduced-motion: reduce)');
const LINE_HEIGHT = 16;

let motion: MenuMotion = { position: 0, last: 0, pausedUntil: 0, holding: false, focused: false };
let pictures = 0;
/** The width of one run of the pictures; measured anew when the row changed its size. */
let lap = 0;
let running = false;
let bound = false;

/** Fills the row with the marketplace's pictures. Without any, the row goes. A window of one feature has none. */
export async function loadAppHeaderMenu(): Promise<void> {
  if (APP_EMBED) return;
  const items = headerMenuItems(await askServer('/marketplace/api/menu').catch(() => undefined));
  pictures = items.length;
  lap = 0;
  const strip = $('#appHeaderMenuStrip');
  strip.replaceChildren(...items.map(menuLink));
  arrowControls(strip, 'a:not([aria-hidden])')();
  showAppHeaderMenu();
}

function menuLink({ href, image, title, srcset }: HeaderMenuItem): HTMLAnchorElement {
  const sources = srcset ? { srcset, sizes: '(max-width: 700px) 150px, 230px' } : {};
  const picture = h('img', { alt: title, loading: 'lazy', decoding: 'async', draggable: 'false', ...sources, src: image });
  return h('a', { href, title, draggable: 'false' }, picture);
}

/** The row stands on the home view alone, and only with something in it. */
export function showAppHeaderMenu(): void {
  const menu = $('#appHeaderMenu');
  menu.hidden = !!APP_EMBED || state.view !== 'home' || !$('#appHeaderMenuStrip').firstElementChild;
  if (!menu.hidden) runAppHeaderMenu();
}

function runAppHeaderMenu(): void {
  if (!bound) listen($('#appHeaderMenuStrip'));
  bound = true;
  if (running) return;
  running = true;
  requestAnimationFrame(step);
}

function step(now: number): void {
  if ($('#appHeaderMenu').hidden) {
    running = false;
    motion.last = 0;
    return;
  }
  const strip = $('#appHeaderMenuStrip');
  lap ||= measureLap(strip);
  const { motion: after, scrollTo } = menuStep(motion, { now, offset: strip.scrollLeft, lap, still: document.hidden || calm.matches });
  motion = after;
  if (scrollTo !== undefined) strip.scrollLeft = scrollTo;
  requestAnimationFrame(step);
}

/** Copies follow the pictures until the row can go round without an end showing. */
function measureLap(strip: HTMLElement): number {
  if (!pictures || !strip.clientWidth) return 0;
  if (strip.children.length === pictures) copyPictures(strip);
  const left = (index: number): number => strip.children[index]!.getBoundingClientRect().left;
  const width = left(pictures) - left(0);
  while (width > 0 && strip.scrollWidth < width * 2 + strip.clientWidth + 1) copyPictures(strip);
  return width;
}

function copyPictures(strip: HTMLElement): void {
  for (const link of [...strip.children].slice(0, pictures)) {
    const copy = link.cloneNode(true) as HTMLElement;
    copy.setAttribute('aria-hidden', 'true');
    copy.tabIndex = -1;
    strip.append(copy);
  }
}

function listen(strip: HTMLElement): void {
  new ResizeObserver(() => {
    lap = 0;
  }).observe(strip);
  strip.addEventListener(
    'wheel',
    (event) => {
      if (Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
      event.preventDefault();
      strip.scrollLeft += event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_HEIGHT : 1);
    },
    { passive: false },
  );
  const hold = (): void => {
    motion.holding = true;
  };
  const rest = (): void => {
    motion.pausedUntil = performance.now() + REST_AFTER_TOUCH;
  };
  const release = (): void => {
    if (motion.holding) rest();
    motion.holding = false;
  };
  strip.addEventListener('pointerdown', (event) => event.pointerType !== 'touch' && hold());
  strip.addEventListener('touchstart', hold, { passive: true });
  for (const end of ['pointerup', 'pointercancel'] as const) addEventListener(end, (event) => event.pointerType !== 'touch' && release());
  for (const end of ['touchend', 'touchcancel'] as const) addEventListener(end, release);
  strip.addEventListener('focusin', () => {
    motion.focused = true;
  });
  strip.addEventListener('focusout', () => {
    motion.focused = false;
    rest();
  });
}
