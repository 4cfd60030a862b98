// What lies at a point of the page, in whatever frame, and how much it would matter if he stood on it.
import { NEVER, PRESSED, WORDS } from './rules/standing.ts';

const CONTROLS = 'a[href], button, label, summary, select, [role="button"], [role="option"], [role="tab"], [role="slider"]';
const TEXTS = ['textarea', '[contenteditable]:not([contenteditable="false"])'];
export const TEXT = TEXTS.join();
const FIELDS = ['input', ...TEXTS];
const FIELD = FIELDS.join();
const FIELD_WITHIN = FIELDS.map((field) => `:scope > ${field}`).join();
const SEEN = 'img, picture, video, canvas, svg, iframe';
const HIS_HEIGHT = 100;
/** The panel, and what is looked at for itself: a call's people, a picture that was opened. Also its empty ground stays free. */
const FREE = '.ixo-panel, [data-ixo-free]';

/** An element with the point that was asked for, as its own page counts. */
interface Spot {
  element: Element;
  x: number;
  y: number;
}

export const elementAt = (x: number, y: number): Element | null => spotAt(x, y)?.element ?? null;

/** The page's element at a point, in whatever frame it stands, as if he weren't there. */
export function spotAt(x: number, y: number, page = document): Spot | undefined {
  const isHis = (found: Element | null): boolean => !!found?.closest('.ixo-character');
  // Asking for all that lies there takes ten times as long.
  let element = page.elementFromPoint(x, y);
  if (isHis(element)) element = page.elementsFromPoint(x, y).find((found) => !isHis(found)) ?? null;
  const within = element?.shadowRoot?.elementFromPoint(x, y);
  if (within) return { element: within, x, y };
  if (element?.localName !== 'iframe') return element ? { element, x, y } : undefined;
  const { left, top } = element.getBoundingClientRect();
  const inside = (element as HTMLIFrameElement).contentDocument;
  return inside ? spotAt(x - left, y - top, inside) : { element, x, y };
}

/** At its end, as in a chat, nothing more moves up from under him. */
const movesUp = ({ scrollHeight, clientHeight, scrollTop }: Element): boolean => scrollHeight - clientHeight - scrollTop > HIS_HEIGHT;

const scrolls = (element: Element): boolean =>
  element.scrollHeight > element.clientHeight + 1 && /auto|scroll/.test(getComputedStyle(element).overflowY);

/** Can the person move it from under him? */
function canBeScrolled(element: Element): boolean {
  for (let around: Element | null = element; around; around = around.parentElement) {
    if (around === around.ownerDocument.documentElement) return movesUp(around);
    if (scrolls(around)) return movesUp(around);
    if (/fixed|sticky/.test(getComputedStyle(around).position)) return false;
  }
  return false;
}

/** The ground of a bar belongs to its buttons. */
function barAround(element: Element | null): Element | undefined {
  if (!element || element.clientHeight > 120) return undefined;
  const isBar = element.matches('nav, header, footer, [role="toolbar"]') || /fixed|sticky/.test(getComputedStyle(element).position);
  return isBar ? element : barAround(element.parentElement);
}

const hasWords = ({ childNodes }: Element): boolean =>
  [...childNodes].some((node) => node.nodeType === Node.TEXT_NODE && /\S/.test(node.textContent ?? ''));

export function worthOf(element: Element): number {
  if (element.closest(`${FREE}, ${FIELD}`)) return NEVER;
  const bar = barAround(element);
  if (bar) return canBeScrolled(bar) ? PRESSED : NEVER;
  const pressed = !!element.closest(CONTROLS);
  if (!pressed && !element.matches(SEEN) && !hasWords(element)) return 0;
  return canBeScrolled(element) ? (pressed ? PRESSED : WORDS) : NEVER;
}

const AIR = 4;

/** Are there words at this very point, and not only in the same line? */
function isOnWords({ element, x, y }: Spot): boolean {
  const range = element.ownerDocument.createRange();
  return [...element.childNodes].some((node) => {
    if (node.nodeType !== Node.TEXT_NODE || !/\S/.test(node.textContent ?? '')) return false;
    range.selectNode(node);
    return [...range.getClientRects()].some(
      ({ left, right, top, bottom }) => x > left - AIR && x < right + AIR && y > top - AIR && y < bottom + AIR,
    );
  });
}

/** A part of the page with a ground of its own, such as a message or a tile, is no place to stand on. A bar goes through the page. */
export function isOnCard(element: Element): boolean {
  const { clientWidth } = element.ownerDocument.documentElement;
  for (let around: Element | null = element; around && around.clientWidth < 0.85 * clientWidth; around = around.parentElement) {
    const { backgroundColor, backgroundImage } = getComputedStyle(around);
    if (backgroundImage !== 'none' || !/^rgba\(.*, 0\)$|^transparent$/.test(backgroundColor)) return true;
  }
  return false;
}

/** Can anything on this element be pressed or seen besides its words? */
export const isPlain = (element: Element): boolean =>
  !element.closest(`${FREE}, ${CONTROLS}, ${FIELD}`) &&
  !element.matches(SEEN) &&
  getComputedStyle(element).cursor !== 'pointer' &&
  !isOnCard(element);

/** Is there nothing to read or to write at this point of a plain element? The ground between a bar's buttons is bare. */
export const isBare = (spot: Spot): boolean => !isForWriting(spot.element, spot.x) && !isOnWords(spot);

/** The ground over and under a field is where its words will be. */
export function isForWriting(element: Element | null, x: number): boolean {
  const box = element?.querySelector(FIELD_WITHIN)?.getBoundingClientRect();
  return !!box && x >= box.left && x <= box.right;
}
