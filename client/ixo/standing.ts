// Keeps him out of the way: after whatever changed the page he looks at what he covers, and steps aside.
import { elementAt, isBare, isForWriting, isOnCard, isPlain, spotAt, TEXT, worthOf } from './ground.ts';
import { isAtRest } from './mode.ts';
import { parts } from './parts.ts';
import { walkTarget, wayOver } from './rules/motion.ts';
import {
  AT_SIDE,
  besidePanel,
  coveredAtSide,
  EDGE,
  FOOT,
  farthestRight,
  type Ground,
  HEAD,
  isBareForHead,
  isClear,
  isEmpty,
  isNarrow,
  NEVER,
  overPanel,
  type Place,
  placeForHead,
  placeToStand,
  STEP,
  startPlace,
  WORDS,
  within,
} from './rules/standing.ts';
import { arriveNow, moveTo, walk } from './walk.ts';

const SETTLED_MS = 500;
/** How often he looks at what is done in a frame. */
const FRAME_MS = 1500;

/** Where he stands by himself, without the panel. */
let place: Place = { x: 0, bottom: 0 };
/** How high he was put, else the ground. */
let home = FOOT;
/** Where he stands now. */
let current = place;
/** Where his head stood last by itself. */
let headPlace: Place = { x: -1, bottom: Number.POSITIVE_INFINITY };

function stand(next: Place, walks = false): void {
  const from = current;
  current = next;
  const isUnseen = parts.character.matches('.has-no-room, .is-passed');
  if (walks && !isUnseen && isWhole() && isAtRest()) walk(from, next);
  else moveTo(next);
  // Who was unseen comes out where he stands, and doesn't walk there over the page.
  if (isUnseen) parts.character.getBoundingClientRect();
}

/** To look at a point takes the browser some tenth of a millisecond, and a full page has thousands of them: he looks for so long at once. */
const LOOK_MS = 8;
class LookOn extends Error {}

/** What the points are worth that he has looked at since the page changed. */
const seen = new Map<string, number>();
let lookUntil = 0;
let searches = 0;
let isHeld = false;
let isSearching = false;

/** Looks for a place bit by bit, with what he has seen before. A newer search takes the place of an older one. */
function search(find: () => void): void {
  searches += 1;
  const own = searches;
  isSearching = true;
  seen.clear();
  const goOn = (idle?: IdleDeadline): void => {
    if (own !== searches) return;
    // While something is dragged, every frame belongs to it.
    if (isHeld) {
      setTimeout(() => goOn(), SETTLED_MS);
      return;
    }
    lookUntil = performance.now() + Math.min(LOOK_MS, idle?.timeRemaining() ?? LOOK_MS);
    try {
      find();
      isSearching = false;
    } catch (failure) {
      if (!(failure instanceof LookOn)) throw failure;
      whenIdle(goOn);
    }
  };
  goOn();
}

const whenIdle = (work: (idle?: IdleDeadline) => void): void => {
  if ('requestIdleCallback' in window) requestIdleCallback(work);
  else setTimeout(work);
};

/** The page under him. What a point is worth depends on whether he stands there whole, or with his head alone. */
function ground(part: 'whole' | 'head' = 'whole'): Ground {
  const known = new Map<Element, number>();
  // Where there is little room, a message or a tile is small enough to be hidden by him.
  const worthWhole = (element: Element): number => worthOf(element) || (isNarrow(innerWidth) && isOnCard(element) ? WORDS : 0);
  const { offsetWidth: width } = parts.character;
  return {
    width: innerWidth,
    height: innerHeight,
    figure: { width, height: (width * 900) / 489 },
    worth(x, y) {
      const point = `${part} ${x} ${y}`;
      const before = seen.get(point);
      if (before !== undefined) return before;
      if (performance.now() > lookUntil) throw new LookOn();
      const spot = spotAt(x, y);
      let worth = 0;
      if (spot) {
        const { element } = spot;
        worth = known.get(element) ?? (part === 'whole' ? worthWhole(element) : isPlain(element) ? 0 : WORDS);
        known.set(element, worth);
        if (part === 'whole' ? isForWriting(element, spot.x) : worth === 0 && !isBare(spot)) worth = NEVER;
      }
      seen.set(point, worth);
      return worth;
    },
  };
}

/** What lies under him. */
let under: Element | undefined;

/** What is done in a frame is felt there alone, so he listens to the page on which he stands. */
function followGround({ x, bottom }: Place, width: number): Element | undefined {
  const { element } = spotAt(x + width / 2, innerHeight - 1 - bottom - HEAD.height / 2) ?? {};
  if (element) listenTo(element.ownerDocument);
  return element;
}

/** Does what lies under him go on with this scroll? A bar that stays where it is doesn't. */
function isMoved({ target }: Event): boolean {
  const scroller = (target as Document).documentElement ?? (target as Element);
  for (let around = under; around; around = around.parentElement ?? undefined) {
    if (around === scroller) return true;
    if (/fixed|sticky/.test(getComputedStyle(around).position)) return false;
  }
  return false;
}

