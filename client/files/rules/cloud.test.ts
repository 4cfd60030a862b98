import { expect, test } from 'vitest';
import {
  cloudKindLabel,
  cloudSize,
  foldersAbove,
  freeName,
  keptName,
  kindOf,
  type Listed,
  moveTargets,
  newFolderName,
  shownName,
  splitName,
} from './cloud-entry.ts';
import { cloudSorted } from './cloud-order.ts';
import { documentSize, sharedDocuments } from './filed-documents.ts';
import { atTheTop, correct, visit } from './visited.ts';

test.each([
  [0, '0 B'],
  [999, '999 B'],
  [1000, '1 KB'],
  [999_999, '1.000 KB'],
  [1_250_000, '1,3 MB'],
  [3_000_000_000, '3 GB'],
  [-5, '0 B'],
  [undefined, '0 B'],
])('%s bytes read %s', (bytes, text) => expect(cloudSize(bytes)).toBe(text));

test.each([
  ['a.tar.gz', '', 'GZ', 'GZ file'],
  ['archive.backup', '', 'FILE', 'File'],
  ['x.pdf', 'application/pdf', 'PDF', 'PDF document'],
  ['clip.mov', 'video/quicktime', 'MOV', 'MOV video'],
])('%s is %s %s', (name, contentType, kind, label) => {
  expect(kindOf(name)).toBe(kind);
  expect(cloudKindLabel({ kind: 'file', name, contentType })).toBe(label);
});

const file = (name: string, more: Partial<Listed> = {}): Listed => ({ kind: 'file', name, path: name, ...more });
const folder = (name: string, more: Partial<Listed> = {}): Listed => ({ ...file(name, more), kind: 'folder' });

test.each([
  ['name', [file('Zeta'), file('file 10'), folder('alpha'), file('file 2')], ['alpha', 'file 2', 'file 10', 'Zeta']],
  ['size', [folder('b'), file('small', { size: 2000 }), file('large', { size: 5e6 }), folder('a')], ['large', 'small', 'a', 'b']],
  ['kind', [file('a.PNG'), file('b.jpg'), folder('z')], ['z', 'b.jpg', 'a.PNG']],
  ['date', [file('none'), file('old', { modifiedAt: '2025' }), file('new', { modifiedAt: '2026' })], ['new', 'old', 'none']],
  ['tags', [file('a'), file('b', { tags: ['z'] }), file('c', { tags: ['x'] })], ['c', 'b', 'a']],
  ['constructor', [file('b'), file('a')], ['a', 'b']],
])('by %s', (sort, entries, names) => expect(cloudSorted(entries, sort).map(({ name }) => name)).toEqual(names));

test('names: new ones, shown ones, and those that other computers allow', () => {
  expect(newFolderName(['New folder', 'new folder 2'])).toBe('New folder 3');
  expect(freeName('a.tar.gz', (name) => name === 'a.tar.gz')).toBe('a.tar 2.gz');
  expect(['plan.final.pdf', '.profile', 'dot.'].map((name) => shownName(file(name), false))).toEqual(['plan.final', '.profile', 'dot.']);
  expect(['a/b\\c', '..', 'été'].map(keptName)).toEqual(['a_b_c', '_', 'été']);
  expect(splitName('Grundstücksverkehr final.pdf').join('')).toBe('Grundstücksverkehr final.pdf');
});

test('no folder moves into itself, and nothing to where it lies', () => {
  const places = ['', 'a', 'a/b', 'a/b/c', 'ab'];
  expect(moveTargets(places, [folder('b', { path: 'a/b' })])).toEqual(['', 'ab']);
  expect(moveTargets(places, [folder('a'), file('x')])).toEqual(['', 'ab']);
});

test('the way back keeps fifty places, and forgets those that were left', () => {
  let visited = atTheTop();
  for (let number = 0; number < 60; number += 1) visited = visit(visited, { place: 'browse', path: String(number) });
  expect([visited.visits.length, visited.at, visited.visits[0]!.path]).toEqual([50, 49, '10']);
  visited = visit({ ...visited, at: 47 }, { place: 'shared', path: '' });
  expect([visited.visits.length, visited.at]).toEqual([49, 48]);
  expect(correct(visited, 'moved').visits[48]!.path).toBe('moved');
  expect(foldersAbove('a/b/c')).toEqual(['', 'a', 'a/b']);
});

test('who sees which documents in Shared, and how large they are', () => {
  const shared = { fileName: '', repository: 'private', ownerProfileId: 'me' } as const;
  const documents = [
    { ...shared, id: 'theirs', ownerProfileId: 'other' },
    { ...shared, id: 'given', accessProfileIds: ['other'] },
    { ...shared, id: 'museum', repository: 'museum' },
    { ...shared, id: 'private', accessProfileIds: [] },
  ] as const;
  const seen = (isAdmin: boolean) =>
    sharedDocuments(
      documents.map((one) => ({ ...one, accessProfileIds: [...('accessProfileIds' in one ? one.accessProfileIds : [])] })),
      'me',
      isAdmin,
    ).map(({ id }) => id);
  expect(seen(false)).toEqual(['theirs', 'given', 'museum']);
  expect(seen(true)).toHaveLength(4);
  expect([1_500_000, 1_000_000, 200, 0].map(documentSize)).toEqual(['1.5 MB', '1000 KB', '1 KB', '']);
});
