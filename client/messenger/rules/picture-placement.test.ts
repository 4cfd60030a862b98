import { expect, test } from 'vitest';
import { placed, workingSize, zoomedByWheel } from './picture-placement.ts';

test.each([
  [3000, 1500, 1024, 512, { width: 1024, height: 512, left: -256, top: 0 }],
  [300, 300, 300, 300, { width: 512, height: 512, left: 0, top: 0 }],
  [9000, 2, 1024, 1, { width: 524288, height: 512, left: -261888, top: 0 }],
])('a picture of %i × %i is worked on at %i × %i and covers the square', (width, height, across, down, place) => {
  const size = workingSize({ width, height });
  expect(size).toEqual({ width: across, height: down });
  expect(placed(size, { zoom: 1, x: 0, y: 0 })).toEqual(place);
});

test('the wheel keeps the size within its bounds', () => {
  expect([zoomedByWheel(1, 3), zoomedByWheel(3.9, -3), zoomedByWheel(2, -1)]).toEqual([1, 4, 2.16]);
});
