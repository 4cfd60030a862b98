import { expect, test } from 'vitest';
import { matching, searchText } from './search-match.ts';

test('a record is found by one piece of its text, across neighbouring fields too', () => {
  const people = [
    { name: 'Jonas Weber', notes: ['Tower', ['Lease']] },
    { name: 'Marta', notes: undefined },
  ];
  const search = (query: string) => matching(people, query, ({ name, notes }) => [name, notes]).map(({ name }) => name);
  expect(search(' WEBER tower ')).toEqual(['Jonas Weber']);
  expect(search('weber lease')).toEqual([]);
  expect(search('  ')).toEqual([]);
  expect(search('ma')).toEqual(['Marta']);
});

test('no more are found than are shown', () => {
  const many = Array.from({ length: 20 }, (_, index) => ({ name: `Contact ${index}` }));
  expect(matching(many, 'contact', ({ name }) => name)).toHaveLength(12);
});

test('empty values leave no gaps', () => expect(searchText('A', '', null, ['B', [undefined, 0]])).toBe('a b 0'));
