import { expect, test } from 'vitest';
import { cardSize, frameHeight, restingAngle, turned, turnSchedule } from './turn.ts';

test.each([
  [1600, 1000, 560, 350, 420],
  [1000, 1600, 350, 560, 672],
  [3000, 1000, 560, 280, 336],
  [0, 0, 560, 350, 420],
])('a front of %i × %i makes a card of %i × %i in a frame %i high', (width, height, across, down, frame) => {
  expect(cardSize({ width, height })).toEqual({ width: across, height: down });
  expect(frameHeight(down, across)).toBe(frame);
});

test('one whole turn takes 4,480 ms in 30 frames, none of them from the edge', () => {
  const frames = turnSchedule();
  expect([frames.length, frames.reduce((sum, { delay }) => sum + delay, 0)]).toEqual([30, 4480]);
  expect(frames.filter(({ angle }) => angle % 180 === 90)).toEqual([]);
});

test('both sides are read from left to right, and what comes nearer looks taller', () => {
  for (const angle of [0, 40, 140, 180, 220, 330]) {
    const { isFront, strips } = turned(560, angle);
    expect(isFront).toBe(angle < 90 || angle > 270);
    expect(strips.map(({ left }) => left)).toEqual(strips.map(({ left }) => left).toSorted((one, other) => one - other));
  }
  const { strips, shade } = turned(560, 60);
  expect(strips[0]!.scale).toBeGreaterThan(strips.at(-1)!.scale);
  expect(shade).toBe(0.16);
  expect(turned(560, 180).strips[0]!.left).toBeCloseTo(0);
});

test.each([
  [60, false, 0],
  [100, false, 180],
  [3, true, 180],
  [-170, true, 0],
])('let go at %i° (tap: %s) it rests at %i°', (angle, isTap, rest) => expect(restingAngle(angle, isTap)).toBe(rest));
