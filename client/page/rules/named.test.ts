import { expect, test } from 'vitest';
import { meantBy } from './named.ts';
import { searchable } from './searchable.ts';

test.each([
  ['anna berg', 0],
  ['jon', 2],
  ['marta', undefined],
])('whoever types “%s” and goes on means the only one of that name, or the only one found', (typed, at) => {
  const people = ['Anna Berg', 'Anna Berg Paper', 'Jonas', 'Marta', 'Marta'].map((name) => ({ name }));
  const found = people.filter(({ name }) => searchable(name).includes(typed));
  expect(meantBy(typed, found)).toBe(at === undefined ? undefined : people[at]);
});
