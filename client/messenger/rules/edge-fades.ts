// How one row of a scrolling list fades at the list's top and foot, where each row is masked by itself.

/** A fade is this part of the list's visible height. */
const EDGE = 0.1;

/** What a row has removed that fades no longer. */
export const FADE_NONE = {
  '--cockpit-foot-solid': '',
  '--cockpit-foot-clear': '',
  '--cockpit-head-clear': '',
  '--cockpit-head-solid': '',
  '--cockpit-whole': '',
} as const;

type FadeMarks = Record<keyof typeof FADE_NONE, string>;

interface Span {
  top: number;
  bottom: number;
}

/**
 * `moved` tells how far the list is scrolled from its start, and how far it could still go. A list that fades at its top alone is
 * `footless`. Nothing is answered for a row that is whole.
 */
export function fadeMarks(
  box: Span,
  row: Span & { height: number },
  moved: { above: number; below: number },
  footless = false,
): FadeMarks | undefined {
  const longest = (box.bottom - box.top) * EDGE;
  // One pixel of slack: a row flush with the edge is whole.
  const top = row.top - box.top + 1;
  const foot = footless ? Number.POSITIVE_INFINITY : box.bottom - row.bottom + 1;
  const [above, below] = [Math.max(0, moved.above), Math.max(0, moved.below)];
  const reach = Math.min(longest, above + below);
  const grown = (distance: number): number => (reach === 0 ? 0 : Math.min(longest, (longest * distance) / reach));
  const head = Math.max(grown(above), Math.min(longest, -top));
  const tail = footless ? 0 : Math.max(grown(below), Math.min(longest, -foot));

  const isInSight = row.height !== 0 && row.bottom > box.top && row.top < box.bottom;
  if (!isInSight || (top >= head && foot >= tail)) return undefined;
  const within = (y: number): string => `${((y - row.top) / row.height) * 100}%`;
  const part = (distance: number, fade: number): number => (distance < 0 ? 0 : fade > 0 ? distance / fade : 1);
  return {
    '--cockpit-foot-solid': within(box.bottom - tail),
    '--cockpit-foot-clear': within(box.bottom),
    '--cockpit-head-clear': within(box.top),
    '--cockpit-head-solid': within(box.top + head),
    '--cockpit-whole': String(Math.max(0, Math.min(1, part(top, head), part(foot, tail)))),
  };
}
