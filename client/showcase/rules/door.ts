// The tail door: it turns about its lower edge until it nearly reaches the floor, and its inner face becomes the ramp.
import { CABIN_FLOOR, convexPoint, glassEdge, glassPoint, type Point2, sAt, section, U_TAIL, wallPoint } from './vehicle-shape.ts';

const STEPS = 32;

/** Up the right side of the tail section, from the bottom's middle to the glass's edge. */
function flank(): Point2[] {
  const tail = section(U_TAIL);
  const top = sAt(tail, glassEdge(tail)[1]);
  return Array.from({ length: STEPS + 1 }, (_, index) => convexPoint(tail, (top * index) / STEPS));
}

/** The ramp's outline: the tail section with its glass. */
export function deckOutline(): Point2[] {
  const overGlass = Array.from({ length: 24 }, (_, index): Point2 => {
    const [x, y] = glassPoint(U_TAIL, (index + 1) / 24);
    return [x, y];
  });
  const right = [...flank(), ...overGlass];
  const left = right
    .slice(1, -1)
    .reverse()
    .map(([x, y]): Point2 => [-x, y]);
  return [...right, ...left];
}

/** The right one of the two plates that close the body below and beside the doorway. */
export function frameOutline(): Point2[] {
  const edge = glassEdge(section(U_TAIL));
  const wall = Array.from({ length: 8 }, (_, index) => wallPoint(edge, (index + 1) / 8));
  return [...flank(), ...wall, [0, CABIN_FLOOR]];
}

const CLEARANCE = 0.012;
const STEP = 0.005;

/** The widest opening at which every point of the door, given as (height, distance behind the hinge), stays clear of the floor. */
export function widestOpening(points: readonly Point2[], hingeHeight: number): number {
  const isClear = (angle: number): boolean => {
    const [up, back] = [Math.cos(angle), Math.sin(angle)];
    return points.every(([y, z]) => hingeHeight + y * up - z * back > CLEARANCE);
  };
  let angle = Math.PI / 2;
  while (angle < 0.8 * Math.PI && isClear(angle + STEP)) angle += STEP;
  return angle;
}
