import { describe, expect, test } from 'vitest';
import { contactIdentity, mergeContacts, normalizeContact, usableContact } from './contact.ts';

const now = () => new Date('2026-05-04T10:00:00Z');

test('what somebody typed or another address book sent becomes one record', () => {
  const contact = normalizeContact({
    firstName: ' Ann ',
    lastName: 'Lee',
    emails: [{ label: 'Work', value: ' ANN@Firm.EXAMPLE ' }, 'bad', null],
    phones: [{ label: 'Fax', value: 'tel: 0664 12' }],
    messengers: ['@ann_lee', { handle: ' ' }],
    companyWebsite: 'WWW.Firm.EXAMPLE',
    address: [{ addressLine: ['Ring 1', 'Top 4'], city: 'Wien' }],
    updatedAt: 'yesterday',
  });
  expect(contact).toMatchObject({
    name: 'Ann Lee',
    emails: [{ label: 'work', value: 'ann@firm.example' }],
    email: 'ann@firm.example',
    phones: [{ label: 'mobile', value: ' 0664 12' }],
    messengers: [{ service: 'other', handle: '@ann_lee' }],
    companyWebsite: 'https://www.firm.example/',
    street: 'Ring 1',
    city: 'Wien',
  });
  expect(contact).not.toHaveProperty('updatedAt');
  expect(contactIdentity(contact)).toBe('ann@firm.example');
});

test('an empty record, or one of strange values, is a nameless contact that nobody can reach', () => {
  for (const input of [undefined, {}, { name: { toString: 1 }, emails: 'x', phones: [null, {}], address: 'Ring 1' }]) {
    const { name, email, phones, communicationPreferences, companyWebsite } = normalizeContact(input);
    expect([name, email, phones, communicationPreferences, companyWebsite]).toEqual(['Contact', '', [], [], '']);
    expect(contactIdentity(input ?? {})).toBe('contact|');
    expect(usableContact(input ?? {})).toBe(false);
  }
});

test.each([
  ['a name of blanks hides what stands behind it', { name: '  ', firstName: 'Ann' }, { name: '' }],
  ['older single fields count when the list gives nothing', { emails: ['bad'], email: 'A@b.example' }, { email: 'a@b.example' }],
  ['a mobile number that is there and empty hides the next', { mobilePhone: '', phone: '123456' }, { phones: [] }],
  [
    'a work number alone also stands for the mobile one',
    { phones: [{ label: 'work', value: '1' }] },
    { mobilePhone: '1', businessPhone: '1' },
  ],
  ['a list has eight entries at most', { emails: Array.from('abcdefghij', (name) => `${name}@x.example`) }, { emails: { length: 8 } }],
  ['a website that is none goes', { companyWebsite: 'to follow' }, { companyWebsite: '' }],
])('%s', (_, input, expected) => expect(normalizeContact(input)).toMatchObject(expected));

describe('consent', () => {
  const given = { marketingOptIn: 'yes', communicationPreferences: 'Email; sms, fax,email' };
  test('is kept where a person saves by hand, with its moment', () =>
    expect(normalizeContact(given, { allowConsent: true, now })).toMatchObject({
      marketingOptIn: true,
      communicationPreferences: ['email', 'sms'],
      consentRecordedAt: '2026-05-04T10:00:00.000Z',
    }));
  test('never comes in from elsewhere, nor with a merged card', () => {
    const none = { marketingOptIn: false, communicationPreferences: [], consentRecordedAt: '' };
    expect(normalizeContact(given)).toMatchObject(none);
    expect(mergeContacts({ name: 'Ann' }, given)).toMatchObject(none);
  });
});

test('a merge keeps the open card and adds what it lacks, once', () => {
  const merged = mergeContacts(
    { name: 'Ann Lee', phones: [{ label: 'home', value: '1' }], emails: [{ label: 'home', value: 'ann@x.example' }] },
    {
      name: 'Ann Marie Lee',
      city: 'Wien',
      phones: [
        { label: 'home', value: '1' },
        { label: 'mobile', value: '2' },
      ],
      emails: [{ label: 'work', value: 'ann@x.example' }],
    },
  );
  expect(merged).toMatchObject({
    name: 'Ann Lee',
    city: 'Wien',
    mobilePhone: '2',
    phones: [
      { label: 'home', value: '1' },
      { label: 'mobile', value: '2' },
    ],
    emails: [
      { label: 'home', value: 'ann@x.example' },
      { label: 'work', value: 'ann@x.example' },
    ],
  });
});

test('cards without address and number are doubles by name and firm, whatever their capitals', () => {
  expect(contactIdentity({ name: 'ANN Lee', organization: 'Firm' })).toBe(contactIdentity({ displayName: 'Ann Lee', org: 'FIRM' }));
  expect(contactIdentity({ phones: ['1 2'] })).not.toBe(contactIdentity({ phones: ['12'] }));
});
