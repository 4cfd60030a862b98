// Whether a document lies still, bright and sharp in front of the camera, so that its picture can be taken by itself.

export interface Look {
  /** From dark to bright, each from 0 to 255, row by row. */
  greys: ArrayLike<number>;
  width: number;
}

export type Sight = 'still' | 'moving' | 'dark' | 'blurred';

const STILL = 0.012;
const DARKEST = 0.2;
/** How much neighbouring points differ where letters can be read. */
const SHARP = 0.018;
/** Another side of a document differs more than a hand that shakes. */
const OTHER = 0.05;

function difference(one: ArrayLike<number>, other: ArrayLike<number>): number {
  let sum = 0;
  for (let at = 0; at < one.length; at += 1) sum += Math.abs(one[at]! - other[at]!);
  return sum / one.length / 255;
}

export function sightOf({ greys, width }: Look, before: Look | undefined): Sight {
  let light = 0;
  let edges = 0;
  for (let at = 0; at < greys.length; at += 1) {
    light += greys[at]!;
    if (at % width) edges += Math.abs(greys[at]! - greys[at - 1]!);
  }
  if (light / greys.length / 255 < DARKEST) return 'dark';
  if (!before || difference(greys, before.greys) > STILL) return 'moving';
  return edges / greys.length / 255 < SHARP ? 'blurred' : 'still';
}

export const isOtherSide = (look: Look, taken: Look | undefined): boolean => !taken || difference(look.greys, taken.greys) > OTHER;

/** What has two sides to show, by its kind; other kinds are not taken by themselves. */
export const SCANNED_SIDES: Readonly<Record<string, readonly string[]>> = {
  passport: ['the page with your picture'],
  'national-id': ['the front', 'the back'],
  'driving-licence': ['the front', 'the back'],
};
