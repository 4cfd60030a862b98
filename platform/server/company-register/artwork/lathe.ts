// Lathe work, as banknotes have it: strands that weave between two edges, drawn as smooth curves.
type Point = readonly [x: number, y: number];
/** How far from the middle an edge lies in a direction. */
type Edge = (angle: number) => number;

interface Strands {
  inner: Edge;
  outer: Edge;
  waves: number;
  strands: number;
  /** Points to a wave. */
  fine?: number;
}

const short = (numbers: readonly number[]): string =>
  numbers
    .map((value) => String(value / 10).replace(/^(-?)0\./, '$1.'))
    .reduce((all, one) => all + (all && !one.startsWith('-') ? ' ' : '') + one, '');

/** A smooth path through points, written in steps from point to point, which takes half the letters. */
export function smooth(points: readonly Point[], isClosed: boolean): string {
  const middle = (one: Point, two: Point): Point => [(one[0] + two[0]) / 2, (one[1] + two[1]) / 2];
  let [x, y] = [0, 0];
  const from = ([px, py]: Point): [number, number] => [Math.round(px * 10) - x, Math.round(py * 10) - y];
  const start = from(isClosed ? middle(points.at(-1)!, points[0]!) : points[0]!);
  [x, y] = start;
  const steps: string[] = [];
  const last = isClosed ? points.length : points.length - 1;
  for (let index = isClosed ? 0 : 1; index < last; index++) {
    const bend = from(points[index]!);
    const stop = from(middle(points[index]!, points[(index + 1) % points.length]!));
    steps.push(short([...bend, ...stop]));
    x += stop[0];
    y += stop[1];
  }
  const written = steps.reduce((all, one) => all + (all && !one.startsWith('-') ? ' ' : '') + one, '');
  return `M${short(start)}q${written}${isClosed ? 'z' : ''}`;
}

const upTo = (count: number): number[] => Array.from({ length: count }, (_, index) => index);

/** Where a strand is between the two edges at an angle. */
const reachOf = ({ inner, outer, waves, strands }: Strands, strand: number, angle: number): number => {
  const [low, high] = [inner(angle), outer(angle)];
  return (low + high) / 2 + ((high - low) / 2) * Math.sin(waves * angle + (strand / strands) * 2 * Math.PI);
};

/** Around a point; `wide` stretches it sideways. */
export function rose({ x, y, wide = 1, ...woven }: Strands & { x: number; y: number; wide?: number }): string {
  const count = Math.round(woven.waves * (woven.fine ?? 7));
  return upTo(woven.strands)
    .map((strand) =>
      smooth(
        upTo(count).map((index) => {
          const angle = (index / count) * 2 * Math.PI;
          const reach = reachOf(woven, strand, angle);
          return [x + reach * wide * Math.cos(angle), y + reach * Math.sin(angle)];
        }),
        true,
      ),
    )
    .join('');
}

export const even =
  (radius: number): Edge =>
  () =>
    radius;
export const scalloped =
  (radius: number, depth: number, petals: number): Edge =>
  (angle) =>
    radius + depth * Math.abs(Math.cos((petals * angle) / 2)) - depth / 2;
export const waved =
  (radius: number, depth: number, petals: number, turn = 0): Edge =>
  (angle) =>
    radius + depth * Math.cos(petals * angle + turn);

export interface Field {
  x: number;
  y: number;
  /** Half of what is straight of it. */
  half: number;
  /** Of its round ends. */
  radius: number;
}

/** Around a long field with round ends, as thick at its ends as along its sides. */
export function aroundField({ x, y, half, radius }: Field, woven: Strands): string {
  const count = woven.waves * (woven.fine ?? 7);
  const [side, bow] = [2 * half, Math.PI * radius];
  const whole = 2 * (side + bow);
  /** A point of the field's edge, and the way outwards there. */
  const stand = (along: number): [x: number, y: number, outX: number, outY: number] => {
    let rest = (along + half) % whole;
    const sign = rest >= side + bow ? -1 : 1;
    if (sign < 0) rest -= side + bow;
    if (rest < side) return [sign * (rest - half), sign * -radius, 0, -sign];
    const angle = (rest - side) / radius - Math.PI / 2;
    const [outX, outY] = [sign * Math.cos(angle), sign * Math.sin(angle)];
    return [sign * half + radius * outX, radius * outY, outX, outY];
  };
  return upTo(woven.strands)
    .map((strand) =>
      smooth(
        upTo(count).map((index) => {
          const [px, py, outX, outY] = stand((index / count) * whole);
          const reach = reachOf(woven, strand, (index / count) * 2 * Math.PI);
          return [x + px + reach * outX, y + py + reach * outY];
        }),
        true,
      ),
    )
    .join('');
}

/** Along a straight edge. */
export function lace(length: number, breadth: number, scallop: number, strands: number, stretch: number): string {
  const count = Math.round(length / scallop) * 8;
  return upTo(strands)
    .map((strand) =>
      smooth(
        upTo(count + 1).map((index) => {
          const along = (index / count) * length;
          const swell = 0.62 + 0.38 * Math.abs(Math.sin((Math.PI * along) / scallop));
          const turn = (2 * Math.PI * along) / (scallop * stretch) + (strand / strands) * 2 * Math.PI;
          return [along, breadth / 2 + (breadth / 2) * swell * Math.sin(turn)];
        }),
        false,
      ),
    )
    .join('');
}

/** A star whose rays have a light and a dark half. */
export function star(x: number, y: number, radius: number, waist: number, turn = 0): { light: string; dark: string } {
  const at = (reach: number, angle: number): string =>
    `${(x + reach * Math.cos(angle)).toFixed(1)} ${(y + reach * Math.sin(angle)).toFixed(1)}`;
  const half = (side: number): string =>
    upTo(4)
      .map((ray) => {
        const angle = (ray / 4) * 2 * Math.PI - Math.PI / 2 + turn;
        return `M${x} ${y}L${at(waist, angle + (side * Math.PI) / 4)}L${at(radius, angle)}Z`;
      })
      .join('');
  return { light: half(-1), dark: half(1) };
}

/** Leaves in pairs on a stem, each with a light and a dark half. */
export function sprig(x: number, y: number, size: number): { light: string; dark: string; stem: string } {
  const leaves: [px: number, py: number, length: number, turn: number][] = [[x, y - size * 0.3, size * 0.74, 0]];
  for (const [rise, length] of [
    [0.42, 0.62],
    [0.02, 0.6],
  ] as const)
    for (const side of [-1, 1]) leaves.push([x, y + size * rise, size * length, side * 0.98]);
  const half = (side: number): string =>
    leaves
      .map(([px, py, length, turn]) => {
        const at = (along: number, aside: number): string =>
          `${(px + along * Math.sin(turn) + aside * Math.cos(turn)).toFixed(1)} ${(py - along * Math.cos(turn) + aside * Math.sin(turn)).toFixed(1)}`;
        return `M${px.toFixed(1)} ${py.toFixed(1)}C${at(length * 0.2, side * length * 0.3)} ${at(length * 0.7, side * length * 0.34)} ${at(length, 0)}Z`;
      })
      .join('');
  return { light: half(-1), dark: half(1), stem: `M${x} ${(y - size * 0.3).toFixed(1)}V${(y + size * 0.95).toFixed(1)}` };
}