/** How he shows himself: whole, with his head alone, only a little at the side, or not at all. */
type Look = 'whole' | 'head' | 'side' | 'unseen';

function show(look: Look, next: Place): void {
  const { classList } = parts.character;
  // Only on clear ground is there a way to walk: else he would pass over the page.
  const moves = next.x !== current.x || next.bottom !== current.bottom;
  if (moves && !(isWhole() && look === 'whole')) classList.add('is-passed');
  stand(next, look === 'whole');
  under = look === 'unseen' ? undefined : followGround(next, look === 'whole' ? parts.character.offsetWidth : HEAD.width);
  classList.toggle('is-small', look === 'head' || look === 'side');
  classList.toggle('is-at-side', look === 'side');
  classList.toggle('has-no-room', look === 'unseen');
  classList.remove('is-passed');
}

/** What he covered at the window's side when he went there. */
let underSide = 0;

/** Onto clear ground near a place. Where there is none, his head alone goes where nothing is read or pressed. */
function standNear(from: Place): Place {
  const free = placeToStand(from, ground(), home);
  if (free) {
    show('whole', free);
    return free;
  }
  headPlace = placeForHead(headPlace, ground('head'));
  const isAtSide = headPlace.x > innerWidth - 2 * AT_SIDE;
  if (isAtSide) underSide = coveredAtSide(headPlace, ground('head'));
  show(isAtSide ? 'side' : 'head', headPlace);
  return from;
}

const isWhole = (): boolean => !parts.character.matches('.is-small, .has-no-room');
const isPanelOpen = (): boolean => parts.character.matches('.is-panel-open');

/** He stays where he is as long as he covers nothing there. With his head alone he also looks for a place to come out, unless it is `enough` to be out of the way. */
export function stepAside({ enough = false } = {}): void {
  // Nobody sees him; he looks again when the page is back.
  if (document.visibilityState === 'hidden') return;
  search(() => {
    const { classList } = parts.character;
    if (isWhole() ? isClear(current, ground()) : enough && placeForHead(headPlace, ground('head')) === headPlace) {
      classList.remove('is-passed');
      return;
    }
    if (isPanelOpen()) findPlaceAtPanel();
    else place = standNear(place);
  });
}

/** Has something to read or to press come to lie under him? */
function isInTheWay(): boolean {
  if (parts.character.matches('.has-no-room, .is-passed')) return false;
  seen.clear();
  lookUntil = Number.POSITIVE_INFINITY;
  if (parts.character.matches('.is-at-side')) return coveredAtSide(current, ground('head')) > underSide;
  return isWhole() ? !isClear(current, ground()) : !isBareForHead(current, ground('head'));
}

const FIRST_GLANCE_MS = 60;
const LAST_GLANCE_MS = 1000;
let glance: ReturnType<typeof setTimeout>;

/** Whatever comes to lie under him is free at once: he is gone until he has found another place. */
function makeWay(): void {
  if (isHeld || !isInTheWay()) return;
  parts.character.classList.add('is-passed');
  settle();
}

/** What a press brings may take a while, so he looks again and again, each time after a longer one. */
function glanceDown(pause = FIRST_GLANCE_MS): void {
  clearTimeout(glance);
  glance = setTimeout(
    () =>
      requestAnimationFrame(() => {
        makeWay();
        if (pause < LAST_GLANCE_MS) glanceDown(2 * pause);
      }),
    pause,
  );
}

export const standAtPanel = (): void => search(findPlaceAtPanel);

/** How far the panel stands from its corner, off a text that is written there. */
let panelAside = 0;

/** What a person reviews and sends beside him, such as a chat message, stays free. Asked when the panel opens, so that it never moves by itself. */
export function placePanel(): void {
  const { panel } = parts;
  const { offsetWidth: width, offsetHeight: height } = panel;
  const known = new Map<number, boolean>();
  const isText = (right: number): boolean => {
    const x = innerWidth - right;
    for (let up = EDGE; up <= EDGE + height; up += STEP) if (elementAt(x, innerHeight - 1 - up)?.closest(TEXT)) return true;
    return false;
  };
  const isFree = (aside: number): boolean => {
    // The buttons at a field's end belong to it.
    for (let right = Math.max(0, aside - 2 * STEP); right <= aside + width + STEP; right += STEP) {
      if (!known.has(right)) known.set(right, isText(right + EDGE));
      if (known.get(right)) return false;
    }
    return true;
  };
  // Unseen, it isn't in the way of the look.
  panel.style.visibility = 'hidden';
  panelAside = 0;
  // Where fields fill the page, it stays in its corner.
  const farthest = isNarrow(innerWidth) ? 0 : innerWidth / 3;
  while (panelAside <= farthest && !isFree(panelAside)) panelAside += STEP;
  if (panelAside > farthest) panelAside = 0;
  panel.style.visibility = '';
  panel.style.setProperty('--ixo-aside', `${panelAside}px`);
}

