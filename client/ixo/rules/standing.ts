// Where he stands: on ground where nothing is read, pressed or written, as near as there is any to where he was.

export const EDGE = 16;
/** How far his feet are from the window's foot. */
export const FOOT = 46;
/** He looks for a place in steps of this many pixels. */
const STEP = 16;

export interface Place {
  x: number;
  bottom: number;
}

/** In the window's pixels, from above. */
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** What is taken: a text that is written, anything else to see or to press, or the ground beside it in its row, its card or its bar. */
export interface Taken extends Box {
  by: 'text' | 'thing' | 'row' | 'bar';
}

export interface Ground {
  width: number;
  height: number;
  /** His own size. */
  figure: { width: number; height: number };
  taken: readonly Taken[];
}

export const farthestRight = (width: number): number => Math.max(EDGE, width - 110);

export const within = (value: number, least: number, most: number): number => Math.max(least, Math.min(most, value));

export const isNarrow = (width: number): boolean => width <= 640;

/** Where he stands first. */
export const startPlace = (width: number): Place => ({ x: within(0.15 * width, EDGE, farthestRight(width)), bottom: FOOT });

/** Where he stands while the panel is open: over it, or on the ground at its left, so far off that his words clear it. */
export const overPanel = (width: number): Place => ({
  x: within(width - 340, EDGE, farthestRight(width)),
  bottom: isNarrow(width) ? 300 : 260,
});
export const besidePanel = (width: number, panel: number): Place => ({ x: Math.max(EDGE, width - panel - 200), bottom: FOOT });

export const overlap = (one: Box, other: Box): boolean =>
  one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;

/** What he fills at a place, with a little air; `feet` is how far his two buttons take presses around him. */
function filled({ x, bottom }: Place, height: number, size: { width: number; height: number }, air = 0, feet = air): Box {
  const foot = height - bottom;
  return { left: x - air, top: foot - size.height - air, right: x + size.width + feet, bottom: foot + feet };
}

export const isFree = (place: Place, { height, figure, taken }: Ground): boolean => {
  const own = filled(place, height, figure, 4, 12);
  return !taken.some((box) => overlap(box, own));
};

/** Where his words would stand over his head, within the window. */
function wordsAt({ x, bottom }: Place, { width, height, figure }: Ground, words: { width: number; height: number }): Box {
  const middle = within(x + figure.width / 2, 130, Math.max(130, width - 130));
  const foot = height - bottom - figure.height - 10;
  return { left: middle - words.width / 2, right: middle + words.width / 2, top: foot - words.height, bottom: foot };
}

/** Do his words lie on nothing that is read, pressed or written? */
export function isFreeForWords(place: Place, ground: Ground, words: { width: number; height: number }): boolean {
  const own = wordsAt(place, ground, words);
  return own.top >= 0 && !ground.taken.some((box) => (box.by === 'text' || box.by === 'thing') && overlap(box, own));
}

/** Most of a page is higher or lower than what is asked about. */
const atHeight = (taken: readonly Taken[], { top, bottom }: Box): Taken[] => taken.filter((box) => box.top < bottom && box.bottom > top);

/** Somebody put him there, maybe on the empty end of a row: he goes only from what he hides. */
export const hidesNothing = (place: Place, ground: Ground): boolean =>
  isFree(place, { ...ground, taken: ground.taken.filter(({ by }) => by === 'text' || by === 'thing') });

/** The nearest free ground, if there is any; `home` is the height at which he likes to be. */
export function placeToStand(from: Place, ground: Ground, home = FOOT, words?: { width: number; height: number }): Place | undefined {
  const hasRoomForWords = (place: Place): boolean => !words || isFreeForWords(place, ground, words);
  if (isFree(from, ground) && hasRoomForWords(from)) return from;
  const { width, height, figure } = ground;
  const highest = Math.max(home, height * 0.6 - figure.height);
  // Up is farther than aside: he stays on the ground where he can.
  const wayTo = ({ x, bottom }: Place): number => Math.abs(x - from.x) + 3 * Math.abs(bottom - home);
  let nearest: Place | undefined;
  for (let bottom = FOOT; bottom <= highest; bottom += STEP) {
    const there = { ...ground, taken: atHeight(ground.taken, filled({ x: 0, bottom }, height, figure, 4, 12)) };
    for (let x = EDGE; x <= farthestRight(width); x += STEP) {
      const place = { x, bottom };
      if ((!nearest || wayTo(place) < wayTo(nearest)) && isFree(place, there) && hasRoomForWords(place)) nearest = place;
    }
  }
  return nearest;
}

