import { expect, test } from 'vitest';
import { placesOf } from './spelling.ts';

test.each([
  ['teh, teh_ teh', 'teh', undefined, [10, 0]],
  ['teh Teh teh1 übteh', 'teh', undefined, [0]],
  ['teh and teh', 'teh', 11, [0]],
  ['teh x.example/teh me@teh.example teh.PDF #teh docs/teh teh-7 teh.', 'teh', undefined, [61, 0]],
  ['TEH', 'TEH', undefined, []],
  ['teh and teh', 'teh', 8, [0]],
  ['a+b a+bc', 'a+b', undefined, [0]],
])('in %j the word %j with the caret at %s is mended at %j', (text, word, caret, places) => {
  expect(placesOf(text, word, caret)).toEqual(places);
});
