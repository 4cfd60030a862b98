// What a save sends of the contact in the editor.
import { isSame } from '#page/rules/record-changes.ts';
import { type Contact, normalizeContact, type StoredContact } from './contact.ts';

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

/** What a card is called in one piece. Where there is nobody but a firm, that is the firm, also when it gets another name. */
export function wholeName(stored: Partial<Contact> = {}, edited: Partial<Contact>): string | undefined {
  const isFirm = !edited.firstName && !edited.lastName && stored.name === stored.organization;
  return (isFirm && edited.organization) || stored.name;
}

/** A card without a name of its own has that of its mailbox, whatever it is by now. Halves that don't make that name are none of it. */
export function namedLikeMailbox<Card extends Partial<Contact>>(card: Card, name: string): Card & { name: string } {
  const isSame = contactDisplayName(card.firstName ?? '', card.lastName ?? '') === name;
  return { ...card, name, ...(!isSame && { firstName: '', lastName: '' }) };
}

/** First and last name, where a card holds a whole name alone. Until somebody writes there it stays as it is. */
export function shownNames({ name = '', firstName = '', lastName = '', organization = '' }: Partial<Contact>): {
  firstName: string;
  lastName: string;
} {
  if (firstName || lastName || !name || name === 'Contact' || name === organization) return { firstName, lastName };
  const [family, given] = name.split(/(?<!\s)\s*,\s*/, 2);
  if (given) return { firstName: given, lastName: family! };
  const [, before = name, last = ''] = /^(.+?)(?<!\s)\s+(\S+)$/.exec(name) ?? [];
  return { firstName: before, lastName: last };
}

/** Kept by the server for itself. */
const BOOKKEEPING = ['id', 'mailboxStatus', 'source', 'profileId', 'updatedAt'];
/** Left in the record they would bring back an address or number that was deleted from its list. */
const SINGLE = ['email', 'secondaryEmail', 'mobilePhone', 'businessPhone', 'homePhone'];

const WHOLE_NAME = ['firstName', 'lastName'] as const;

/** What was changed in the form since it was opened. It may show a stored text in words of its own, which nobody has written. */
export function typedFields(opened: ContactFields, typed: ContactFields): Partial<ContactFields> {
  const names = Object.keys(typed) as (keyof ContactFields)[];
  const changed = new Set(names.filter((name) => !isSame(opened[name], typed[name])));
  // One half of a name that was only shown in two is no name.
  if (WHOLE_NAME.some((name) => changed.has(name))) for (const name of WHOLE_NAME) changed.add(name);
  return Object.fromEntries([...changed].map((name) => [name, typed[name]]));
}

/** What the card said where somebody wrote, by itself or when they began; of a changed name also the whole one. */
export function writtenOver(
  stored: Partial<StoredContact> | undefined,
  begun: Partial<Contact>,
  written: Partial<ContactFields>,
): Partial<Contact> {
  const card = { ...normalizeContact(stored), ...begun };
  const isWritten = (field: string): boolean => field in written || (field === 'name' && 'firstName' in written);
  return Object.fromEntries(Object.entries(card).filter(([field]) => isWritten(field)));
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
  const called = wholeName(stored, edited);
  // A name from elsewhere may say more than its two halves, such as a title.
  const isRenamed = WHOLE_NAME.some((name) => name in fields);
  const name = (!isRenamed && called) || contactDisplayName(edited.firstName ?? '', edited.lastName ?? '', called);
  return { ...edited, name };
}
