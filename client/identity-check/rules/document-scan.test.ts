import { expect, test } from 'vitest';
import { isOtherSide, type Look, sightOf } from './document-scan.ts';

const width = 120;
const height = 80;

/** A striped card on a table; without `card` the stripes are a room that fills the picture. */
const stripes = (bright: number, dark: number, { shift = 0, card = true, thumb = false } = {}): Look => ({
  width,
  shape: width / height,
  greys: Array.from({ length: width * height }, (_, at) => {
    const [x, y] = [at % width, Math.floor(at / width)];
    const isTable = card && (x < 16 || x >= width - 16 || y < 10 || y >= height - 10);
    if (thumb && x >= 50 && x < 70 && y >= 54) return 150;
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

test('a hand that holds a document may cover a part of its border', () => {
  const held = stripes(220, 160, { thumb: true });
  expect(sightOf(held, held)).toBe('still');
});

test('a room or a face before the camera is no document, however still and sharp', () => {
  const room = stripes(220, 160, { card: false });
  expect(sightOf(room, room)).toBe('away');
});

test('the back is not taken until the document was turned over, however the hand moves', () => {
  const front = stripes(220, 160);
  expect(isOtherSide(front, undefined)).toBe(true);
  expect(isOtherSide(stripes(220, 160, { shift: 2 }), front)).toBe(false);
  expect(isOtherSide(stripes(150, 90), front)).toBe(true);
});
