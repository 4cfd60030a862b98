import { expect, test } from 'vitest';
import { foundByName, kindOf, ownNewestFirst } from './cloud-files.ts';
import { withAnswer } from './in-place.ts';
import { deviceLanguage, languageFor } from './languages.ts';
import { isTall, mostHeight, textPercent } from './sizes.ts';

test('finds the device’s language by its first part, English when it is not offered', () => {
  const found = ['de-AT', 'pt-BR', 'zh-TW', 'fil', 'eo', ''].map((tag) => deviceLanguage(tag).name);
  expect(found).toEqual(['German', 'Portuguese', 'Chinese', 'Filipino', 'English', 'English']);
});

test('takes any name that can be a language’s', () => {
  expect(languageFor(' german ')).toEqual({ name: 'German', code: 'de-DE' });
  expect(languageFor('Basque')).toEqual({ name: 'Basque', code: '' });
  for (const name of ['B', 'x'.repeat(41), 'Basque 2', 'Basque.', '']) expect(languageFor(name), name).toBeUndefined();
});

test.each([
  ['I am not shure', 'I am not sure.'],
  ['I am not shure about it', 'I am not sure about it'],
  ['  I am not shure, I say', 'I am not sure, I say'],
  ['I am not shure\nAnna', 'I am not sure.\nAnna'],
  // Other words, or one that was still being written.
  ['I am not shurely', undefined],
  ["I'm not shure", undefined],
  ['', undefined],
])('an answer to "I am not shure" makes %j in the box into %j', (now, after) =>
  expect(withAnswer(now, 'I am not shure', 'I am not sure.')).toBe(after),
);

test('holds the text size in its steps and the writing box in its conversation', () => {
  expect([37, 163, 112, 'abc', 2, null, '125'].map(textPercent)).toEqual([80, 160, 110, 100, 100, 100, 125]);
  expect([mostHeight(150), mostHeight(1000)]).toEqual([96, 450]);
  expect([60, 61].map((words) => isTall(words, { line: 24, padding: 24 }))).toEqual([false, true]);
});

test('finds the mailbox’s own documents by name, the newest first, and tells what they are', () => {
  const document = (fileName: string, createdAt?: string, ownerProfileId = 'anna') =>
    ({ id: fileName, fileName, createdAt, ownerProfileId, repository: 'private' }) as const;
  const own = ownNewestFirst(
    [document('old', '2024'), document('Invoice-2024.pdf'), document('new', '2026'), document('x', '2027', 'jonas')],
    'anna',
  );
  expect(own.map(({ fileName }) => fileName)).toEqual(['new', 'old', 'Invoice-2024.pdf']);
  expect(foundByName(own, ' INV')).toHaveLength(1);
  expect(
    foundByName(
      Array.from({ length: 250 }, (_, at) => document(`${at}`)),
      '',
    ),
  ).toHaveLength(200);
  expect(['README', 'scan.tar.gz', '', 'x.'].map((fileName) => kindOf({ fileName }))).toEqual(['READM', 'GZ', 'FILE', 'FILE']);
});
