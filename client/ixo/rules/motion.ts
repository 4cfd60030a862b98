// How he moves: how long a way takes him, how far he can go, and where he looks.
import { EDGE, farthestRight, type Ground, isFree, type Place, within } from './standing.ts';

const STEP = 16;

export const walkDuration = (way: number): number => within(Math.abs(way) * 6, 450, 2600);

/** Where the page would like him to go: often to something of interest, else anywhere. */
export function walkTarget(width: number, interests: readonly number[], random = Math.random): number {
  const most = farthestRight(width);
  const liked = interests.length > 0 && random() < 0.7 ? interests[Math.floor(random() * interests.length)]! : random() * most;
  return Math.round(within(liked, EDGE, most));
}

/** As far on his way as he covers nothing that is read or pressed there. */
export function wayOver(from: Place, target: number, ground: Ground): number {
  const step = Math.sign(target - from.x) * STEP;
  let reached = from.x;
  while (reached !== target) {
    const next = Math.abs(target - reached) <= STEP ? target : reached + step;
    if (!isFree({ ...from, x: next }, ground)) break;
    reached = next;
  }
  return reached;
}

export interface Gaze {
  /** Degrees that the head turns. */
  turn: number;
  /** Pixels that the eyes move. */
  right: number;
  down: number;
}

const FAR = 260;

export function gazeAt(right: number, down: number): Gaze {
  const [x, y] = [right, down].map((way) => within(way, -FAR, FAR) / FAR) as [number, number];
  return { turn: x * 3.5, right: x * 5, down: y * 4 };
}

/** Left alone he looks up and out. */
export const idleGlance = (random = Math.random): Gaze => ({
  turn: Number((random() * 4 - 2).toFixed(2)),
  right: Number((random() * 8 - 4).toFixed(1)),
  down: Number((-1.5 - random() * 2.5).toFixed(1)),
});
