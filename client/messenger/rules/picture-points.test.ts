import { expect, test } from 'vitest';
import { clearWhite, whiteCorners } from './picture-points.ts';

const SIGNS: Record<string, number[]> = { '.': [233, 233, 233, 1], '#': [0, 0, 0, 255], o: [232, 255, 255, 255], ' ': [255, 255, 255, 0] };
const picture = (...lines: string[]): [Uint8ClampedArray, number, number] => [
  Uint8ClampedArray.from(lines.flatMap((line) => [...line].flatMap((sign) => SIGNS[sign]!))),
  lines[0]!.length,
  lines.length,
];

test.each([
  ['keeps white within a closed ring', ['.....', '.###.', '.#.#.', '.###.', '.....'], 16],
  ['goes round corners, not across them', ['####', '#.##', '##.#', '##..'], 3],
  ['takes neither what is almost white nor what was see-through', ['oo ', '  o'], 0],
  ['takes a single row', ['..#..'], 4],
])('the white at the edge: %s', (_, lines, cleared) => {
  const [points, width, height] = picture(...lines);
  const before = points.filter((_, index) => index % 4 === 3 && points[index]! > 0).length;
  expect(clearWhite(points, width, height)).toBe(cleared);
  expect(points.filter((_, index) => index % 4 === 3 && points[index]! > 0).length).toBe(before - cleared);
});

test.each([
  [['.#', '..'], true],
  [['.#', '#.'], false],
])('three white corners make a white background: %j', (lines, isWhite) => {
  expect(whiteCorners(...picture(...lines))).toBe(isWhite);
});
