// Where the chat column stands on the desk while a hand carries or sizes it.
import { type Box, between, type Size } from '#windows/rules/geometry.ts';

export interface Point {
  x: number;
  y: number;
}

const LEAST: Size = { width: 300, height: 360 };
/** As close as the column comes to the desk's edges. */
const EDGE = 12;

/** The same box, whole on a desk of this size. */
export function keptWhole({ left, top, width, height }: Box, desk: Size): Box {
  const size = { width: Math.min(width, desk.width - 2 * EDGE), height: Math.min(height, desk.height - 2 * EDGE) };
  return {
    left: between(EDGE, left, desk.width - EDGE - size.width),
    top: between(EDGE, top, desk.height - EDGE - size.height),
    ...size,
  };
}

export function carried(box: Box, from: Point, to: Point, desk: Size): Box {
  return keptWhole({ ...box, left: box.left + to.x - from.x, top: box.top + to.y - from.y }, desk);
}

/** The box as two fingers pull it: it grows with their distance and follows the point between them. */
export function sized(box: Box, from: readonly [Point, Point], to: readonly [Point, Point], desk: Size): Box {
  const distance = ([a, b]: readonly [Point, Point]): number => Math.hypot(a.x - b.x, a.y - b.y);
  const middle = ([a, b]: readonly [Point, Point]): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
  const scale = distance(to) / Math.max(distance(from), 1);
  const width = between(LEAST.width, box.width * scale, desk.width - 2 * EDGE);
  const height = between(LEAST.height, box.height * scale, desk.height - 2 * EDGE);
  const [start, end] = [middle(from), middle(to)];
  // The point of the column that lay between the fingers stays there.
  const left = end.x - ((start.x - box.left) / box.width) * width;
  const top = end.y - ((start.y - box.top) / box.height) * height;
  return keptWhole({ left, top, width, height }, desk);
}