/** His head alone needs this much ground, with the keyboard's tab and the microphone's badge beside it. */
const HEAD = { width: 100, height: 40 };
/** Where there is less, it carries only the microphone's badge, while that is on. */
export const BARE_HEAD = { width: 48, height: 40 };
const HEAD_STEP = 8;
/** What of him shows at the window's side when there is no free ground at all. */
const AT_SIDE = 18;

/** Between a bar's buttons there is room for his head. */
export const isFreeForHead = (place: Place, { height, taken }: Ground, head = HEAD): boolean =>
  !taken.some((box) => box.by !== 'bar' && overlap(box, filled(place, height, head)));

/**
 * Where there is no ground for him, as on a phone full of mails or over a text that is being written, his head alone stands in a free
 * corner, so that he can always be called: where it was, else as far up as it can, since the bars there have room and never scroll.
 */
export function placeForHead(from: Place | undefined, ground: Ground, head = HEAD): Place | undefined {
  const { width, height } = ground;
  if (from && from.x + head.width <= width && from.bottom + head.height <= height && isFreeForHead(from, ground, head)) return from;
  for (let top = 4; top + head.height <= height; top += HEAD_STEP) {
    const there = { ...ground, taken: atHeight(ground.taken, { left: 0, right: width, top, bottom: top + head.height }) };
    for (let right = 4; right + head.width <= width; right += HEAD_STEP) {
      const place = { x: width - right - head.width, bottom: height - top - head.height };
      if (!isFreeForHead(place, there, head)) continue;
      // In the middle of a bar's height
      let down = 0;
      while (down < 24 && isFreeForHead({ ...place, bottom: place.bottom - down - 4 }, ground, head)) down += 4;
      return { ...place, bottom: place.bottom - down / 2 };
    }
  }
  return undefined;
}

/** Walking there, does he cross nothing? */
export function isWayFree(from: Place, to: Place, ground: Ground): boolean {
  const [left, right] = [Math.min(from.x, to.x), Math.max(from.x, to.x)];
  const [low, high] = [Math.min(from.bottom, to.bottom), Math.max(from.bottom, to.bottom)];
  const { width, height } = ground.figure;
  return isFree({ x: left, bottom: low }, { ...ground, figure: { width: width + right - left, height: height + high - low } });
}

const coveredAtSide = (place: Place, { height, taken }: Ground): number => {
  const own = filled(place, height, { width: AT_SIDE, height: HEAD.height });
  return taken.filter((box) => overlap(box, own)).length;
};

/** At the window's side, where he covers least: in the middle if he can. */
export function placeAtSide(ground: Ground): Place {
  const { width, height } = ground;
  const middle = Math.round(height * 0.6);
  let best = { x: width - AT_SIDE, bottom: middle };
  for (let way = HEAD_STEP; way < height * 0.35 && coveredAtSide(best, ground) > 0; way += HEAD_STEP)
    for (const bottom of [middle - way, middle + way]) {
      const place = { ...best, bottom };
      if (coveredAtSide(place, ground) < coveredAtSide(best, ground)) best = place;
    }
  return best;
}

export const coversAtSide = (place: Place, ground: Ground): boolean =>
  coveredAtSide(place, ground) > coveredAtSide(placeAtSide(ground), ground);

/** How far the panel stands from its corner. */
interface Shift {
  aside: number;
  up: number;
}

export const IN_CORNER: Shift = { aside: 0, up: 0 };

const stepsUpTo = (farthest: number): number[] => Array.from({ length: Math.floor(farthest / STEP) + 1 }, (_, step) => step * STEP);

/** Beside a text that is written in its corner, or else over it; where it is now, if it is off them or they fill the page. */
export function panelShift(panel: { width: number; height: number }, { width, height, taken }: Ground, now = IN_CORNER): Shift {
  const texts = taken.filter(({ by }) => by === 'text');
  const isOffTexts = ({ aside, up }: Shift): boolean => {
    const right = width - EDGE - aside;
    const bottom = height - up;
    const own = { left: right - panel.width - STEP, top: bottom - EDGE - panel.height, right: right + STEP, bottom };
    return !texts.some((box) => overlap(box, own));
  };
  const beside = stepsUpTo(isNarrow(width) ? 0 : 0.4 * width).map((aside) => ({ aside, up: 0 }));
  // Higher up it would lie on what the text is about.
  const over = stepsUpTo(0.4 * height).map((up) => ({ aside: 0, up }));
  return [now, ...beside, ...over].find(isOffTexts) ?? now;
}
