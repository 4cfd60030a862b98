import { expect, test } from 'vitest';
import { contactFor, findCards, findChoices, type IncubatorCard, ownerChoices, ownerMeant, phoneOf } from './cards.ts';

const card = (id: string, name: string, organization = '', email = ''): IncubatorCard => ({
  ...{ id, name, organization, email, address: '', street: '', postalCode: '', city: '', country: '' },
  phones: ['+43 1', { value: '+43 2' }],
});
const CARDS = [
  card('self', 'Anna Berg', '', 'anna@zunt.example'),
  card('jonas', 'Jonas Weber', 'Weber Rail', 'jonas@weber.example'),
  card('firm', 'Quillmark Paper', 'Quillmark Paper', 'office@quillmark.example'),
];

test('each card offers its person and a company of another name; a company found by name stands before its person', () => {
  const choices = ownerChoices(CARDS);
  expect(choices.map(({ name }) => name)).toEqual(['Anna Berg · you', 'Jonas Weber', 'Weber Rail', 'Quillmark Paper']);
  expect(findChoices(choices, ' RAIL ').map(({ name }) => name)).toEqual(['Weber Rail', 'Jonas Weber']);
  const many = Array.from({ length: 60 }, (_, place) => card(String(place), `Owner ${place + 1}`));
  expect(findChoices(ownerChoices(many), 'owner').map(({ name }) => name)).toEqual(many.slice(0, 50).map(({ name }) => name));
  expect(findCards(CARDS, 'weber r').map(({ id }) => id)).toEqual(['jonas']);
  expect([phoneOf(CARDS[0]!, 0), phoneOf(CARDS[0]!, 1), phoneOf(CARDS[0]!, 2)]).toEqual(['+43 1', '+43 2', '']);
});

test.each([
  ['anna berg', 'self'],
  ['anna', undefined],
  ['jonas', 'jonas'],
])('of several owners “%s” names %s', (typed, id) => {
  const choices = ownerChoices([...CARDS, card('other', 'Anna Berg Paper')]);
  expect(ownerMeant(choices, typed)?.id).toBe(id);
});

test.each([
  ['a person', 'Jonas Weber', 'jonas@weber.example', { contactId: 'jonas', company: false, kept: '' }],
  ['the company of a card', 'Weber Rail', 'jonas@weber.example', { contactId: 'jonas', company: true, kept: '' }],
  ['somebody without an email', 'Weber Rail', '', { contactId: 'jonas', company: true, kept: '' }],
  ['another company with that email', 'Weber Holding', 'jonas@weber.example', { contactId: 'jonas', kept: 'o1', name: 'Weber Holding' }],
  ['nobody of the book', 'Weber Holding', '', { contactId: '', kept: '' }],
])('a saved owner is found again as %s', (_, name, email, found) =>
  expect(contactFor(CARDS, { id: 'o1', name, email })).toMatchObject(found),
);
