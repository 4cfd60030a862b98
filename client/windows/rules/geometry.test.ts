import { expect, test } from 'vitest';
import { keptWhole, openingSize, openingSpot, place, resized, resizesAt, type Spot, undocked } from './geometry.ts';

const desk = { width: 1440, height: 900 };
const small = { width: 800, height: 600 };
const opened = (view: typeof desk, kind: Parameters<typeof openingSize>[1], others: Spot[] = []) => {
  const size = openingSize(view, kind);
  const spot = openingSpot(view, size, others);
  return [size.width, size.height, spot.left, spot.top];
};

test('six panels open one beside the other', () => {
  const places: Spot[] = [];
  for (let count = 0; count < 6; count++) places.push(openingSpot(desk, openingSize(desk, {}), places));
  expect(places.map(({ left, top }) => [left, top])).toEqual([
    [260, 113],
    [300, 153],
    [340, 193],
    [380, 60],
    [420, 100],
    [460, 140],
  ]);
});

test('what the page keeps at its left is covered by none of ten panels', () => {
  const places: Spot[] = [];
  for (let count = 0; count < 10; count++) places.push(openingSpot(desk, openingSize(desk, {}), places, { left: 230, right: 0 }));
  expect(Math.min(...places.map(({ left }) => left))).toBeGreaterThanOrEqual(242);
  expect(openingSpot(small, openingSize(small, {}), [], { left: 300, right: 0 }).left).toBe(255);
});

test.each([
  [1920, 560],
  [1560, 348],
  [1440, 242],
  [1200, 242],
])('in a view %i wide with something at both sides, a panel of 800 opens %i from the left', (width, left) => {
  const size = { width: 800, height: 600 };
  expect(openingSpot({ width, height: 900 }, size, [], { left: 230, right: 400 }).left).toBe(left);
});

test.each([
  [desk, { width: 1100, height: 820 }, [920, 675, 260, 113]],
  [desk, { bare: true }, [750, 500, 345, 200]],
  [desk, { floating: true }, [1180, 820, 130, 40]],
  [desk, { floating: true, width: 520, height: 300 }, [520, 300, 460, 300]],
  [small, {}, [533, 450, 134, 75]],
  [small, { floating: true, width: 1180, height: 820 }, [768, 568, 16, 16]],
])('on %j, %j opens at %j', (view, kind, box) => expect(opened(view, kind)).toEqual(box));

test.each([
  [desk, 420],
  [small, 360],
  [{ width: 340, height: 600 }, 340],
])('on %j a docked panel is %i wide and as high as the view', (view, width) =>
  expect(openingSize(view, { dock: true, bare: true })).toEqual({ width, height: view.height }),
);

test('a panel stays within the view, and one that is too large shows its head', () => {
  expect(place(desk, { left: 1400, top: -20, width: 400, height: 300 })).toEqual({ left: 1040, top: 0 });
  expect(place(small, { left: 50, top: 50, width: 900, height: 700 })).toEqual({ left: 0, top: 0 });
  const box = { left: 500, top: 300, width: 900, height: 600 };
  expect(keptWhole({ width: 1000, height: 700 }, box)).toEqual({ ...box, left: 100, top: 100 });
  expect(keptWhole({ width: 455, height: 217 }, box)).toEqual({ left: 0, top: 0, width: 455, height: 240 });
});

const panel = { left: 100, top: 100, width: 800, height: 500 };

test.each([
  ['e', 897, 300, false, true],
  ['e', 892, 300, false, false],
  ['e', 892, 300, true, true],
  ['e', 901, 300, false, false],
  ['ne', 850, 103, false, true],
] as const)('a press on %s at %i, %i (touch: %s) resizes: %s', (edge, x, y, coarse, resizes) =>
  expect(resizesAt(edge, panel, x, y, coarse)).toBe(resizes),
);

test.each([
  ['e', 2000, 50, { width: 1340 }],
  ['w', -2000, 50, { left: 0, width: 900 }],
  ['w', 2000, 0, { left: 580, width: 320 }],
  ['n', 0, -2000, { top: 0, height: 600 }],
  ['n', 0, 2000, { top: 360, height: 240 }],
  ['se', -2000, -2000, { width: 320, height: 240 }],
  ['s', 30, 2000, { height: 800 }],
] as const)('pulling %s by %i, %i moves nothing but that edge', (edge, x, y, change) =>
  expect(resized(desk, panel, edge, x, y)).toEqual({ ...panel, ...change }),
);

test('a docked panel comes off its edge under the pointer', () => {
  const docked = { left: 1020, top: 0, width: 420, height: 900 };
  expect(undocked(desk, docked, 450)).toEqual({ ...docked, height: 630, top: 135 });
});
