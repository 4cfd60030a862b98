import { expect, test } from 'vitest';
import { type LetterWrap, letterShapes } from './wrap-shapes.ts';

const box = (wrap: LetterWrap, x: number, y: number, w: number, h: number) => ({ wrap, x, y, w, h });
const shapes = (...boxes: ReturnType<typeof box>[]) => Object.values(letterShapes(boxes, 609, 917) ?? {});

test('the text keeps clear of each picture in its way', () => {
  expect(shapes(box('square', 20, 100, 200, 150))).toEqual([
    '266px',
    '236px',
    'polygon(0px 0px, 0px 98px, 236px 98px, 236px 266px, 0px 266px, 0px 266px)',
    '0px',
    'none',
  ]);
  expect(shapes(box('tight', 400, 50, 150, 100))).toEqual([
    '158px',
    '0px',
    'none',
    '217px',
    'polygon(217px 0px, 217px 48px, 0px 48px, 0px 158px, 217px 158px, 217px 158px)',
  ]);
  const across = shapes(box('topbottom', 100, 200, 100, 80));
  expect([across[0], across[1], across[3]]).toEqual(['288px', '305px', '304px']);
  expect(shapes(box('behind', 0, 0, 300, 300), box('front', 0, 0, 300, 300))).toEqual([]);
});

test('where two pictures stand beside each other, the text keeps to the farther one', () => {
  const [, width, outline] = shapes(box('tight', 0, 100, 100, 100), box('tight', 0, 150, 200, 100));
  expect([width, outline]).toEqual([
    '208px',
    'polygon(0px 0px, 0px 98px, 108px 98px, 108px 148px, 0px 148px, 0px 148px, 208px 148px, 208px 258px, 0px 258px, 0px 258px)',
  ]);
});

test('no word stands under a picture, however wide others are', () => {
  const wide = box('square', 250, 300, 300, 100);
  const [, left, , right, outline] = shapes(wide, box('topbottom', 100, 200, 100, 80));
  expect([left, right, outline]).toEqual(['234px', '375px', expect.stringContaining('0px 298px, 0px 416px')]);
  // Both reach beyond the middle: beside the second there is no room that could be kept free.
  expect(shapes(wide, box('square', 0, 0, 300, 100))[2]).toContain('316px 298px, 316px 416px');
});
