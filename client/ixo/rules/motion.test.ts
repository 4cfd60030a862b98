import { expect, test } from 'vitest';
import { gazeAt, walkDuration, walkTarget, wayOver } from './motion.ts';
import type { Taken } from './standing.ts';

test('a walk takes its time, within bounds', () => {
  expect([50, -300, 500].map(walkDuration)).toEqual([450, 1800, 2600]);
});

test('he mostly goes to what is interesting, and always stays in the window', () => {
  expect(walkTarget(1000, [400, 2000], () => 0.5)).toBe(890);
  expect(walkTarget(1000, [400], () => 0.69)).toBe(400);
  expect(walkTarget(1000, [400], () => 0.8)).toBe(712);
  expect(walkTarget(1000, [], () => 0)).toBe(16);
});

test('he stops before what is read or pressed on his way', () => {
  const ground = { width: 1440, height: 900, figure: { width: 96, height: 177 }, taken: [] as Taken[] };
  ground.taken.push({ left: 500, right: 560, top: 700, bottom: 800, by: 'thing' });
  const from = { x: 150, bottom: 46 };
  expect(wayOver(from, 900, ground)).toBe(390);
  expect(wayOver(from, 20, ground)).toBe(20);
});

test('his eyes follow the pointer no farther than they can', () => {
  expect(gazeAt(130, -900)).toEqual({ turn: 1.75, right: 2.5, down: -4 });
});
