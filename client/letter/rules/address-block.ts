// Whom a letter goes to, as it stands at its top.

import type { StoredContact } from '#contacts/rules/contact.ts';

/** Without any of these a letter does not arrive. */
const ADDRESS_FIELDS = ['street', 'city', 'postalCode', 'country'] as const;

type Address = Pick<StoredContact, 'name' | 'organization' | 'jobTitle' | 'street' | 'city' | 'region' | 'postalCode' | 'country'>;

export const letterRecipientAddressIncomplete = (contact: Address): boolean => ADDRESS_FIELDS.some((field) => !contact[field]);

const joined = (between: string, ...parts: string[]): string => parts.filter(Boolean).join(between);

export const addressLines = ({ name, organization, jobTitle, street, city, region, postalCode, country }: Address): string[] =>
  [name, organization, jobTitle, street, joined(', ', city, joined(' ', region, postalCode)), country].filter(Boolean);