function findPlaceAtPanel(): void {
  const over = overPanel(innerWidth - panelAside);
  if (isEmpty(over, ground())) show('whole', over);
  // On a phone the panel fills the width, and stands for him.
  else if (isNarrow(innerWidth)) show('unseen', current);
  else standNear(besidePanel(innerWidth - panelAside, parts.panel.offsetWidth));
}

/** Back to where he was before the panel opened. */
export function standAlone(): void {
  stand(place);
  makeWay();
  stepAside();
}

const isInSight = ({ left, right, top, bottom }: DOMRect): boolean =>
  right > left && bottom > top && bottom > 0 && top < innerHeight && right > 0 && left < innerWidth;

/** Goes for a walk, mostly to something that the page marks as interesting, as far as the way there is clear. */
export function wander(arrived = (): void => {}): void {
  if (document.visibilityState === 'hidden' || !isWhole()) {
    arrived();
    return;
  }
  const marked = [...document.querySelectorAll<HTMLElement>('[data-ixo-interest]')].filter((found) => found.checkVisibility());
  const boxes = marked.map((found) => found.getBoundingClientRect()).filter(isInSight);
  const middles = boxes.map(({ left, width }) => left + width / 2);
  const target = walkTarget(innerWidth, middles);
  search(() => {
    const next = { ...current, x: wayOver(current, target, ground()) };
    const from = current;
    current = place = next;
    under = followGround(next, parts.character.offsetWidth);
    walk(from, next, arrived);
  });
}

/** Somebody carries him; beside the open panel only sideways. */
export function carry({ x, bottom }: Place): void {
  const next = {
    x: within(x, EDGE, farthestRight(innerWidth)),
    bottom: isPanelOpen() ? current.bottom : within(bottom, EDGE, Math.max(EDGE, innerHeight - parts.character.offsetHeight)),
  };
  current = next;
  moveTo(next);
}

/** Where he was put down he stays, unless he covers something there: then he takes the nearest clear ground. */
export function putDown(): void {
  if (!isWhole()) headPlace = current;
  else if (!isPanelOpen()) {
    place = current;
    home = current.bottom;
  }
  stepAside();
}

let settled: ReturnType<typeof setTimeout>;
function settle(): void {
  clearTimeout(settled);
  settled = setTimeout(() => whenIdle(() => stepAside()), SETTLED_MS);
}
function look(): void {
  usedAt = performance.now();
  settle();
}

const heard = new WeakSet<Document>();

function listenTo(page: Document): void {
  if (heard.has(page)) return;
  heard.add(page);
  for (const event of ['click', 'keyup', 'focusin', 'visibilitychange'])
    page.addEventListener(event, look, { capture: true, passive: true });
  page.addEventListener('click', () => glanceDown(), { capture: true, passive: true });
  const { PerformanceObserver: Observer } = page.defaultView ?? window;
  new Observer(answerCame).observe({ type: 'resource' });
  page.addEventListener(
    'scroll',
    (scroll) => {
      // Nothing to read passes under him where there is little room.
      if (isNarrow(innerWidth) && isMoved(scroll)) parts.character.classList.add('is-passed');
      look();
    },
    { capture: true, passive: true },
  );
}

export function startStanding(): void {
  place = startPlace(innerWidth);
  // Unseen until he knows where.
  parts.character.classList.add('has-no-room');
  standAlone();
  listenTo(document);
  const hold = ({ type }: Event): void => {
    isHeld = type === 'pointerdown';
  };
  for (const event of ['pointerdown', 'pointerup', 'pointercancel']) addEventListener(event, hold, { capture: true, passive: true });
  addEventListener('resize', () => {
    const { offsetHeight: height } = parts.character;
    place = {
      x: within(place.x, 0, farthestRight(innerWidth)),
      bottom: within(place.bottom, EDGE, Math.max(EDGE, innerHeight - height)),
    };
    arriveNow();
    if (isPanelOpen()) placePanel();
    else stand(place);
    look();
  });
  new ResizeObserver(look).observe(parts.panel);
  // What is pressed in a frame is felt there alone.
  setInterval(() => {
    if (!document.hidden && document.activeElement?.localName === 'iframe') lookSoon();
  }, FRAME_MS);
}

/** So long after a press its answers may still come. */
const FRESH_MS = 10_000;
let usedAt = 0;
let lookedAt = 0;
let looksSoon = false;

function lookSoon(): void {
  if (looksSoon || isSearching) return;
  looksSoon = true;
  setTimeout(() => {
    looksSoon = false;
    whenIdle(() => stepAside({ enough: true }));
  }, SETTLED_MS);
}

/** A list may come to stand under him long after the press that asked for it. */
function answerCame(): void {
  // A page that asks its server every few seconds seldom moves anything by that.
  const now = performance.now();
  if (now - usedAt > FRESH_MS && now - lookedAt < FRESH_MS) return;
  lookedAt = now;
  glanceDown();
  lookSoon();
}
