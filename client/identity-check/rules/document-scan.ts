// Whether a document lies still, bright and sharp in front of the camera, so that its picture can be taken by itself.

export interface Look {
  /** From dark to bright, each from 0 to 255, row by row. */
  greys: ArrayLike<number>;
  width: number;
  /** How much wider than high it was before the camera. */
  shape: number;
}

export type Sight = 'still' | 'moving' | 'dark' | 'away' | 'blurred';

const STILL = 0.03;
const DARKEST = 0.2;
/** How much neighbouring points of a document differ where letters can be read. */
const SHARP = 0.015;
/** Another side of a document differs by more, wherever a hand holds it. */
const OTHER = 0.07;
/** For that the middles are compared in coarse points, one moved over the other by up to so many of them. */
const COARSE = 4;
const MOVED = 6;

function difference(one: ArrayLike<number>, other: ArrayLike<number>): number {
  let sum = 0;
  for (let at = 0; at < one.length; at += 1) sum += Math.abs(one[at]! - other[at]!);
  return sum / one.length / 255;
}

interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Cards and a passport's page, whichever way they lie. */
const DOCUMENT_SHAPES = { least: 1.2, most: 1.85 };
/** Its borders are looked for this far from each side, at so many points along the middle of that. */
const DEPTH = 0.4;
const POINTS = 36;
/** Beside a border it is brighter or darker by this much. */
const CONTRAST = 14;
/** So much of the four must be seen: a thumb may lie on one of them. */
const SEEN = 0.84;
/** Nobody holds it quite straight. */
const SLANTS = [0, -0.04, 0.04, -0.08, 0.08, -0.12, 0.12];

interface Border {
  /** How far from its side. */
  deep: number;
  /** How much of it is seen, from 0 to 1. */
  seen: number;
}

/** The plainest straight lines at one side: what is printed on a document, or lies under it, has some as well. */
function bordersFrom(depth: number, length: number, grey: (deep: number, along: number) => number): Border[] {
  const middle = Array.from({ length: POINTS }, (_, at) => Math.round(length * (0.3 + (0.4 * at) / POINTS)));
  const seenAt = (deep: number, slant: number): number => {
    let brighter = 0;
    let darker = 0;
    for (const along of middle) {
      const at = Math.max(1, deep + Math.round((along - length / 2) * slant));
      const step = grey(at + 1, along) - grey(at - 1, along);
      if (step > CONTRAST) brighter += 1;
      else if (step < -CONTRAST) darker += 1;
    }
    return Math.max(brighter, darker) / POINTS;
  };
  const lines = Array.from({ length: depth * DEPTH }, (_, deep) => ({
    deep,
    seen: Math.max(...SLANTS.map((slant) => seenAt(deep, slant))),
  }));
  return lines
    .filter(({ seen }, deep) => seen > (lines[deep - 1]?.seen ?? 0) && seen >= (lines[deep + 1]?.seen ?? 0))
    .sort((one, other) => other.seen - one.seen)
    .slice(0, 3);
}

const between = (size: number, near: Border[], far: Border[]) =>
  near.flatMap((one) => far.map((other) => ({ from: one.deep, to: size - other.deep, seen: one.seen + other.seen })));

/** Where a document lies: a room or a face has no four borders of such a shape. */
function documentIn({ greys, width, shape }: Look): Box | undefined {
  const height = greys.length / width;
  const grey = (x: number, y: number): number => greys[y * width + x]!;
  const fromRight = bordersFrom(width, height, (deep, y) => grey(width - 1 - deep, y));
  const fromTop = bordersFrom(height, width, (deep, x) => grey(x, deep));
  const fromBottom = bordersFrom(height, width, (deep, x) => grey(x, height - 1 - deep));
  const downs = between(height, fromTop, fromBottom);
  for (const across of between(width, bordersFrom(width, height, grey), fromRight)) {
    for (const down of downs) {
      const wider = (((across.to - across.from) / width) * shape) / ((down.to - down.from) / height);
      const longer = Math.max(wider, 1 / wider);
      const isDocument = longer > DOCUMENT_SHAPES.least && longer < DOCUMENT_SHAPES.most;
      if (isDocument && (across.seen + down.seen) / 4 > SEEN)
        return { left: across.from, right: across.to, top: down.from, bottom: down.to };
    }
  }
  return undefined;
}

/** Of what stands on it: its own border is seen when no letter can be read. */
function sharpnessOf({ greys, width }: Look, { left, right, top, bottom }: Box): number {
  let edges = 0;
  for (let y = top; y < bottom; y += 1)
    for (let x = left + 3; x < right - 2; x += 1) edges += Math.abs(greys[y * width + x]! - greys[y * width + x - 1]!);
  return edges / ((right - left) * (bottom - top)) / 255;
}

export function sightOf(look: Look, before: Look | undefined): Sight {
  const { greys } = look;
  let light = 0;
  for (let at = 0; at < greys.length; at += 1) light += greys[at]!;
  if (light / greys.length / 255 < DARKEST) return 'dark';
  if (!before || difference(greys, before.greys) > STILL) return 'moving';
  const box = documentIn(look);
  if (!box) return 'away';
  return sharpnessOf(look, box) < SHARP ? 'blurred' : 'still';
}

function coarsely({ greys, width }: Look): (x: number, y: number) => number {
  const across = width / COARSE;
  const sums = new Float64Array(greys.length / COARSE ** 2);
  for (let at = 0; at < greys.length; at += 1)
    sums[Math.floor(at / width / COARSE) * across + Math.floor((at % width) / COARSE)]! += greys[at]!;
  return (x, y) => sums[y * across + x]! / COARSE ** 2;
}

export function isOtherSide(look: Look, taken: Look | undefined): boolean {
  if (!taken) return true;
  const [now, then] = [coarsely(look), coarsely(taken)];
  const [width, height] = [look.width / COARSE, look.greys.length / look.width / COARSE];
  const [left, top] = [Math.round(width * 0.3), Math.round(height * 0.3)];
  const points = (width - 2 * left) * (height - 2 * top);
  for (let down = -MOVED; down <= MOVED; down += 1)
    for (let right = -MOVED; right <= MOVED; right += 1) {
      let sum = 0;
      for (let y = top; y < height - top; y += 1)
        for (let x = left; x < width - left; x += 1) sum += Math.abs(now(x + right, y + down) - then(x, y));
      if (sum / points / 255 < OTHER) return false;
    }
  return true;
}

/** What has two sides to show, by its kind; other kinds are not taken by themselves. */
export const SCANNED_SIDES: Readonly<Record<string, readonly string[]>> = {
  passport: ['the page with your picture'],
  'national-id': ['the front', 'the back'],
  'driving-licence': ['the front', 'the back'],
};
