/*
 * Checks where blocks land on a phone or tablet that nobody arranged, by running whole pages and
 * single blocks through `screenLayout`, `screenStart` and `phoneOrder`. Blocks come from `block`,
 * which fills in defaults, and `phone` reads back the place of one that stands alone. Results are
 * compared as exact numbers, often with one case on each side of a limit. The heights come from
 * the real block kinds as well, so a change there can fail here.
 */
import { describe, expect, test } from 'vitest';
import type { ShopBlock } from './record.ts';
import { phoneOrder, screenLayout, screenStart } from './screen-rule.ts';

/**
 * Runs on through all tests, so blocks without an id of their own never share one; two alike would
 * overwrite each other in the layout.
 */
let made = 0;
const block = (type: ShopBlock['type'], x: number, y: number, w: number, h: number, more: Partial<ShopBlock> = {}): ShopBlock => ({
  id: more.id ?? `b${made++}`,
  type,
  x,
  y,
  w,
  h,
  z: 1,
  full: false,
  background: '',
  link: '',
  ...more,
});
const paths = (count: number): string[] => Array.from({ length: count }, (_, index) => `/${index}.webp`);
const phone = (one: ShopBlock) => screenStart([one], 'phone')[one.id]!;

// Down the page: the hero takes 844, the title and button stand on it, and the rest begins at 844
// + 12 = 856. The left picture is 358 × 360 / 480 = 269 high, so its text stands at 856 + 269 + 12
// = 1137. The basket follows that text, and only then comes the right picture.
test('a whole phone page', () => {
  const blocks = [
    block('picture', 0, 0, 1440, 700, { id: 'hero', full: true }),
    block('text', 420, 120, 600, 120, { id: 'title', text: 'Winter collection', size: 64 }),
    block('button', 600, 280, 240, 56, { id: 'button' }),
    block('picture', 100, 800, 480, 360, { id: 'left' }),
    block('picture', 800, 800, 480, 360, { id: 'right' }),
    block('text', 100, 1180, 480, 80, { id: 'blue', text: 'Blue coat', size: 32 }),
    block('text', 800, 1180, 480, 80, { id: 'red', text: 'Red coat', size: 32 }),
    block('basket', 100, 1280, 240, 56, { id: 'basket' }),
    block('picture', 0, 1400, 1440, 100, { id: 'ribbon', plain: true }),
    block('documents', 100, 1550, 960, 1000, { id: 'wall', style: 'wall', files: paths(7) }),
  ];
  const { at, height } = screenLayout(blocks, 'phone');
  expect(Object.fromEntries([...at].map(([id, { x, y, w, h }]) => [id, [x, y, w, h]]))).toEqual({
    hero: [0, 0, 390, 844],
    title: [20, 76, 350, 111],
    button: [85, 201, 220, 48],
    left: [16, 856, 358, 269],
    blue: [16, 1137, 358, 40],
    basket: [32, 1189, 326, 48],
    right: [16, 1249, 358, 269],
    red: [16, 1530, 358, 40],
    ribbon: [16, 1582, 358, 25],
    wall: [16, 1582, 358, 534],
  });
  // A hidden block keeps a place but takes no room: the ribbon and the wall both stand at 1582.
  expect([...at].filter(([, { hidden }]) => hidden).map(([id]) => id)).toEqual(['ribbon']);
  // The wall ends at 1582 + 534 = 2116, and 24 are left under it.
  expect(height).toBe(2140);
});

// Each number is taken times 820 / 1440 and rounded by itself: 100 gives 57, 600 gives 342. A side
// of 30 would be 17 and is held at 24. The plain picture is not hidden here, as it would be on a
// phone.
test('a tablet shows the computer’s page smaller', () => {
  const text = block('text', 100, 50, 600, 120, { size: 32 });
  expect(screenStart([text], 'tablet')[text.id]).toEqual({ x: 57, y: 28, w: 342, h: 68, size: 18 });
  const small = block('picture', 0, 0, 30, 30, { plain: true });
  expect(screenStart([small], 'tablet')[small.id]).toEqual({ x: 0, y: 0, w: 24, h: 24 });
});

test('a page without blocks has its least height', () => {
  const parked = block('text', 0, 0, 100, 100, { parked: true });
  expect(screenStart([parked], 'phone')).toEqual({});
  expect(screenLayout([parked], 'phone')).toEqual({ at: new Map(), height: 264 });
});

