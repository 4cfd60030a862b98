import { expect, test } from 'vitest';
import { carried, keptWhole, sized } from './column-box.ts';

const desk = { width: 1440, height: 900 };
const box = { left: 1000, top: 100, width: 400, height: 600 };

test.each([
  ['by the way of the hand', { x: -200, y: 50 }, { left: 800, top: 150 }],
  ['no further than the edges', { x: 500, y: 900 }, { left: 1028, top: 288 }],
])('is carried %s', (_, to, place) => expect(carried(box, { x: 0, y: 0 }, to, desk)).toEqual({ ...box, ...place }));

test('grows around the fingers, and never too small or larger than the desk', () => {
  const fingers = [
    { x: 1100, y: 300 },
    { x: 1100, y: 500 },
  ] as const;
  const apart = (distance: number) =>
    [
      { x: 900, y: 400 - distance / 2 },
      { x: 900, y: 400 + distance / 2 },
    ] as const;
  expect(sized(box, fingers, apart(250), desk)).toEqual({ left: 775, top: 25, width: 500, height: 750 });
  expect(sized(box, fingers, apart(2), desk)).toMatchObject({ width: 300, height: 360 });
  expect(sized(box, fingers, apart(2000), desk)).toEqual({ left: 12, top: 12, width: 1416, height: 876 });
});

test('stays whole on a smaller desk', () =>
  expect(keptWhole(box, { width: 800, height: 500 })).toEqual({ left: 388, top: 12, width: 400, height: 476 }));
