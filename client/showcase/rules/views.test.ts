import { expect, test } from 'vitest';
import { fovFor, reach, stageAspect, VIEWS, viewLook, viewPosition } from './views.ts';

test.each([
  [1.6, 1],
  [1, 1],
  [0.9, 0.85 / 0.9],
  [0.5, 1.7],
  [0.2, 2],
])('on a stage of aspect %f the camera stands %f times as far away', (aspect, times) => {
  expect(reach(aspect)).toBeCloseTo(times, 10);
  expect(viewLook('side', aspect).farthest).toBeCloseTo(17 * times, 10);
  const { position, target } = VIEWS.side;
  expect(viewPosition('side', aspect)[0]).toBeCloseTo(target[0] + (position[0] - target[0]) * times, 10);
});

test('a driver does not sit further back on an upright stage, but sees more', () => {
  expect(viewPosition('cockpit', 0.5)).toEqual(VIEWS.cockpit.position);
  expect([fovFor('cockpit', 0.5), fovFor('cockpit', 1.6), fovFor('top', 0.79), fovFor('top', 0.8)]).toEqual([90, 62, 52, 38]);
});

test('a stage without height has an aspect', () => expect(stageAspect(300, 0)).toBe(300));
