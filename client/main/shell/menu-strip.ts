import { askServer } from '#page/asking/ask-server.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { type HeaderMenuItem, headerMenuItems } from '#page/rules/city-menu.ts';
import { retry } from '#page/waiting/retry.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { lapTime, REST_AFTER_TOUCH, roundOffset } from '../rules/header-menu.ts';
import { state } from '../state.ts';

const calm = matchMedia('(prefers-reduced-motion: reduce)');
const LINE_HEIGHT = 16;
/** The row fades at its sides. */
const EDGE = 32;

/** The row's own motion. The browser carries it out beside the page's work; the page only holds it and lets it go. */
let motion: Animation | undefined;
let pictures = 0;
/** The width of one run of the pictures. */
let lap = 0;
let bound = false;
const now = { seen: true, holding: false, focused: false, resting: false };
let restEnds: ReturnType<typeof setTimeout> | undefined;

/** Fills the row with the marketplace's pictures. Without any, the row goes. A window of one feature has none. */
export async function loadAppHeaderMenu(): Promise<void> {
  if (APP_EMBED) return;
  const items = headerMenuItems(await retry(() => askServer('/marketplace/api/menu')).catch(() => undefined));
  pictures = items.length;
  track().replaceChildren(...items.map(menuLink));
  arrowControls(track(), 'a:not([aria-hidden])')();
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
  menu.hidden = !!APP_EMBED || state.view !== 'home' || !track().firstElementChild;
  if (!menu.hidden) runAppHeaderMenu();
}

const track = (): HTMLElement => $('#appHeaderMenuStrip').firstElementChild as HTMLElement;

function runAppHeaderMenu(): void {
  const strip = $('#appHeaderMenuStrip');
  if (!bound) listen(strip);
  bound = true;
  layOut(strip);
}

/** Sets the row going, anew when its pictures have another size. */
function layOut(strip: HTMLElement): void {
  const width = measureLap(strip);
  if (width !== lap || !motion) {
    motion?.cancel();
    motion = undefined;
    lap = width;
    turnTo(strip, roundOffset(strip.scrollLeft, lap));
    if (lap && !calm.matches)
      motion = track().animate({ transform: ['none', `translateX(${-lap}px)`] }, { duration: lapTime(lap), iterations: Infinity });
  }
  settle();
}

/** Where the row was put without anybody's hand. */
let turned = 0;

function turnTo(strip: HTMLElement, offset: number): void {
  strip.scrollLeft = offset;
  turned = strip.scrollLeft;
}

function settle(): void {
  const { seen, holding, focused, resting } = now;
  if (!seen || holding || focused || resting) motion?.pause();
  else if (motion?.playState === 'paused') motion.play();
}

/** Copies follow the pictures until the row can go round without an end showing, wherever somebody scrolled it to. */
function measureLap(strip: HTMLElement): number {
  if (!pictures || !strip.clientWidth) return 0;
  const { children } = track();
  if (children.length === pictures) copyPictures();
  const left = (index: number): number => children[index]!.getBoundingClientRect().left;
  const width = left(pictures) - left(0);
  const runs = Math.ceil((width * 2.25 + strip.clientWidth) / width) + 1;
  while (width > 0 && children.length < runs * pictures) copyPictures();
  return width;
}

function copyPictures(): void {
  for (const link of [...track().children].slice(0, pictures)) {
    const copy = link.cloneNode(true) as HTMLElement;
    copy.setAttribute('aria-hidden', 'true');
    copy.tabIndex = -1;
    track().append(copy);
  }
}

function change(changed: Partial<typeof now>): void {
  Object.assign(now, changed);
  settle();
}

/** What the keyboard reaches stands in sight, however far the row has run. */
function showReached(strip: HTMLElement, link: Element): void {
  const seen = strip.getBoundingClientRect();
  const { left, right } = link.getBoundingClientRect();
  if (left >= seen.left && right <= seen.right) return;
  if (motion) motion.currentTime = 0;
  turnTo(strip, strip.scrollLeft + link.getBoundingClientRect().left - seen.left - EDGE);
}

/** Whoever touched the row finds it standing for a moment. */
function rest(): void {
  clearTimeout(restEnds);
  restEnds = setTimeout(change, REST_AFTER_TOUCH, { resting: false });
  change({ resting: true });
}

function listen(strip: HTMLElement): void {
  new ResizeObserver(() => layOut(strip)).observe(strip);
  new IntersectionObserver(([entry]) => change({ seen: !!entry?.isIntersecting })).observe(strip);
  calm.addEventListener('change', () => {
    motion?.cancel();
    motion = undefined;
    layOut(strip);
  });
  strip.addEventListener(
    'wheel',
    (event) => {
      if (Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
      event.preventDefault();
      strip.scrollLeft += event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_HEIGHT : 1);
    },
    { passive: false },
  );
  strip.addEventListener('scroll', () => {
    if (strip.scrollLeft === turned) return;
    rest();
    const on = roundOffset(strip.scrollLeft, lap);
    if (on !== strip.scrollLeft) turnTo(strip, on);
  });
  const hold = (): void => change({ holding: true });
  const release = (): void => {
    if (!now.holding) return;
    change({ holding: false });
    rest();
  };
  strip.addEventListener('pointerdown', (event) => event.pointerType !== 'touch' && hold());
  strip.addEventListener('touchstart', hold, { passive: true });
  for (const end of ['pointerup', 'pointercancel'] as const) addEventListener(end, (event) => event.pointerType !== 'touch' && release());
  for (const end of ['touchend', 'touchcancel'] as const) addEventListener(end, release);
  strip.addEventListener('focusin', ({ target }) => {
    change({ focused: true });
    if ((target as Element).matches(':focus-visible')) requestAnimationFrame(() => showReached(strip, target as Element));
  });
  strip.addEventListener('focusout', () => {
    change({ focused: false });
    rest();
  });
}
