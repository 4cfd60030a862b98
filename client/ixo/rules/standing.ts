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
  bottom: width > 640 ? 260 : 300,
});
export const besidePanel = (width: number, panel: number): Place => ({ x: Math.max(EDGE, width - panel - 200), bottom: FOOT });

/** What he would cover at a place, as far as it matters: once that is `enough`, he looks no further. */
export function covered({ x, bottom }: Place, { height, figure, worth }: Ground, enough: number): number {
  let sum = 0;
  for (let right = 0; right <= figure.width; right += STEP)
    for (let up = 0; up <= figure.height && sum < enough; up += STEP) sum += worth(x + right, height - 1 - bottom - up);
  return sum;
}

/** A few words may lie under him where they can be scrolled on; nothing that is pressed. */
export const isClear = (place: Place, ground: Ground): boolean => covered(place, ground, PRESSED) < PRESSED;
export const isEmpty = (place: Place, ground: Ground): boolean => covered(place, ground, 1) === 0;

function columns(width: number): number[] {
  const places: number[] = [];
  for (let x = EDGE; x <= farthestRight(width); x += STEP) places.push(x);
  return places;
}

/** The nearest clear ground, if there is any. */
export function placeToStand(from: Place, ground: Ground): Place | undefined {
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
  const highest = Math.max(FOOT, ground.height * 0.6 - ground.figure.height);
  for (let bottom = FOOT; bottom <= highest; bottom += STEP) for (const x of columns(ground.width)) places.push({ x, bottom });
  // Up is farther than aside: he stands on the ground where he can.
  const way = ({ x, bottom }: Place): number => Math.abs(x - from.x) + 3 * (bottom - FOOT);
  return places.sort((one, other) => way(one) - way(other)).find((place) => isClear(place, remembered));
}

/**
 * Where nothing is clear, as on a phone full of mails, only his head looks over the window's foot, or over the bar that stands there:
 * where it covers least. Nothing where even that would be in the way.
 */
export function placeToPeek(from: Place, ground: Ground): Place | undefined {
  let best: Place | undefined;
  let least = NEVER;
  for (const x of columns(ground.width).sort((one, other) => Math.abs(one - from.x) - Math.abs(other - from.x))) {
    const bottom = overBars(x, ground);
    const sum = bottom < HIGHEST_BARS ? covered({ x, bottom }, ground, least) : NEVER;
    if (sum < least) [best, least] = [{ x, bottom }, sum];
  }
  return best;
}

/** What reaches higher from the window's foot is no bar. */
const HIGHEST_BARS = 240;
const CLIMB = 12;

/** How high the bars reach there. They can lie over each other, with a little ground between them. */
function overBars(x: number, ground: Ground): number {
  const line = { ...ground, figure: { ...ground.figure, height: 0 } };
  const isBar = (up: number): boolean => covered({ x, bottom: up }, line, NEVER) >= NEVER;
  let bottom = 0;
  for (let up = 0; up <= bottom + EDGE && up < HIGHEST_BARS; up += CLIMB) if (isBar(up)) bottom = up + CLIMB;
  while (bottom > 0 && !isBar(bottom - 2)) bottom -= 2;
  return bottom;
}
