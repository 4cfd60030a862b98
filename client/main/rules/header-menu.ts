// How the row of the city's pictures goes round.

/** Pixels a second. */
const SPEED = 47;
export const REST_AFTER_TOUCH = 1100;

/** How long the row takes for one run of its pictures, in milliseconds. */
export const lapTime = (lap: number): number => (lap / SPEED) * 1000;

/**
 * Where the row goes on when somebody scrolled it near an end: the same pictures stand there, with others on both sides. The row's own
 * motion adds up to one lap to it.
 */
export function roundOffset(offset: number, lap: number): number {
  if (lap <= 0) return offset;
  if (offset >= lap * 1.25) return offset - lap;
  return offset < lap / 4 ? offset + lap : offset;
}
