import { expect, test } from 'vitest';
import { roundOffset } from './header-menu.ts';

test.each([
  [0, 2000],
  [499, 2499],
  [500, 500],
  [2499, 2499],
  [2500, 500],
])('the row goes on from %i at %i', (offset, on) => expect(roundOffset(offset, 2000)).toBe(on));
