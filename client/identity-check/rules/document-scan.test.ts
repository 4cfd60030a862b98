import { expect, test } from 'vitest';
import { isOtherSide, type Look, sightOf } from './document-scan.ts';

const width = 60;
const height = 40;

/** A striped card on a table; without `card` the stripes are a room that fills the picture. */
const stripes = (bright: number, dark: number, { shift = 0, card = true } = {}): Look => ({
  width,
  shape: width / height,
  greys: Array.from({ length: width * height }, (_, at) => {
    const [x, y] = [at % width, Math.floor(at / width)];
    const isTable = card && (x < 8 || x >= width - 8 || y < 5 || y >= height - 5);
    return isTable ? 60 : (x + y + shift) % 4 < 2 ? bright : dark;
  }),
});

test('a document is taken only while it lies still, in light, and sharp', () => {
  const page = stripes(220, 160);
  expect(sightOf(page, stripes(220, 160))).toBe('still');
  expect(sightOf(page, undefined)).toBe('moving');
  expect(sightOf(page, stripes(220, 160, { shift: 2 }))).toBe('moving');
  expect(sightOf(stripes(40, 10), stripes(40, 10))).toBe('dark');
  expect(sightOf(stripes(190, 188), stripes(190, 188))).toBe('blurred');
});

test('a room or a face before the camera is no document, however still and sharp', () => {
  const room = stripes(220, 160, { card: false });
  expect(sightOf(room, room)).toBe('away');
});

test('the back is not taken until the document was turned over', () => {
  const front = stripes(220, 160);
  expect([isOtherSide(front, undefined), isOtherSide(stripes(221, 161), front), isOtherSide(stripes(150, 90), front)]).toEqual([
    true,
    false,
    true,
  ]);
});
