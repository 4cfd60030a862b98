// What a save sends of the contact in the editor.
import { isSame } from '#page/rules/record-changes.ts';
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
export const contactDisplayName = (firstName: string, lastName: string, stored = ''): string =>
  [firstName.trim(), lastName.trim()].filter(Boolean).join(' ') || stored.trim() || 'Contact';

/** Kept by the server for itself. */
const BOOKKEEPING = ['id', 'mailboxStatus', 'source', 'profileId', 'updatedAt'];
/** Left in the record they would bring back an address or number that was deleted from its list. */
const SINGLE = ['email', 'secondaryEmail', 'mobilePhone', 'businessPhone', 'homePhone'];

/** What was changed in the form since it was opened. It may show a stored text in words of its own, which nobody has written. */
export function typedFields(opened: ContactFields, typed: ContactFields): Partial<ContactFields> {
  const names = Object.keys(typed) as (keyof ContactFields)[];
  return Object.fromEntries(names.filter((name) => !isSame(opened[name], typed[name])).map((name) => [name, typed[name]]));
}

/** The stored record with these fields laid over it; everything else stays. */
export function editedContact(
  stored: Partial<StoredContact> | undefined,
  fields: Partial<ContactFields>,
): Partial<Contact> & { name: string } {
  const kept: Partial<Contact> = Object.fromEntries(
    Object.entries(stored ?? {}).filter(([field]) => ![...BOOKKEEPING, ...SINGLE].includes(field)),
  );
  const edited = { ...kept, ...fields };
  return { ...edited, name: contactDisplayName(edited.firstName ?? '', edited.lastName ?? '', stored?.name) };
}
