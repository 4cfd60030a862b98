// What of the page is read, pressed or written in, in whatever frame, so that he never stands on it. To read the boxes of all that is in
// sight takes a millisecond; to ask for what lies at each point of the window takes a hundred.
import { parts } from './parts.ts';
import { rowsInSight } from './rows-in-sight.ts';
import { type Box, type Ground, overlap, type Taken } from './rules/standing.ts';

const TEXT = 'textarea, [contenteditable]:not([contenteditable="false"])';
const CONTROL =
  'a[href], button, input, label, select, summary, [role="button"], [role="link"], [role="option"], [role="tab"], [role="slider"]';
const PICTURE = 'img, picture, video, canvas, svg, object, embed, progress, meter, hr';
/** The panel, and what is looked at for itself: a call's people, a picture that was opened. Also its empty ground stays free. */
const WHOLE = '.ixo-panel, [data-ixo-free]';

/** As high as a row, or a line of fields: what is empty in it belongs to it. */
const ROW_HEIGHT = 120;
/** So far his own buttons take presses around him. */
const BADGE = 13;
/** Of a long text its box is enough. */
const LONG_TEXT = 3000;

/** What surrounds an element. */
interface View {
  /** Its page's place in the window. */
  page: Box;
  /** What of it can be seen. */
  clip: Box;
  isInBar: boolean;
  within?: Layer | undefined;
}

/** What was found, by which element, and in which layer. */
type Found = Taken & { element: Element; within: Layer | undefined };

/** What lies over a page, such as a window on it: who is under it isn't seen. What of it is in sight is asked once for all in it. */
type Layer = Found & { shown?: Box[] };

/** A page's place in the window, and what of it is in sight. */
interface Page {
  place: Box;
  shown: Box[];
}

const cut = (one: Box, other: Box): Box => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
});
const widthOf = ({ left, right }: Box): number => right - left;
const heightOf = ({ top, bottom }: Box): number => bottom - top;
const sizeOf = (box: Box): number => widthOf(box) * heightOf(box);
/** Less than a pixel; one at a fraction of a pixel may be reckoned a trace smaller. */
const isEmpty = (box: Box): boolean => widthOf(box) < 0.99 || heightOf(box) < 0.99;
const hasColour = (colour: string): boolean => !/^transparent$|[,/] 0\)$/.test(colour);

/** Every page in sight: this one and those in its frames. */
interface Sight extends Ground {
  pages: Document[];
}

