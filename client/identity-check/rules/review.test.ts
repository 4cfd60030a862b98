import { expect, test } from 'vitest';
import { kycItems } from './items.ts';
import { kycPlace, sanctionsText } from './review.ts';

test('documents are counted where there are several, and of a scan only the first picture leads', () => {
  const file = (ravav: number, contentType = 'image/jpeg') => ({ ravav, contentType, name: '' });
  const items = kycItems({ id: [file(0), file(1, 'application/pdf')], address: [file(0)], bio: 2 });
  expect(items.map(({ title, pdf, more }) => [title, pdf, more])).toEqual([
    ['Identity document · 1', false, false],
    ['Identity document · 2', true, false],
    ['Proof of address', false, false],
    ['Bio scan', false, false],
    ['Bio scan', false, true],
  ]);
});

test('a place without its accuracy is none, and one match is one', () => {
  expect(kycPlace({ latitude: 1, longitude: 2 }, String)).toBe('Location not recorded');
  expect(kycPlace({ latitude: 1, longitude: 2, accuracy: 3 }, String)).toBe('1, 2 (±3 m)');
  expect([0, 1, 2].map((hits) => sanctionsText({ screening: 'hit', hits }))).toEqual([
    '0 possible matches',
    '1 possible match',
    '2 possible matches',
  ]);
});
