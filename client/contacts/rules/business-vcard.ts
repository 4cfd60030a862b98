// The card of the person who sends it: their name as it stands on the business card, the rest from their own contact.
import type { Contact } from './contact.ts';
import { VCARD_PHONE_TYPES, vcardEscape } from './vcard-writing.ts';

export function businessVcard(name: string, address: string, own: Partial<Contact> = {}): string {
  const words = name.split(' ');
  const family = words.length > 1 ? words.pop()! : '';
  const { organization, jobTitle, phones = [], companyWebsite } = own;
  const given = (property: string, text?: string): string[] => (text ? [`${property}:${vcardEscape(text)}`] : []);
  const lines = [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${vcardEscape(family)};${vcardEscape(words.join(' '))};;;`,
    `FN:${vcardEscape(name)}`,
    ...given('ORG', organization),
    ...given('TITLE', jobTitle),
    ...given('EMAIL;TYPE=INTERNET,WORK', address),
    ...phones.flatMap(({ label, value }) => given(`TEL;TYPE=${VCARD_PHONE_TYPES[label] ?? VCARD_PHONE_TYPES.other}`, value)),
    ...given('URL', companyWebsite),
    'END:VCARD',
  ];
  return lines.map((line) => `${line}\r\n`).join('');
}

/** What file names take of a card's name. */
export function cardFileName(name: string, extension: string): string {
  const kept = (name || 'Business card').replace(/[^\p{L}\p{N} .'-]/gu, '').trim();
  return `${kept || 'Business card'}.${extension}`;
}
