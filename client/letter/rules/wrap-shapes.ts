// How the text of a page keeps clear of the pictures on it: two strips along its sides are closed to the text, each in its own outline.

export const LETTER_WRAP_MODES = [
  ['inline', 'In line with text'],
  ['square', 'Square'],
  ['tight', 'Tight'],
  ['through', 'Through'],
  ['topbottom', 'Top and bottom'],
  ['behind', 'Behind text'],
  ['front', 'In front of text'],
] as const;
export type LetterWrap = (typeof LETTER_WRAP_MODES)[number][0];

/** What a picture gives up that is lifted out of the text. */
export const LETTER_FLOW_WRAP_MODES: ReadonlySet<string> = new Set(['inline', 'square', 'tight', 'through', 'topbottom']);

export const wrapNamed = (name = ''): LetterWrap => LETTER_WRAP_MODES.find(([wrap]) => wrap === name)?.[0] ?? 'front';

/** Between a picture and the text, in the page's own pixels. Only these shape the text. */
const GAP: Partial<Record<LetterWrap, number>> = { square: 16, tight: 8, through: 3, topbottom: 8 };
const ABOVE = 2;

export const shapesText = (wrap: LetterWrap): boolean => wrap in GAP;

export interface PlacedBox {
  wrap: LetterWrap;
  /** From the top left corner of the page's text. */
  x: number;
  y: number;
  w: number;
  h: number;
}

export const SHAPE_KEYS = ['--wrap-h', '--wrap-lw', '--wrap-l', '--wrap-rw', '--wrap-r'] as const;
type LetterShapes = Record<(typeof SHAPE_KEYS)[number], string>;

/** A height range, and how far the closed part reaches there. */
type Band = readonly [top: number, bottom: number, reach: number];

/** For a page's text of this size; nothing when no picture shapes it. */
export function letterShapes(pictures: readonly PlacedBox[], width: number, height: number): LetterShapes | undefined {
  const left: Band[] = [];
  const right: Band[] = [];
  let [leftWidth, rightWidth, lowest] = [0, 0, 0];
  let isAcross = false;
  for (const { wrap, x, y, w, h } of pictures) {
    const gap = GAP[wrap];
    if (gap === undefined) continue;
    const top = Math.max(0, Math.floor(y - ABOVE));
    const bottom = Math.min(height, Math.ceil(y + h + gap));
    if (bottom <= top) continue;
    lowest = Math.max(lowest, bottom);
    if (wrap === 'topbottom') {
      isAcross = true;
      left.push([top, bottom, Number.POSITIVE_INFINITY]);
      right.push([top, bottom, Number.NEGATIVE_INFINITY]);
    } else if (x + w / 2 <= width / 2) {
      const reach = Math.min(width, Math.ceil(x + w + gap));
      left.push([top, bottom, reach]);
      leftWidth = Math.max(leftWidth, reach);
    } else {
      const reach = Math.max(0, Math.floor(x - gap));
      right.push([top, bottom, reach]);
      rightWidth = Math.max(rightWidth, width - reach);
    }
  }
  if (!lowest) return undefined;
  if (isAcross) leftWidth = Math.max(leftWidth, Math.min(Math.ceil(width / 2), width - rightWidth));
  rightWidth = isAcross ? width - leftWidth : Math.min(rightWidth, width - leftWidth);
  const inner = width - rightWidth;
  // A picture that reaches beyond its side's strip would cover words: nothing stands beside it.
  for (const [top, bottom, reach] of right) if (reach < inner) left.push([top, bottom, Number.POSITIVE_INFINITY]);
  const leftSteps = steps(left, (reaches) => Math.min(leftWidth, Math.max(...reaches)));
  const rightSteps = steps(right, (reaches) => Math.max(0, Math.min(...reaches) - inner));
  return {
    '--wrap-h': `${lowest}px`,
    '--wrap-lw': `${leftWidth}px`,
    '--wrap-l': polygon(leftSteps, 0, lowest),
    '--wrap-rw': `${rightWidth}px`,
    '--wrap-r': polygon(rightSteps, rightWidth, lowest),
  };
}

function steps(bands: readonly Band[], reachOf: (reaches: number[]) => number): Band[] {
  const edges = [...new Set(bands.flat())].sort((one, other) => one - other);
  const found: Band[] = [];
  for (const [index, top] of edges.slice(0, -1).entries()) {
    const bottom = edges[index + 1]!;
    const over = bands.filter((band) => band[0] < bottom && band[1] > top);
    if (over.length === 0) continue;
    const reach = reachOf(over.map((band) => band[2]));
    const last = found.at(-1);
    if (last && last[1] === top && last[2] === reach) found[found.length - 1] = [last[0], bottom, reach];
    else found.push([top, bottom, reach]);
  }
  return found;
}

function polygon(found: readonly Band[], edge: number, lowest: number): string {
  if (found.length === 0) return 'none';
  const points = [
    [edge, 0],
    ...found.flatMap(([top, bottom, reach]) => [
      [edge, top],
      [reach, top],
      [reach, bottom],
      [edge, bottom],
    ]),
    [edge, lowest],
  ];
  return `polygon(${points.map(([x, y]) => `${x}px ${y}px`).join(', ')})`;
}
