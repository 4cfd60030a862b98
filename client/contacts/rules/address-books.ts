// People of other address books, and what becomes of them here.
import { normalizeContact } from './contact.ts';
import { contactCount, type ImportAnalysis } from './import-analysis.ts';
import type { ImportInput } from './import-input.ts';

/** Somebody as the phone app tells of them. */
export interface PhonePerson {
  name?: { display?: string; given?: string; family?: string };
  organization?: { company?: string; jobTitle?: string };
  emails?: { address: string; type?: string }[];
  phones?: { number: string; type?: string }[];
}

const joined = (...names: (string | undefined)[]): string => names.filter(Boolean).join(' ');

export function fromPhone({ name = {}, organization = {}, emails = [], phones = [] }: PhonePerson): ImportInput {
  const { display, given, family } = name;
  const { company, jobTitle } = organization;
  return {
    name: display || joined(given, family) || company || 'Contact',
    firstName: given,
    lastName: family,
    organization: company,
    jobTitle,
    emails: emails.map(({ address, type }) => ({ label: type || 'home', value: address })),
    phones: phones.map(({ number, type }) => ({ label: type || 'mobile', value: number })),
  };
}

/** Somebody of the Mac's own address book. */
export const fromMac = (person: { firstName?: string; lastName?: string; organization?: string }): ImportInput => ({
  ...person,
  name: joined(person.firstName, person.lastName) || person.organization || 'Contact',
});

function isNamed(input: ImportInput): boolean {
  const { name, organization } = normalizeContact(input);
  return (name !== '' && name !== 'Contact') || organization !== '';
}

/** Who is added from another address book: only those who are new here and can be told from others. */
export function syncOutcome({ fresh, duplicatesExisting, duplicatesInBatch, invalid }: ImportAnalysis): {
  added: ImportInput[];
  words: string;
} {
  const added = fresh.filter(isNamed);
  const known = duplicatesExisting.length;
  const skipped = invalid.length + duplicatesInBatch.length + fresh.length - added.length;
  const words = [`${contactCount(added.length)} added`, known && `${known} already there`, skipped && `${skipped} skipped`];
  return { added, words: words.filter(Boolean).join(' · ') };
}

/** Which address books elsewhere a mailbox is connected with. */
export interface ContactSyncStatus {
  google?: { email: string; lastSyncedAt?: string };
}
export interface CloudContacts {
  contacts: ImportInput[];
}
