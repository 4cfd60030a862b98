import { expect, test } from 'vitest';
import { ownPath } from './own-path.ts';

test.each([
  ['/office?view=mail#top', '/office?view=mail#top'],
  ['//elsewhere.example/', undefined],
  ['/\\elsewhere.example/', undefined],
  ['/\t/elsewhere.example/', undefined],
  ['/.//elsewhere.example/', undefined],
  ['https://elsewhere.example/', undefined],
  ['javascript:alert(1)', undefined],
  ['', undefined],
  [null, undefined],
])('next %j leads to %j', (next, path) => expect(ownPath(next)).toBe(path));
