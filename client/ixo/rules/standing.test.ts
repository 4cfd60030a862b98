import { expect, test } from 'vitest';
import { AT_SIDE, type Ground, NEVER, overPanel, type Place, placeForHead, placeToStand, startPlace } from './standing.ts';

const FIGURE = { width: 96, height: 177 };
/** A window with things on it: their left and right edge, their top and foot seen from above, and their worth. */
const ground = (
  width: number,
  height: number,
  ...things: [left: number, right: number, top: number, foot: number, worth: number][]
): Ground => ({
  width,
  height,
  figure: FIGURE,
  worth: (x, y) => things.find(([left, right, top, foot]) => x >= left && x < right && y >= top && y < foot)?.[4] ?? 0,
});
const overlaps = ({ x, bottom }: Place, height: number, [left, right, top, foot]: number[]): boolean =>
  x < right! && x + FIGURE.width > left! && height - bottom > top! && height - bottom - FIGURE.height < foot!;

test('he begins a little in from the left, within the window', () => {
  expect([1000, 400, 100].map((width) => startPlace(width).x)).toEqual([150, 60, 16]);
  expect(overPanel(1440)).toEqual({ x: 1100, bottom: 260 });
});

test('he steps off a button, as little as he must, and stays on the ground', () => {
  const button = [100, 400, 700, 860] as const;
  const free = placeToStand(startPlace(1440), ground(1440, 900, [...button, 4]))!;
  expect([free.bottom, overlaps(free, 900, [...button])]).toEqual([46, false]);
  expect(Math.abs(free.x - 216)).toBeLessThan(220);
});

test('over a bar along the whole foot he stands higher', () => {
  const free = placeToStand(startPlace(390), ground(390, 844, [0, 390, 720, 844, NEVER]))!;
  expect(free.bottom).toBeGreaterThanOrEqual(124);
});

test('where there is no room for him his head stands in a bar, stays there, and waits at the side when nothing is bare', () => {
  // A heading and a button leave room between them; a list fills the rest.
  const full = ground(390, 844, [0, 150, 0, 56, 1], [290, 390, 0, 56, 1], [0, 390, 56, 844, 1]);
  const nowhere = { x: -1, bottom: Number.POSITIVE_INFINITY };
  expect(placeToStand(startPlace(390), full)).toBeUndefined();
  const head = placeForHead(nowhere, full);
  expect([head.x >= 150 && head.x + 48 <= 290, head.bottom >= 788]).toEqual([true, true]);
  expect(placeForHead(head, full)).toBe(head);
  expect(placeForHead(head, ground(390, 844, [0, 390, 0, 844, 1])).x).toBe(390 - AT_SIDE);
});
