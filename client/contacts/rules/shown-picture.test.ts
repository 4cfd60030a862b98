import { expect, test } from 'vitest';
import { shownPicture } from './shown-picture.ts';

test.each([
  ['/avatars/3.webp', true],
  ['data:image/png;base64,AAAA', true],
  ['data:image/svg+xml,<svg/>', false],
  ['https://elsewhere.example/read-by-anna.png', false],
  ['//elsewhere.example/a.png', false],
  ['/\\elsewhere.example/a.png', false],
  ['/\t/elsewhere.example/a.png', false],
  [undefined, false],
])('the picture %j is shown: %s', (address, isShown) => expect(shownPicture(address)).toBe(isShown ? address : ''));
