import { expect, test } from 'vitest';
import { byLetter, frequentPeople, groupName, letterFrom, letterOf } from './new-chat.ts';
import type { ChatEntry, ChatLatest } from './records.ts';

const person = (name: string): ChatEntry => ({ key: name, kind: 'member', name, nickname: '', detail: '' });

test.each([
  ['Élodie', 'E'],
  [' anna', 'A'],
  ['3 Towers', '#'],
  ['Żaneta', 'Z'],
  ['Ørsted', '#'],
  ['ßen', '#'],
  ['', '#'],
])('%j stands under %s', (name, letter) => expect(letterOf(name)).toBe(letter));

test('names stand in order, what begins with no letter last', () => {
  const groups = byLetter(['4You', 'bea', 'Ada', 'Émile', 'Eva', 'Bär'].map(person));
  expect(groups.map(({ letter, people }) => [letter, ...people.map(({ name }) => name)].join(' '))).toEqual([
    'A Ada',
    'B Bär bea',
    'E Émile Eva',
    '# 4You',
  ]);
});

test('calls count like messages, and the latest message decides between two', () => {
  const latest = Object.fromEntries(
    [
      ['a', 13, 1],
      ['b', 12, 2],
      ['c', 13, 3],
      ['d', 0, 4],
    ].map(([key, often, day]) => [key, { often, sentAt: `2026-05-0${day}T10:00:00Z` }]),
  ) as unknown as ChatLatest;
  const frequent = frequentPeople(['a', 'b', 'c', 'd'].map(person), latest, [{ key: 'b' }, { key: 'b' }]);
  expect(frequent.map(({ key }) => key)).toEqual(['b', 'c', 'a']);
});

test('a letter without names leads to the next one that has some', () => {
  expect([letterFrom('Q', ['A', 'T', 'Z']), letterFrom('#', ['A', 'T']), letterFrom('A', [])]).toEqual(['T', 'T', undefined]);
});

test.each([
  ['', ['Anna Alt', 'Ben  Berg'], 'Anna, Ben'],
  ['  Opening party ', ['Anna Alt'], 'Opening party'],
  ['', [' '], 'Group'],
  ['', Array.from({ length: 30 }, () => 'Maximilian Berg'), `${'Maximilian, '.repeat(6)}Maximili`],
])('a group named %j with %j is called %j', (typed, names, name) => {
  expect(groupName(typed, names.map(person))).toBe(name);
});
