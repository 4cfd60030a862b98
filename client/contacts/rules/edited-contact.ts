// What a save sends of the contact in the editor.
import type { Contact, StoredContact } from './contact.ts';

/** What the editor's form holds. */
export type ContactFields = Omit<
  Contact,
  | 'name'
  | 'email'
  | 'secondaryEmail'
  | 'mobilePhone'
  | 'businessPhone'
  | 'homePhone'
  | 'marketingOptIn'
  | 'communicationPreferences'
  | 'consentRecordedAt'
>;

/** The name that a card, its mailbox and its signature are saved with. Many cards from elsewhere hold a whole name alone. */
const contactDisplayName = (firstName: string, lastName: string, stored = ''): string =>
  [firstName.trim(), lastName.trim()].filter(Boolean).join(' ') || stored.trim() || 'Contact';

/** Kept by the server for itself. */
const BOOKKEEPING = ['id', 'mailboxStatus', 'source', 'profileId', 'updatedAt'];
/** Left in the record they would bring back an address or number that was deleted from its list. */
const SINGLE = ['email', 'secondaryEmail', 'mobilePhone', 'businessPhone', 'homePhone'];

/** The stored record with the form laid over it; what the form does not show stays. */
export function editedContact(stored: Partial<StoredContact> | undefined, fields: ContactFields): ContactFields & { name: string } {
  const kept = Object.fromEntries(Object.entries(stored ?? {}).filter(([field]) => ![...BOOKKEEPING, ...SINGLE].includes(field)));
  return { ...kept, ...fields, name: contactDisplayName(fields.firstName, fields.lastName, stored?.name) };
}
