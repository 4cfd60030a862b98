import { expect, test } from 'vitest';
import { canvasHeight, darkColour, dragged, guideLines, homeMark, onDark, pageEnd, snap, topmostAt, type View } from './geometry.ts';
import type { ShopBlock } from './record.ts';

const COMPUTER: View = { screen: '', width: 1440 };
const PHONE: View = { screen: 'phone', width: 390 };
const block = (x: number, y: number, w: number, h: number, more: Partial<ShopBlock> = {}): ShopBlock => ({
  id: `${x} ${y}`,
  type: 'picture',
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
const boxOf = ({ x, y, w, h }: ShopBlock): number[] => [x, y, w, h];

test.each([
  ['#ff0000', true],
  ['#00ff00', false],
  ['#808080', true],
  ['#8C8C8C', false],
  ['#fff', false],
  ['', false],
])('white can be read on %j: %s', (colour, isDark) => expect(darkColour(colour)).toBe(isDark));

test('a block stays on the page, and one that spans it keeps to it on the computer alone', () => {
  const small = block(100, 100, 200, 100);
  dragged(small, { ...small }, { x: 5000, y: -5000 }, 'move', COMPUTER);
  expect(boxOf(small)).toEqual([1240, 0, 200, 100]);
  dragged(small, { ...small }, { x: -5000, y: -5000 }, 'size', COMPUTER);
  expect(boxOf(small)).toEqual([1240, 0, 24, 24]);

  const full = block(0, 100, 1440, 100, { full: true, phone: { x: 0, y: 0, w: 300, h: 50 } });
  dragged(full, { ...full }, { x: 50, y: 10 }, 'move', COMPUTER);
  dragged(full, { ...full }, { x: -50, y: 10 }, 'size', COMPUTER);
  expect(boxOf(full)).toEqual([0, 110, 1440, 110]);
  dragged(full, { ...full.phone! }, { x: 50, y: 10 }, 'move', PHONE);
  expect(full.phone).toEqual({ x: 50, y: 10, w: 300, h: 50 });
});

test('a moved block lands on a line within reach; of two equally near the first found stays', () => {
  const still = block(100, 0, 200, 100);
  const moved = block(305, 500, 80, 60);
  const lines = guideLines(moved, [still, moved], COMPUTER);
  expect(snap(moved, 'move', lines, 10, COMPUTER)).toEqual([{ axis: 'v', at: 300 }]);
  expect(boxOf(moved)).toEqual([300, 500, 80, 60]);

  const between = block(400, 500, 80, 60);
  expect(snap(between, 'move', { v: [395, 405], h: [] }, 10, COMPUTER)).toEqual([{ axis: 'v', at: 395 }]);
  const sized = block(0, 0, 295, 95);
  expect(snap(sized, 'size', guideLines(sized, [still, sized], COMPUTER), 10, COMPUTER)).toHaveLength(2);
  expect(boxOf(sized)).toEqual([0, 0, 300, 100]);
});

test('the page ends below its lowest block, and the editor has room below that', () => {
  const blocks = [block(0, 100, 50, 100), block(0, 5000, 50, 50, { parked: true })];
  expect([pageEnd(blocks, ''), canvasHeight(blocks, '')]).toEqual([280, 1300]);
  const hidden = [block(0, 0, 50, 50, { phone: { x: 0, y: 3000, w: 50, h: 50, hidden: true } })];
  expect([pageEnd(hidden, 'phone'), canvasHeight(hidden, 'phone')]).toEqual([264, 1244]);
});

test('only the block in front takes what is let go on it', () => {
  const under = block(0, 0, 100, 100);
  const front = block(50, 50, 100, 100, { z: 2 });
  expect(topmostAt([under, front], '', { x: 100, y: 100 })).toBe(front);
  expect(topmostAt([under, front], '', { x: 10, y: 10 })).toBe(under);
  expect(topmostAt([under, front], '', { x: 300, y: 10 })).toBeUndefined();
});

test.each([
  ['on a white page', '', [], [14, true]],
  ['on a dark page', '#202020', [], [14, false]],
  ['over a picture', '', [block(0, 0, 1440, 700)], [14, false]],
  ['over a light block', '', [block(0, 0, 1440, 700, { background: '#8c8c8c' })], [14, true]],
  ['over a dark block', '', [block(0, 0, 1440, 700, { background: '#808080' })], [14, false]],
  ['below a button', '', [block(0, 0, 200, 60, { type: 'button', label: 'More' })], [62, true]],
  ['at most seven rows down', '', [block(0, 0, 200, 900, { type: 'nav' })], [350, true]],
  ['beside a way back', '', [block(500, 100, 200, 60, { type: 'button', label: 'back to all' })], undefined],
  ['with a way back further down', '', [block(500, 141, 200, 60, { type: 'button', label: 'Back' })], [14, true]],
  ['beside a backrest', '', [block(500, 100, 200, 60, { type: 'button', label: 'Backrests' })], [14, true]],
  ['beside a link home', '', [block(500, 100, 200, 60, { link: '/marketplace/?from=shop' })], undefined],
  ['beside a link to a shop', '', [block(500, 100, 200, 60, { link: '/marketplace/shop/a' })], [14, true]],
])('the way home %s', (_, background, blocks, expected) => {
  const mark = homeMark({ background, blocks }, COMPUTER);
  expect(mark && [mark.y, mark.isDark]).toEqual(expected);
});

test.each([
  ['on a white page', '', [], false],
  ['on a dark page', '#202020', [], true],
  ['over a picture on a dark page', '#202020', [block(0, 0, 400, 400)], false],
  ['over a light block on a dark page', '#202020', [block(0, 0, 400, 400, { background: '#ffffff' })], false],
  ['over a dark block', '', [block(0, 0, 400, 400, { type: 'text', background: '#101010' })], true],
  ['beside a dark block', '', [block(500, 0, 400, 400, { background: '#101010' })], false],
])('words %s', (_, background, under, isLight) => {
  const words = block(100, 100, 100, 40, { type: 'text', z: 9 });
  expect(onDark({ background, blocks: [...under, words] }, COMPUTER).has(words)).toBe(isLight);
});
