import { expect, test } from 'vitest';
import { placeOfWords, searchable } from './searchable.ts';

test.each([
  ['José', 'jose'],
  ['Jose\u0301', 'JOSE'],
  ['Straße', 'strasse'],
  ['O’Neill', "o'neill"],
  ['Łukasz Sørensen', 'lukasz sorensen'],
  ['ΟΔΟΣ', 'οδός'],
  ['Ёлка', 'елка'],
  ['が', 'か\u3099'],
  ['أَحْمَد', 'احمد'],
  ['علی', 'علي'],
  ['ज़रूरी', 'जरूरी'],
  ['１２３', '123'],
])('%j and %j are the same to a search', (one, other) => expect(searchable(one)).toBe(searchable(other)));

test('letters of other scripts keep the marks that make them others', () => {
  expect(searchable('が')).not.toBe(searchable('か'));
  expect(searchable('हिन्दी')).toBe('हिन्दी'.normalize('NFC'));
});

test.each([
  ['Straße 12', 'strasse', 'Straße'],
  ['Renée Müller', 'mull', 'Müll'],
  ['Rene\u0301e', 'rene', 'Rene\u0301'],
  ['plain', 'lai', 'lai'],
  ['Große', 's', 'ß'],
  ['none', 'x', undefined],
])('in %j the words %j stand at %j', (text, words, found) => {
  const place = placeOfWords(text, words);
  expect(place && text.slice(place.from, place.to)).toBe(found);
});
