// Keeps him out of the way: after whatever changed the page he looks at what he covers, and steps aside.
import { elementAt, isForWriting, TEXT, worthOf } from './ground.ts';
import { parts } from './parts.ts';
import {
  besidePanel,
  EDGE,
  farthestRight,
  type Ground,
  isClear,
  isEmpty,
  NEVER,
  overPanel,
  type Place,
  placeToPeek,
  placeToStand,
  STEP,
  startPlace,
  within,
} from './rules/standing.ts';

const SETTLED_MS = 500;
/** How often he looks at what is done in a frame. */
const FRAME_MS = 1500;

/** Where he stands by himself, without the panel. */
let place: Place = { x: 0, bottom: 0 };
/** Where he stands now. */
let current = place;

function stand(next: Place): void {
  const { style } = parts.character;
  current = next;
  style.setProperty('--ixo-x', `${next.x}px`);
  style.setProperty('--ixo-bottom', `${next.bottom}px`);
  // Who was unseen comes out where he stands, and doesn't walk there over the page.
  if (parts.character.matches('.has-no-room')) parts.character.getBoundingClientRect();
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

/** The ground for the whole figure, or for his head alone. */
function ground(part: 'whole' | 'head'): Ground {
  const known = new Map<Element | null, number>([[null, 0]]);
  const { offsetWidth: width } = parts.character;
  return {
    width: innerWidth,
    height: innerHeight,
    figure: { width, height: width * (part === 'whole' ? 900 / 489 : 0.76) },
    worth(x, y) {
      const point = `${x} ${y}`;
      const before = seen.get(point);
      if (before !== undefined) return before;
      if (performance.now() > lookUntil) throw new LookOn();
      const element = elementAt(x, y);
      const ofElement = known.get(element) ?? worthOf(element!);
      known.set(element, ofElement);
      const worth = isForWriting(element, x) ? NEVER : ofElement;
      seen.set(point, worth);
      return worth;
    },
  };
}

/** Onto clear ground near a place; where there is none he only looks over the edge, or waits unseen. */
function standNear(from: Place): Place {
  const { classList } = parts.character;
  const free = placeToStand(from, ground('whole'));
  const edge = free ? undefined : placeToPeek(from, ground('head'));
  const next = free ?? edge ?? from;
  stand(next);
  classList.toggle('is-peeking', !!edge);
  classList.toggle('has-no-room', !free && !edge);
  return next;
}

const isHidden = (): boolean => parts.character.matches('.is-peeking, .has-no-room');
const isPanelOpen = (): boolean => parts.character.matches('.is-panel-open');

/** He stays where he is as long as he covers nothing there. */
export function stepAside(): void {
  // Nobody sees him; he looks again when the page is back.
  if (document.visibilityState === 'hidden') return;
  search(() => {
    if (!isHidden() && isClear(current, ground('whole'))) return;
    if (isPanelOpen()) findPlaceAtPanel();
    else place = standNear(place);
  });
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
  const farthest = innerWidth > 640 ? innerWidth / 3 : 0;
  while (panelAside <= farthest && !isFree(panelAside)) panelAside += STEP;
  if (panelAside > farthest) panelAside = 0;
  panel.style.visibility = '';
  panel.style.setProperty('--ixo-aside', `${panelAside}px`);
}

function findPlaceAtPanel(): void {
  const over = overPanel(innerWidth - panelAside);
  if (isEmpty(over, ground('whole'))) {
    stand(over);
    parts.character.classList.remove('is-peeking', 'has-no-room');
  } else standNear(besidePanel(innerWidth - panelAside, parts.panel.offsetWidth));
}

/** Back to where he was before the panel opened. */
export function standAlone(): void {
  stand(place);
  stepAside();
}

export function startStanding(): void {
  place = startPlace(innerWidth);
  // Unseen until he knows where.
  parts.character.classList.add('has-no-room');
  standAlone();
  let settled: ReturnType<typeof setTimeout>;
  const look = (): void => {
    usedAt = performance.now();
    clearTimeout(settled);
    settled = setTimeout(() => whenIdle(() => stepAside()), SETTLED_MS);
  };
  for (const event of ['click', 'keyup', 'scroll', 'focusin', 'visibilitychange'])
    document.addEventListener(event, look, { capture: true, passive: true });
  const hold = ({ type }: Event): void => {
    isHeld = type === 'pointerdown';
  };
  for (const event of ['pointerdown', 'pointerup', 'pointercancel']) addEventListener(event, hold, { capture: true, passive: true });
  addEventListener('resize', () => {
    place = { ...place, x: within(place.x, 0, farthestRight(innerWidth)) };
    if (isPanelOpen()) placePanel();
    else stand(place);
    look();
  });
  new ResizeObserver(look).observe(parts.panel);
  lookWhenAnswersCome();
}

/** So long after a press its answers may still come. */
const FRESH_MS = 10_000;
let usedAt = 0;
let lookedAt = 0;

/** A list may come to stand under him long after the press that asked for it, and what is pressed in a frame is felt there alone. */
function lookWhenAnswersCome(): void {
  let looks = false;
  const lookSoon = (): void => {
    if (looks || isSearching || isHidden()) return;
    looks = true;
    setTimeout(() => {
      looks = false;
      whenIdle(stepAside);
    }, SETTLED_MS);
  };
  new PerformanceObserver(() => {
    // A page that asks its server every few seconds seldom moves anything by that.
    const now = performance.now();
    if (now - usedAt > FRESH_MS && now - lookedAt < FRESH_MS) return;
    lookedAt = now;
    lookSoon();
  }).observe({ type: 'resource' });
  setInterval(() => {
    if (!document.hidden && document.activeElement?.localName === 'iframe') lookSoon();
  }, FRAME_MS);
}
