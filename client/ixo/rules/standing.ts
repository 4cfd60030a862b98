// Where he stands: on clear ground near where he is, so that he covers no button, no field and no figure.

/** He is measured in steps of this many pixels. */
export const STEP = 24;
export const EDGE = 16;
/** How far his feet are from the window's foot. */
export const FOOT = 46;

export interface Place {
  x: number;
  bottom: number;
}

export interface Ground {
  width: number;
  height: number;
  /** His own size. */
  figure: { width: number; height: number };
  /** What a point is worth to the person: 0 for clear ground. */
  worth(x: number, y: number): number;
}

/** What must never be covered: what can be pressed, written in or read there and can't be scrolled from under him. */
export const NEVER = 1000;
/** What can be pressed once it is scrolled on. */
export const PRESSED = 4;
export const WORDS = 1;

export const farthestRight = (width: number): number => Math.max(EDGE, width - 110);

export const within = (value: number, least: number, most: number): number => Math.max(least, Math.min(most, value));

/** Where he stands first. */
export const startPlace = (width: number): Place => ({ x: within(0.15 * width, EDGE, farthestRight(width)), bottom: FOOT });

/** Where he stands while the panel is open: over it, or on the ground at its left, so far off that his words clear it. */
export const overPanel = (width: number): Place => ({
  x: within(width - 340, EDGE, farthestRight(width)),
  bottom: isNarrow(width) ? 300 : 260,
});
export const besidePanel = (width: number, panel: number): Place => ({ x: Math.max(EDGE, width - panel - 200), bottom: FOOT });

/** What he would cover at a place, as far as it matters: once that is `enough`, he looks no further. */
function covered({ x, bottom }: Place, { height, figure, worth }: Ground, enough: number, step = STEP): number {
  let sum = 0;
  for (let right = 0; right <= figure.width; right += step)
    for (let up = 0; up <= figure.height && sum < enough; up += step) sum += worth(x + right, height - 1 - bottom - up);
  return sum;
}

export const isNarrow = (width: number): boolean => width <= 640;

/** A few words may lie under him on a wide screen, where they can be scrolled on; nothing that is pressed. */
export const isClear = (place: Place, ground: Ground): boolean => {
  const tooMuch = isNarrow(ground.width) ? WORDS : PRESSED;
  return covered(place, ground, tooMuch) < tooMuch;
};
export const isEmpty = (place: Place, ground: Ground): boolean => covered(place, ground, 1) === 0;

function columns(width: number): number[] {
  const places: number[] = [];
  for (let x = EDGE; x <= farthestRight(width); x += STEP) places.push(x);
  return places;
}

/** The nearest clear ground, if there is any; `home` is the height at which he likes to be. */
export function placeToStand(from: Place, ground: Ground, home = FOOT): Place | undefined {
  const known = new Map<string, number>();
  const remembered: Ground = {
    ...ground,
    worth(x, y) {
      const key = `${x} ${y}`;
      const worth = known.get(key) ?? ground.worth(x, y);
      known.set(key, worth);
      return worth;
    },
  };
  const places: Place[] = [];
  const highest = Math.max(home, ground.height * 0.6 - ground.figure.height);
  for (let bottom = FOOT; bottom <= highest; bottom += STEP) for (const x of columns(ground.width)) places.push({ x, bottom });
  // Up is farther than aside: he stays on the ground where he can.
  const way = ({ x, bottom }: Place): number => Math.abs(x - from.x) + 3 * Math.abs(bottom - home);
  return places.sort((one, other) => way(one) - way(other)).find((place) => isClear(place, remembered));
}

/** His head alone needs this much bare ground, a little air included. */
export const HEAD = { width: 48, height: 40 };
/** His head is looked for in finer steps. */
const HEAD_STEP = 12;
/** What of him shows at the window's side when there is no bare ground at all. */
export const AT_SIDE = 18;

/** What the little of him covers that shows at the window's side, where he stands on something wherever he is. */
export const coveredAtSide = (place: Place, ground: Ground): number =>
  covered(place, { ...ground, figure: { width: AT_SIDE - 6, height: HEAD.height } }, Number.POSITIVE_INFINITY, HEAD_STEP);

/** Does his head alone cover nothing there? */
export const isBareForHead = (place: Place, ground: Ground): boolean => covered(place, { ...ground, figure: HEAD }, 1, HEAD_STEP) === 0;

/**
 * Where there is no clear ground for him, as on a phone full of mails or over a text that is being written, his head alone stands on bare
 * ground, so that he can always be called: where it was, else as far up as it can, since the bars there have room and never scroll.
 */
export function placeForHead(from: Place, ground: Ground): Place {
  const { width, height } = ground;
  const isBare = (place: Place): boolean => isBareForHead(place, ground);
  if (from.x + HEAD.width <= width && from.bottom + HEAD.height <= height && isBare(from)) return from;
  for (let top = 4; top + HEAD.height <= height; top += HEAD_STEP)
    for (let right = 4; right + HEAD.width <= width; right += HEAD_STEP) {
      const place = { x: width - right - HEAD.width, bottom: height - top - HEAD.height };
      if (!isBare(place)) continue;
      // In the middle of a bar's height
      let down = 0;
      while (down < HEAD_STEP * 2 && isBare({ ...place, bottom: place.bottom - down - 4 })) down += 4;
      return { ...place, bottom: place.bottom - down / 2 };
    }
  return { x: width - AT_SIDE, bottom: Math.round(height * 0.6) };
}
