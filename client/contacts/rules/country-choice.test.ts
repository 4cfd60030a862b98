/*
 * Runs the picker's rules over the real country table with English names, so the expected lists
 * depend on that table and on the region names the platform supplies. Search, order, first country
 * and placement are called as plain functions, without a page.
 */
import { expect, test } from 'vitest';
import { ZUVEDIZUZ_COUNTRIES } from './countries.ts';
import { type CountryChoice, countryNames, found, ordered, placeBeside, regionOf, usualCountry } from './country-choice.ts';

const english = countryNames('en');
const choices: CountryChoice[] = ZUVEDIZUZ_COUNTRIES.map(({ code, dial }) => ({
  value: code,
  code,
  dial,
  name: english(code),
  english: english(code),
}));
const codes = (list: readonly CountryChoice[]): string => list.map(({ code }) => code).join(' ');

test('a search shows first what begins with the words, last what only holds them', () => {
  expect(found(choices, 'gu').map(({ name }) => name)).toEqual([
    ...['Guadeloupe', 'Guam', 'Guatemala', 'Guernsey', 'Guinea', 'Guinea-Bissau', 'Guyana'],
    ...['Equatorial Guinea', 'French Guiana', 'Papua New Guinea'],
    ...['Anguilla', 'Antigua & Barbuda', 'Nicaragua', 'Paraguay', 'Uruguay'],
  ]);
  expect(codes(found(choices, '+43'))).toBe('AT');
  const german = countryNames('de');
  const inGerman = choices.map((choice) => ({ ...choice, name: german(choice.code), dial: '' }));
  expect(found(inGerman, 'österr')[0]?.code).toBe('AT');
  // "Australien" begins with the query; "Österreich" matches only through its English name
  // "Austria", one rank lower.
  expect(found(inGerman, 'aust')[0]?.code).toBe('AU');
  // With each dial emptied above, digits have no calling code left to match.
  expect(found(inGerman, '43')).toEqual([]);
});

test.each([
  ['de-AT', {}, 'AT DE CH IT ES FR'],
  ['en-US', {}, 'US AT DE CH IT ES'],
  ['en', {}, 'AT DE CH IT ES FR'],
  ['zh-Hant-TW', {}, 'AT DE CH IT ES FR'],
  ['en', { ES: 3, AT: 1 }, 'ES AT DE CH IT FR'],
])('on top on a device in %s that chose %j: %s', (language, counts, most) =>
  expect(codes(ordered(choices, counts, regionOf(language)).most)).toBe(most),
);

test('a form begins with the country of the device, else with Austria', () =>
  expect(['en-GB', 'en', 'zh-Hant-TW'].map(usualCountry)).toEqual(['GB', 'AT', 'AT']));

test('the list stands where there is room, and never past the edge', () => {
  const screen = { width: 390, height: 844 };
  // Left is held at 390 - 320 - 8 = 62; the 696 pixels below the button are capped at 420.
  expect(placeBeside({ left: 300, top: 100, bottom: 136 }, screen)).toEqual({ left: 62, width: 320, maxHeight: 420, top: 140 });
  // Only 844 - 736 - 12 = 96 pixels remain below, so the list opens upward, with bottom 844 - 700
  // + 4 = 148.
  expect(placeBeside({ left: 4, top: 700, bottom: 736 }, screen)).toEqual({ left: 8, width: 320, maxHeight: 420, bottom: 148 });
});
