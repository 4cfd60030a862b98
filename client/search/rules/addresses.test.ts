import { expect, test } from 'vitest';
import { answerPieces, hostOf, webAddress } from './addresses.ts';

test('marks of an answer lead to their results, and to nothing else', () => {
  const results = [
    { url: 'https://a.example/', title: 'A' },
    { url: 'http://b.example/', title: 'B' },
    { url: 'javascript:alert(1)', title: 'C' },
  ];
  expect(answerPieces('So it is [2], [7] and [0][3].', results)).toEqual([
    'So it is ',
    { mark: '2', title: 'B', address: 'http://b.example/' },
    ', ',
    '[7]',
    ' and ',
    '[0]',
    '[3]',
    '.',
  ]);
  expect([webAddress('data:text/html,a'), webAddress(3), hostOf('https://www.a.example/b'), hostOf('a b')]).toEqual([
    undefined,
    undefined,
    'a.example',
    '',
  ]);
});
