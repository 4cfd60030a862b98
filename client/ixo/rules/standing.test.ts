import { expect, test } from 'vitest';
import {
  type Ground,
  hidesNothing,
  isFree,
  isFreeForWords,
  overlap,
  overPanel,
  panelShift,
  placeAtSide,
  placeForHead,
  placeToStand,
  startPlace,
  type Taken,
} from './standing.ts';

const figure = { width: 96, height: 177 };
type Thing = [left: number, right: number, top: number, bottom: number, by?: Taken['by']];
const ground = (width: number, height: number, ...things: Thing[]): Ground => ({
  width,
  height,
  figure,
  taken: things.map(([left, right, top, bottom, by = 'thing']) => ({ left, right, top, bottom, by })),
});

test('he begins a little in from the left, within the window', () => {
  expect([1000, 400, 100].map((width) => startPlace(width).x)).toEqual([150, 60, 16]);
  expect(overPanel(1440)).toEqual({ x: 1100, bottom: 260 });
});

test('he steps off whatever is there, as little as he must, and stays where he is on free ground', () => {
  const start = startPlace(1440);
  const full = ground(1440, 900, [100, 400, 700, 860]);
  const free = placeToStand(start, full)!;
  expect([free.bottom, isFree(free, full), Math.abs(free.x - start.x) < 220]).toEqual([46, true, true]);
  expect(placeToStand(free, full)).toBe(free);
  // Over a bar along the whole foot he stands higher.
  expect(placeToStand(startPlace(390), ground(390, 844, [0, 390, 720, 844]))!.bottom).toBeGreaterThan(124);
});

test('he stands where his words lie on nothing either, if there is such a place', () => {
  const words = { width: 240, height: 60 };
  const folders = ground(1440, 900, [0, 300, 500, 660]);
  const start = { x: 100, bottom: 46 };
  expect([isFree(start, folders), isFreeForWords(start, folders, words)]).toEqual([true, false]);
  const free = placeToStand(start, folders, 46, words)!;
  expect([isFreeForWords(free, folders, words), free.bottom]).toEqual([true, 46]);
});

test('the empty end of a row is no ground, unless somebody put him there', () => {
  const row = ground(1440, 900, [0, 1440, 600, 900, 'row'], [0, 100, 600, 900]);
  const put = { x: 700, bottom: 46 };
  expect([isFree(put, row), hidesNothing(put, row), hidesNothing({ x: 50, bottom: 46 }, row)]).toEqual([false, true, false]);
});

test('where there is no room for him his head stands in a bar, stays there, and waits at the side when nothing is free', () => {
  // A heading and a button leave room between them; a list fills the rest.
  const full = ground(390, 844, [0, 390, 0, 56, 'bar'], [0, 150, 0, 56], [290, 390, 0, 56], [0, 390, 56, 844, 'row']);
  expect(placeToStand(startPlace(390), full)).toBeUndefined();
  const head = placeForHead(undefined, full)!;
  expect([head.x >= 150 && head.x + 48 <= 290, head.bottom >= 788]).toEqual([true, true]);
  expect(placeForHead(head, full)).toBe(head);
  const list = ground(390, 844, [0, 390, 0, 300], [0, 390, 380, 844]);
  expect(placeForHead(undefined, ground(390, 844, [0, 390, 0, 844]))).toBeUndefined();
  const { x, bottom } = placeAtSide(list);
  const own = { left: x, right: 390, top: 844 - bottom - 40, bottom: 844 - bottom };
  expect(list.taken.some((box) => overlap(box, own))).toBe(false);
});

test('his panel opens beside a text that is written, and in its corner where texts fill the page', () => {
  const panel = { width: 280, height: 160 };
  const { aside } = panelShift(panel, ground(1440, 900, [1100, 1400, 820, 880, 'text']));
  expect(1440 - 16 - aside).toBeLessThan(1100);
  expect(panelShift(panel, ground(1440, 900, [0, 1440, 300, 880, 'text']))).toEqual({ aside: 0, up: 0 });
});
