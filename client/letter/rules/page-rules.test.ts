import { expect, test } from 'vitest';
import { readsRightToLeft } from './direction.ts';
import { countFitting, firstLineBelow, startOfCharacter } from './page-end.ts';
import { fittingZoom, nextZoom } from './zoom.ts';

/** Lines of ten characters, 20 high; a letter of `shown` has a box, any other takes no room. */
const lines = (text: string) => (position: number) =>
  text[position] === '.' ? undefined : { top: 20 * Math.floor(position / 10), bottom: 20 * Math.floor(position / 10) + 20 };

test.each([
  ['all lines fit', 'a'.repeat(30), 60.5, undefined],
  ['the third line does not', 'a'.repeat(30), 59, 20],
  ['not even the first one', 'a'.repeat(30), 19, 0],
  ['a blank without room ends the line before', `${'a'.repeat(19)}.${'a'.repeat(10)}`, 41, 20],
  ['and one at the start of the line stays above', `${'a'.repeat(20)}..${'a'.repeat(8)}`, 41, 22],
  ['nothing is seen from there on', `${'a'.repeat(20)}${'.'.repeat(10)}`, 41, undefined],
])('a paragraph is cut before its first line below the page: %s', (_, text, pageBottom, cut) =>
  expect(firstLineBelow(text.length, lines(text), pageBottom)?.position).toBe(cut),
);

test('a line is found from any letter of it, also from one larger than its neighbours', () => {
  const sizes = (position: number) => (position === 25 ? { top: 36, bottom: 64 } : lines('a'.repeat(30))(position));
  expect(firstLineBelow(30, sizes, 59)?.position).toBe(20);
});

test.each([
  ['ab👨‍👩‍👧cd', 5, 2],
  ['ab👨‍👩‍👧cd', 10, 10],
  [`${'a'.repeat(100)}e\u0301x`, 101, 100],
  ['abc', 1, 1],
])('what people see as one character of %j is not cut', (text, offset, start) => expect(startOfCharacter(text, offset)).toBe(start));

test('blocks fit while their last one ends within the room', () => {
  const blocks = [10, 40, 70].map((top) => ({ top, bottom: top + 20 }));
  expect([19, 20, 50, 80].map((room) => countFitting(blocks, room))).toEqual([0, 1, 2, 3]);
});

test.each([
  [400, 0.5],
  [1000, 1],
  [200, 0.3],
])('in a column %i wide the pages are shown at %d', (width, zoom) => expect(fittingZoom(width)).toBe(zoom));

test.each([
  [0.73, 0.8, 0.7],
  [0.5, 0.6, 0.5],
  [0.4, 0.5, 0.5],
  [1.5, 1.5, 1.25],
])('from %d a step leads in to %d and out to %d', (zoom, larger, smaller) =>
  expect([nextZoom(zoom, 1), nextZoom(zoom, -1)]).toEqual([larger, smaller]),
);

test.each([
  ['12. مرحبا hello', true],
  ['«שלום»', true],
  ['Hello مرحبا', false],
  ['12 – 14', undefined],
])('%j reads from the right: %s', (text, isRight) => expect(readsRightToLeft(text)).toBe(isRight));
