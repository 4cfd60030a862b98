/*
 * Pins the table at 250 distinct codes; countries may share a calling code, so prefixes are
 * compared only among the distinct dials.
 */
import { expect, test } from 'vitest';
import { ZUVEDIZUZ_COUNTRIES } from './countries.ts';

test('every country stands once, and no calling code begins another, so a number tells its code', () => {
  const dials = [...new Set(ZUVEDIZUZ_COUNTRIES.map(({ dial }) => dial))];
  expect(new Set(ZUVEDIZUZ_COUNTRIES.map(({ code }) => code)).size).toBe(250);
  expect(ZUVEDIZUZ_COUNTRIES).toHaveLength(250);
  expect(dials.filter((dial) => dials.some((other) => other !== dial && other.startsWith(dial)))).toEqual([]);
});
