// Contacts as one vCard file, in the form that every address book reads.
import type { Contact, EmailLabel, PhoneLabel } from './contact.ts';

const VCARD_EMAIL_TYPES: Readonly<Record<EmailLabel, string>> = { home: 'INTERNET,HOME', work: 'INTERNET,WORK', other: 'INTERNET' };
export const VCARD_PHONE_TYPES: Readonly<Record<PhoneLabel, string>> = {
  mobile: 'CELL',
  home: 'HOME',
  work: 'WORK',
  main: 'WORK,VOICE',
  other: 'VOICE',
};

export const vcardEscape = (text = ''): string => text.replaceAll('\\', '\\\\').replaceAll('\n', '\\n').replace(/[,;]/g, '\\$&');

function vcard(contact: Partial<Contact>): string {
  const { firstName, lastName, name, organization, jobTitle, emails = [], phones = [], birthday, notes } = contact;
  const { street, city, region, postalCode, country } = contact;
  const given = (property: string, text?: string): string[] => (text ? [`${property}:${vcardEscape(text)}`] : []);
  const address = [street, city, region, postalCode, country];
  return [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${vcardEscape(lastName)};${vcardEscape(firstName)};;;`,
    `FN:${vcardEscape(name)}`,
    ...given('ORG', organization),
    ...given('TITLE', jobTitle),
    ...emails.flatMap(({ label, value }) => given(`EMAIL;TYPE=${VCARD_EMAIL_TYPES[label] ?? VCARD_EMAIL_TYPES.other}`, value)),
    ...phones.flatMap(({ label, value }) => given(`TEL;TYPE=${VCARD_PHONE_TYPES[label] ?? VCARD_PHONE_TYPES.other}`, value)),
    ...(address.some(Boolean) ? [`ADR;TYPE=HOME:;;${address.map(vcardEscape).join(';')}`] : []),
    ...given('BDAY', birthday),
    ...given('NOTE', notes),
    'END:VCARD',
  ].join('\r\n');
}

export const vcardFile = (contacts: readonly Partial<Contact>[]): string => contacts.map(vcard).join('\r\n');