export function readGround(): Sight {
  const found: Found[] = [];
  const layers: Layer[] = [];
  const pages = new Map<Document, Page>();
  /** They are read once all is known that lies over them. */
  const frames: { page: Document; frame: Found; place: Box }[] = [];

  function readPage(page: Document, place: Box, clip: Box, shown: Box[]): void {
    pages.set(page, { place, shown });
    for (const element of page.body?.children ?? []) read(element, { page: place, clip, isInBar: false });
  }

  /** Is anything shown in it? */
  function read(element: Element, view: View): boolean {
    const { left, top, right, bottom } = element.getBoundingClientRect();
    const { page } = view;
    const box = { left: left + page.left, top: top + page.top, right: right + page.left, bottom: bottom + page.top };
    const isWithoutBox = left === right || top === bottom;
    // What has no size may hold something that has.
    if (!isWithoutBox && !overlap(box, page)) return false;
    const style = getComputedStyle(element);
    if (style.display === 'none' || style.opacity === '0' || element === parts.character) return false;

    const { position } = style;
    let clip = position === 'fixed' ? page : view.clip;
    const within = position === 'fixed' ? undefined : view.within;
    const seen = cut(box, clip);
    // On a small screen a pane may give up its box, and cuts nothing off then.
    if (style.display !== 'contents' && (style.overflowX !== 'visible' || style.overflowY !== 'visible')) clip = seen;
    if (isEmpty(seen) && (clip === seen || !isWithoutBox)) return false;
    const isSeen = style.visibility === 'visible' && !isEmpty(seen);
    let layer = within;
    const take = (by: Taken['by'], area: Box = seen): void => {
      if (!isEmpty(area)) found.push({ ...area, by, element, within: layer });
    };

    // A picture behind the whole page, or the shade under a menu.
    const isBackground = position === 'fixed' && widthOf(box) > 0.85 * widthOf(page) && heightOf(box) > 0.6 * heightOf(page);
    if (isSeen) {
      const isLayer = /fixed|absolute|sticky/.test(position) && heightOf(seen) > ROW_HEIGHT && hasColour(style.backgroundColor);
      const own: Found = { ...seen, by: 'thing', element, within };
      if (isLayer) layers.push(own);
      // Nothing from beside it comes between what is in it.
      if (isLayer && (position !== 'absolute' || style.zIndex !== 'auto')) layer = own;
      if (element.localName === 'iframe') {
        const inner = (element as HTMLIFrameElement).contentDocument;
        if (inner) frames.push({ page: inner, frame: own, place: box });
        else take('thing');
        return true;
      }
      if (element.matches(TEXT)) {
        take('text');
        // "Send" and its like, in one line with a message, belong to it.
        const line = element.closest('form')?.getBoundingClientRect();
        if (line && line.height <= ROW_HEIGHT) {
          const [x, y] = [page.left, page.top];
          take('text', cut({ left: line.left + x, top: line.top + y, right: line.right + x, bottom: line.bottom + y }, page));
        }
        // The ground over and under it is where more words will be.
        const around = element.parentElement!.getBoundingClientRect();
        take('row', cut({ ...box, top: around.top + page.top, bottom: around.bottom + page.top }, clip));
        return true;
      }
      if (
        element.matches(WHOLE) ||
        (!isBackground && (element.matches(CONTROL) || element.matches(PICTURE) || style.cursor === 'pointer'))
      ) {
        take('thing');
        return true;
      }
    }

    const isRow = !isWithoutBox && heightOf(box) <= ROW_HEIGHT;
    const isInBar = view.isInBar || (isRow && (element.matches('nav, header, footer, [role="toolbar"]') || /fixed|sticky/.test(position)));
    const ground = isInBar ? 'bar' : 'row';
    let shows = isSeen && readWords(element, seen, page, take, ground);
    const isClosed = element.localName === 'details' && !(element as HTMLDetailsElement).open;
    const children = (element.shadowRoot ?? element).children;
    for (const child of isClosed
      ? element.querySelectorAll(':scope > summary')
      : rowsInSight(children, clip.top - page.top, clip.bottom - page.top))
      shows = read(child, { page, clip, isInBar, within: layer }) || shows;
    if (!shows || !isSeen) return shows;
    const isPart = heightOf(box) < 0.55 * heightOf(page);
    const hasGround = hasOwnGround(style);
    // Beside a message, and after the last tile, others will be.
    if (isPart && element.matches('article, li, [role="listitem"]')) take('row', besideToo(element, seen, page, clip));
    // A tile, a message. A pane that is half as high as the page is ground itself.
    else if (isPart && hasGround && widthOf(box) < 0.85 * widthOf(page)) take('row');
    else if (isRow) take(ground);
    // He stands in a window, a pane or a bar, or beside it, never on its edge.
    if (hasGround && (!isRow || isInBar !== view.isInBar)) for (const edge of edgesOf(seen)) take('row', edge);
    return shows;
  }

  const whole = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
  readPage(document, whole, whole, [whole]);
  for (const { page, frame, place } of frames) {
    const shown = partsInSight(frame, layers, pages);
    if (shown.length > 0) readPage(page, place, frame, shown);
  }
  const { offsetWidth: width } = parts.character;
  return {
    width: innerWidth,
    height: innerHeight,
    figure: { width, height: (width * 900) / 489 },
    taken: found.flatMap((one) => partsInSight(one, layers, pages)),
    pages: [...pages.keys()],
  };
}

/**
 * The elements that reach under him. They change with whatever passes there, and are told in no time, since the rest of the page is passed
 * over; only what hangs out of its surroundings, such as a menu, is left to the whole reading.
 */
export function elementsUnderHim(): Element[] {
  const found: Element[] = [];
  const look = (elements: HTMLCollection, own: Box): void => {
    for (const element of rowsInSight(elements, own.top, own.bottom)) {
      const box = element.getBoundingClientRect();
      const isUnder = overlap(box, own);
      if (element === parts.character || (!isUnder && (box.width > 0 || getComputedStyle(element).display !== 'contents'))) continue;
      if (isUnder) found.push(element);
      const inner = element.localName === 'iframe' && (element as HTMLIFrameElement).contentDocument?.body;
      if (!inner) look(element.children, own);
      else {
        const { left, top } = box;
        look(inner.children, { left: own.left - left, top: own.top - top, right: own.right - left, bottom: own.bottom - top });
      }
    }
  };
  const own = parts.figure.getBoundingClientRect();
  look(document.body.children, own);
  // All windows are larger than he is: one that comes to the front under him lies highest at one of his corners.
  for (const x of [own.left - BADGE, own.right + BADGE])
    for (const y of [own.top - BADGE, own.bottom + BADGE]) found.push(document.elementFromPoint(x, y) ?? document.body);
  return found;
}

