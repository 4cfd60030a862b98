import { expect, test } from 'vitest';
import { type Edge, fitted, resized } from './popup-geometry.ts';

const window = { width: 1280, height: 800 };
test.each([
  [4000, 3000, { width: 917, height: 688 }],
  [100, 50, { width: 1100, height: 550 }],
  [0, 50, undefined],
])('a picture of %d × %d is fitted', (width, height, expected) => expect(fitted({ width, height }, window)).toEqual(expected));

const box = { left: 200, top: 100, width: 400, height: 300 };
test.each<[Edge, number, number, boolean, number[]]>([
  ['nw', -80, 0, true, [120, 40, 480, 360]],
  ['nw', 900, 0, true, [440, 280, 160, 120]],
  ['s', 50, 30, true, [200, 100, 440, 330]],
  ['e', 50, 30, false, [200, 100, 450, 300]],
  ['ne', 10, 900, false, [200, 280, 410, 120]],
])('pulled at %s by %d, %d', (edge, x, y, isTight, [left, top, width, height]) =>
  expect(resized(box, edge, x, y, isTight)).toEqual({ left, top, width, height }),
);
