// On an iPad no browser bar leads home from a page that fills the screen, so a page with a way back gets a link to the city beside it.
import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { isHandheld } from '../rules/device.ts';
import { isOwnWindow } from './back-navigation.ts';
import look from './ipad-home.css?inline';

const HOME = '/marketplace';
const PRESSED = 'a, button, input, select, textarea, [role="button"]';
const CORNER = 120;
const SIZE = 40;
const FROM_EDGE = 14;
const ROW = 48;
const LAST_ROW = 7;
const SVG = 'http://www.w3.org/2000/svg';

export function ipadHome(): void {
  if (!isIpad() || window !== window.top || isOwnWindow() || location.pathname === HOME) return;
  if (document.readyState === 'complete') mountHomeLink();
  else addEventListener('load', mountHomeLink, { once: true });
}

function isIpad(): boolean {
  const { userAgent, platform, maxTouchPoints } = navigator;
  return isHandheld(userAgent, platform, maxTouchPoints) && !/iPhone|iPod|Android/.test(userAgent);
}

function mountHomeLink(): void {
  const { body } = document;
  if (document.querySelector('.zunt-ipad-home, .zunt-quick .quick-home') || !shownControls().some(isWayBack)) return;
  const link = h('a', { class: 'zunt-ipad-home', href: HOME, 'aria-label': 'Home - ZUNT Land', title: 'ZUNT Land' }, house());
  document.head.append(h('style', {}, look));
  const hall = document.querySelector('[data-hall-controls]');
  if (hall) hall.insertBefore(link, hall.querySelector(':scope > [data-fullscreen]'));
  else body.append(link);
  const colour = onceAFrame(() => link.classList.toggle('is-dark', standsOnLight(link)));
  const place = (): void => {
    if (!hall) link.dataset.row = String(freeRow(link));
    colour();
  };
  place();
  addEventListener('resize', place);
  addEventListener('scroll', colour, { capture: true, passive: true });
}

const shownControls = (): Element[] =>
  [...document.querySelectorAll(PRESSED)].filter((control) => control.checkVisibility({ visibilityProperty: true }));

function isWayBack(control: Element): boolean {
  const { left, top } = control.getBoundingClientRect();
  const leadsBack = control.matches(`[data-page-before], a[href="${HOME}"], [aria-label^="back" i]`);
  return leadsBack && left < CORNER && top < CORNER;
}

function house(): SVGSVGElement {
  const picture = document.createElementNS(SVG, 'svg');
  const drawn = {
    viewBox: '0 0 24 24',
    width: 20,
    height: 20,
    fill: 'none',
    stroke: 'currentColor',
    'stroke-width': 1.8,
    'aria-hidden': true,
  };
  for (const [name, value] of Object.entries(drawn)) picture.setAttribute(name, String(value));
  const path = document.createElementNS(SVG, 'path');
  path.setAttribute('d', 'm3 10 9-7 9 7v10a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V10ZM9 21v-8h6v8');
  picture.append(path);
  return picture;
}

/** The first row below the top right corner where nothing else is pressed. */
function freeRow(link: Element): number {
  const taken = shownControls()
    .filter((control) => control !== link)
    .map((control) => control.getBoundingClientRect());
  const left = innerWidth - FROM_EDGE - SIZE;
  for (let row = 0; row < LAST_ROW; row++) {
    const top = FROM_EDGE + ROW * row;
    const free = !taken.some((box) => box.right > left && box.left < left + SIZE && box.bottom > top && box.top < top + SIZE);
    if (free) return row;
  }
  return LAST_ROW;
}

/** White on pictures and dark grounds, dark on light ones. */
function standsOnLight(link: Element): boolean {
  const { left, top, width, height } = link.getBoundingClientRect();
  for (const element of document.elementsFromPoint(left + width / 2, top + height / 2)) {
    if (link.contains(element)) continue;
    const { backgroundImage, backgroundColor } = getComputedStyle(element);
    if (element.matches('img, video, canvas, picture, iframe, svg') || backgroundImage !== 'none') return false;
    const [red = 0, green = 0, blue = 0, alpha = 1] = (backgroundColor.match(/[\d.]+/g) ?? []).map(Number);
    if (alpha >= 0.5) return (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255 > 0.6;
  }
  return true;
}
