// What travels when a contact is passed on.
import type { ForwardedContact } from '#messenger/rules/records.ts';

export interface ForwardedContactCard {
  contact: ForwardedContact;
  /** The contact as a vCard. */
  vcard: string;
  /** A picture of the vCard for a phone's camera. Absent when the contact is too long for one. */
  qr?: string;
}

const joined = (separator: string, ...parts: (string | undefined)[]): string => parts.filter(Boolean).join(separator);

/** The card as text, line by line. */
export function cardLines(contact: ForwardedContact): string[] {
  const { name, jobTitle, organization, phones = [], emails = [], street, postalCode, city, region, country } = contact;
  const place = joined(', ', street, joined(' ', postalCode, city), region, country);
  return [name, joined(', ', jobTitle, organization), ...[...phones, ...emails].map(({ value }) => value), place].filter(Boolean);
}

export const vcardFileName = (name: string): string => `${name.replace(/[^\p{L}\p{M}\p{N} .'-]/gu, '').trim() || 'Contact'}.vcf`;
