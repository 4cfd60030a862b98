// Whether a document lies still, bright and sharp in front of the camera, so that its picture can be taken by itself.

export interface Look {
  /** From dark to bright, each from 0 to 255, row by row. */
  greys: ArrayLike<number>;
  width: number;
  /** How much wider than high it was before the camera. */
  shape: number;
}

export type Sight = 'still' | 'moving' | 'dark' | 'away' | 'blurred';

const STILL = 0.016;
const DARKEST = 0.2;
/** How much neighbouring points of a document differ where letters can be read. */
const SHARP = 0.015;
/** Another side of a document differs more than a hand that shakes. */
const OTHER = 0.05;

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
/** It is looked for this far from each side, along the middle of that. */
const DEPTH = 0.4;
const MIDDLE = [0.35, 0.65] as const;
/** Points on both sides of its border differ by this much, along this part of it. */
const CONTRAST = 8;
const FOLLOWED = 0.82;
/** Nobody lays it quite straight. */
const SLANTS = [0, -0.04, 0.04, -0.08, 0.08, -0.12, 0.12];

/**
 * The straight borders at one side, as distances from there: the first one and the plainest. A line on the table may lie before that of the
 * document, and a dark band on the document behind it.
 */
function bordersFrom(depth: number, length: number, grey: (deep: number, along: number) => number): number[] {
  const [from, to] = MIDDLE.map((part) => Math.round(part * length)) as [number, number];
  let first: number | undefined;
  let plainest = 0;
  let most = (to - from) * FOLLOWED;
  for (let deep = 1; deep < depth * DEPTH; deep += 1) {
    for (const slant of SLANTS) {
      let brighter = 0;
      let darker = 0;
      for (let along = from; along < to; along += 1) {
        const at = Math.max(1, deep + Math.round((along - length / 2) * slant));
        const step = grey(at + 1, along) - grey(at - 1, along);
        if (step > CONTRAST) brighter += 1;
        else if (step < -CONTRAST) darker += 1;
      }
      const followed = Math.max(brighter, darker);
      if (followed <= most) continue;
      first ??= deep;
      [plainest, most] = [deep, followed];
    }
  }
  return first === undefined ? [] : [first, plainest];
}

/** Where a document lies: a room or a face has no four borders of such a shape. */
function documentIn({ greys, width, shape }: Look): Box | undefined {
  const height = greys.length / width;
  const grey = (x: number, y: number): number => greys[y * width + x]!;
  const rights = bordersFrom(width, height, (deep, y) => grey(width - 1 - deep, y)).map((deep) => width - deep);
  const tops = bordersFrom(height, width, (deep, x) => grey(x, deep));
  const bottoms = bordersFrom(height, width, (deep, x) => grey(x, height - 1 - deep)).map((deep) => height - deep);
  const boxes = bordersFrom(width, height, grey).flatMap((left) =>
    rights.flatMap((right) => tops.flatMap((top) => bottoms.map((bottom) => ({ left, right, top, bottom })))),
  );
  return boxes.find(({ left, right, top, bottom }) => {
    const wider = (((right - left) / width) * shape) / ((bottom - top) / height);
    const longer = Math.max(wider, 1 / wider);
    return longer > DOCUMENT_SHAPES.least && longer < DOCUMENT_SHAPES.most;
  });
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

export const isOtherSide = (look: Look, taken: Look | undefined): boolean => !taken || difference(look.greys, taken.greys) > OTHER;

/** What has two sides to show, by its kind; other kinds are not taken by themselves. */
export const SCANNED_SIDES: Readonly<Record<string, readonly string[]>> = {
  passport: ['the page with your picture'],
  'national-id': ['the front', 'the back'],
  'driving-licence': ['the front', 'the back'],
};