test.each([
  [{ type: 'text', size: 32, text: 'Hello world' }, 40],
  [{ type: 'text', size: 32, text: 'One\n\nThree' }, 87],
  [{ type: 'gallery', pictures: paths(5), scroll: 'none', show: 1 }, 2419],
  [{ type: 'gallery', pictures: paths(5), scroll: 'none', show: 2 }, 716],
  [{ type: 'gallery', pictures: paths(5), show: 3 }, 242],
  [{ type: 'gallery', pictures: paths(5), style: 'carousel' }, 422],
  [{ type: 'documents', style: 'wall', files: paths(7) }, 534],
  [{ type: 'documents', style: 'wall', files: [] }, 178],
  [{ type: 'documents', files: paths(7) }, 633],
  [{ type: 'model' }, 358],
  [{ type: 'picture', w: 24, h: 9000 }, 4000],
  [{ type: 'picture', w: 1400, h: 24 }, 24],
] as const)('%j is %i high on a phone', (more, height) => {
  // At y 300 no picture counts as a hero, so each is 358 wide. The last two meet the limits: 358 ×
  // 9000 / 24 is cut to 4000, and 358 × 24 / 1400, about 6, is raised to 24.
  expect(phone(block(more.type, 100, 300, 400, 300, more as Partial<ShopBlock>)).h).toBe(height);
});

describe('the picture at the top of a phone', () => {
  test.each([
    [{ y: 40, w: 1200 }, true],
    [{ y: 41, w: 1200 }, false],
    [{ y: 0, w: 1199 }, false],
    [{ y: 0, w: 600, full: true }, true],
  ])('%j fills the first screen: %s', (more, isHero) => {
    // Any other picture here is 358 wide and 179 high, so a height of 844 tells the hero apart.
    expect(phone(block('picture', 0, 0, 1200, 600, more)).h === 844).toBe(isHero);
  });

  // The centres lie 120 and 121 right of the middle: the first button is still centred at (390 -
  // 220) / 2 = 85, the second goes to the right edge at 370 - 220 = 150.
  test('carries what stands on it, to the side where the computer’s page has it', () => {
    const blocks = [
      block('picture', 0, 0, 1440, 700),
      block('button', 720 + 120 - 100, 100, 200, 50, { id: 'middle' }),
      block('button', 720 + 121 - 100, 200, 200, 50, { id: 'end' }),
      block('nav', 0, 300, 160, 80, { id: 'start' }),
      block('text', 0, 800, 600, 100, { id: 'below', size: 20 }),
    ];
    const at = screenStart(blocks, 'phone');
    expect(['middle', 'end', 'start'].map((id) => at[id]!.x)).toEqual([85, 150, 20]);
    expect(at.below!.y).toBe(856);
  });
});

// The left picture ends at 400 and comes first. A text that belongs to it is second; otherwise the
// right picture, at y 10, takes that place.
test.each([
  ['just below', { y: 420 }, true],
  ['120 below', { y: 520 }, true],
  ['121 below', { y: 521 }, false],
  ['16 into it', { y: 384 }, true],
  ['17 into it', { y: 383 }, false],
  ['1.25 times as wide', { y: 420, w: 500, x: 0 }, true],
  ['wider than that', { y: 420, w: 501, x: 0 }, false],
])('a text %s belongs to the picture above it: %s', (_, more, follows) => {
  const left = block('picture', 0, 0, 400, 400);
  const right = block('picture', 700, 10, 400, 400);
  const text = block('text', 100, 0, 200, 100, more);
  const order = [...phoneOrder([text, right, left]).keys()];
  expect(order.indexOf(text) === 1).toBe(follows);
});

test('what comes onto an arranged page stands below it, as it would start', () => {
  const arranged = block('text', 0, 0, 100, 100, { phone: { x: 5, y: 300, w: 50, h: 40 } });
  const hidden = block('text', 0, 0, 100, 100, { phone: { x: 5, y: 900, w: 50, h: 40, hidden: true } });
  const late = block('button', 0, 0, 100, 100);
  const { at, height } = screenLayout([arranged, hidden, late], 'phone');
  expect(at.get(arranged.id)).toBe(arranged.phone);
  // The lowest visible block ends at 300 + 40 = 340, so the button stands 12 below. The hidden
  // one, ending at 940, does not count.
  expect(at.get(late.id)).toEqual({ x: 32, y: 352, w: 326, h: 48 });
  expect(height).toBe(424);
});
