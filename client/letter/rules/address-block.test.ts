import { expect, test } from 'vitest';
import type { StoredContact } from '#contacts/rules/contact.ts';
import { addressLines, letterRecipientAddressIncomplete } from './address-block.ts';

const contact = (fields: Partial<StoredContact>) =>
  ({ name: '', organization: '', jobTitle: '', street: '', city: '', region: '', postalCode: '', country: '', ...fields }) as StoredContact;

test.each([
  [{ city: 'Graz', postalCode: '8010' }, ['Graz, 8010']],
  [{ city: 'Graz', region: 'Styria', postalCode: '8010' }, ['Graz, Styria 8010']],
  [{ postalCode: '8010' }, ['8010']],
  [{ name: 'Ann', street: 'Ring 1', country: 'Austria' }, ['Ann', 'Ring 1', 'Austria']],
])('the lines of %j', (fields, lines) => expect(addressLines(contact(fields))).toEqual(lines));

test('an address without a country is incomplete', () =>
  expect(letterRecipientAddressIncomplete(contact({ street: 'a', city: 'b', postalCode: 'c' }))).toBe(true));
