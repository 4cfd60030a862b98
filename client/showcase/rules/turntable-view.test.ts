import { expect, test } from 'vitest';
import { shadowOf, turntableView } from './turntable-view.ts';

test('the camera stands where the model fits, on a narrow stage further away', () => {
  const wide = turntableView([2, 2, 1], 35, 1.5, false);
  expect(wide.radius).toBe(1.5);
  expect(Math.hypot(...wide.position)).toBeCloseTo((1.5 / Math.sin((17.5 * Math.PI) / 180)) * 1.1, 8);
  expect(Math.hypot(...turntableView([2, 2, 1], 35, 0.5, false).position)).toBeGreaterThan(1.9 * Math.hypot(...wide.position));
  expect(turntableView([2, 2, 1], 35, 1.5, true).target).toEqual([0, 0.675, 0]);
});

test('a model without size still has a place and a shadow', () => {
  expect(turntableView([0, 0, 0], 35, 1, false).radius).toBe(1);
  expect(shadowOf([0, 0, 0]).span).toBe(1);
});
