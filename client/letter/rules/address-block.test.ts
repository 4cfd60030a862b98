import { expect, test } from 'vitest';
import type { StoredContact } from '#contacts/rules/contact.ts';
import { addressLines, letterRecipientAddressIncomplete, matchLetterContacts } from './address-block.ts';

const contact = (fields: Partial<StoredContact>) =>
  ({ name: '', organization: '', jobTitle: '', street: '', city: '', region: '', postalCode: '', country: '', ...fields }) as StoredContact;

test.each([
  [{ city: 'Graz', postalCode: '8010' }, ['Graz, 8010']],
  [{ city: 'Graz', region: 'Styria', postalCode: '8010' }, ['Graz, Styria 8010']],
  [{ postalCode: '8010' }, ['8010']],
  [{ name: 'Ann', street: 'Ring 1', country: 'Austria' }, ['Ann', 'Ring 1', 'Austria']],
])('the lines of %j', (fields, lines) => expect(addressLines(contact(fields))).toEqual(lines));

test('eight contacts at most match, in any of four fields and in any case', () => {
  const book = Array.from({ length: 12 }, (_, index) => contact({ id: String(index), organization: index % 2 ? 'Acme Ltd' : '' }));
  expect(matchLetterContacts(book, ' ').map(({ id }) => id)).toEqual(['0', '1', '2', '3', '4', '5', '6', '7']);
  expect(matchLetterContacts(book, 'ACME')).toHaveLength(6);
  expect(letterRecipientAddressIncomplete(contact({ street: 'a', city: 'b', postalCode: 'c' }))).toBe(true);
});