/** An element's own words, line by line, and the ground beside them. */
function readWords(element: Element, seen: Box, page: Box, take: (by: Taken['by'], area?: Box) => void, ground: 'bar' | 'row'): boolean {
  let words = 0;
  for (const node of element.childNodes) {
    if (node.nodeType !== Node.TEXT_NODE || !/\S/.test((node as Text).data)) continue;
    words += (node as Text).length;
    if (words > LONG_TEXT) continue;
    const range = element.ownerDocument.createRange();
    range.selectNode(node);
    for (const { left, top, right, bottom } of range.getClientRects()) {
      const line = cut({ left: left + page.left, top: top + page.top, right: right + page.left, bottom: bottom + page.top }, seen);
      take('thing', line);
      take(ground, { ...line, left: seen.left, right: seen.right });
    }
  }
  if (words > LONG_TEXT) take('thing');
  return words > 0;
}

const hasOwnGround = (style: CSSStyleDeclaration): boolean =>
  hasColour(style.backgroundColor) || style.backgroundImage !== 'none' || style.boxShadow !== 'none' || style.borderTopStyle !== 'none';

const edgesOf = (box: Box): Box[] => [
  ...[box.left, box.right - 1].map((left) => ({ ...box, left, right: left + 1 })),
  ...[box.top, box.bottom - 1].map((top) => ({ ...box, top, bottom: top + 1 })),
];

function besideToo(element: Element, seen: Box, page: Box, clip: Box): Box {
  const { left, right } = element.parentElement?.getBoundingClientRect() ?? seen;
  return cut({ ...seen, left: Math.min(seen.left, left + page.left), right: Math.max(seen.right, right + page.left) }, clip);
}

const areOneBranch = (one: Element, other: Element): boolean => one.contains(other) || other.contains(one);

/** What is left of a box beside another one. */
const beside = (box: Box, hole: Box): Box[] =>
  [
    { ...box, bottom: hole.top },
    { ...box, top: hole.bottom },
    { ...box, top: Math.max(box.top, hole.top), bottom: Math.min(box.bottom, hole.bottom), right: hole.left },
    { ...box, top: Math.max(box.top, hole.top), bottom: Math.min(box.bottom, hole.bottom), left: hole.right },
  ].filter((part) => !isEmpty(part));

const isInside = (one: Box, other: Box): boolean =>
  one.left >= other.left && one.top >= other.top && one.right <= other.right && one.bottom <= other.bottom;

/** What of it nothing lies over. */
function partsInSight({ element, by, within, ...box }: Found, layers: readonly Layer[], pages: ReadonlyMap<Document, Page>): Taken[] {
  const page = element.ownerDocument;
  const { place, shown } = pages.get(page)!;
  const holder = within && isInside(box, within) ? within : undefined;
  if (holder) holder.shown ??= partsInSight(holder, layers, pages);
  let seen = (holder?.shown ?? shown).map((part) => cut(part, box)).filter((part) => !isEmpty(part));
  // What comes last lies highest, mostly, and leaves the least to ask.
  for (const layer of layers.toReversed()) {
    if (seen.length === 0) break;
    if (layer.element.ownerDocument !== page || areOneBranch(layer.element, element)) continue;
    if (holder && !holder.element.contains(layer.element)) continue;
    const spots = seen.map((part) => cut(part, layer)).filter((part) => !isEmpty(part));
    if (spots.length === 0) continue;
    const spot = spots.reduce((one, other) => (sizeOf(other) > sizeOf(one) ? other : one));
    const [x, y] = [(spot.left + spot.right) / 2 - place.left, (spot.top + spot.bottom) / 2 - place.top];
    const isEither = (one: Element): boolean => layer.element.contains(one) || areOneBranch(one, element);
    const highest = page.elementFromPoint(x, y);
    // All that lies at a point is told slowly.
    const over = highest && isEither(highest) ? highest : page.elementsFromPoint(x, y).find(isEither);
    if (over && !areOneBranch(over, element)) seen = seen.flatMap((part) => (overlap(part, layer) ? beside(part, layer) : part));
  }
  return seen.map((part) => ({ ...part, by }));
}
