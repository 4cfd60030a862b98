import { expect, test } from 'vitest';
import { isOtherSide, type Look, sightOf } from './document-scan.ts';

const width = 40;
const stripes = (bright: number, dark: number, shift = 0): Look => ({
  width,
  greys: Array.from({ length: width * 30 }, (_, at) => ((at + shift) % 4 < 2 ? bright : dark)),
});

test('a document is taken only while it lies still, in light, and sharp', () => {
  const page = stripes(220, 160);
  expect(sightOf(page, stripes(220, 160))).toBe('still');
  expect(sightOf(page, undefined)).toBe('moving');
  expect(sightOf(page, stripes(220, 160, 2))).toBe('moving');
  expect(sightOf(stripes(40, 10), stripes(40, 10))).toBe('dark');
  expect(sightOf(stripes(190, 188), stripes(190, 188))).toBe('blurred');
});

test('the back is not taken until the document was turned over', () => {
  const front = stripes(220, 160);
  expect([isOtherSide(front, undefined), isOtherSide(stripes(221, 161), front), isOtherSide(stripes(150, 90), front)]).toEqual([
    true,
    false,
    true,
  ]);
});
