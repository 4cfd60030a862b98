// A contact as several windows change it. Its addresses, numbers and handles have no ids: they go by what they say.
import type { Conflict } from '#page/rules/record-changes.ts';
import { type Contact, type ContactTexts, LONGEST, normalizeContact } from './contact.ts';

type Listed = 'emails' | 'phones' | 'messengers';
type WithId<Entry> = Entry & { id: string };

/** What people write on a card. The rest follows from it, or is kept by the server. */
type CardRecord = ContactTexts & { name: string } & { [List in Listed]: WithId<Contact[List][number]>[] };

function withIds<Entry>(entries: readonly Entry[], sayingOf: (entry: Entry) => string): WithId<Entry>[] {
  const seen = new Map<string, number>();
  return entries.map((entry) => {
    const saying = sayingOf(entry);
    const count = (seen.get(saying) ?? 0) + 1;
    seen.set(saying, count);
    return { ...entry, id: count === 1 ? saying : `${saying} (${count})` };
  });
}

export function cardRecord(contact: object): CardRecord {
  const card = normalizeContact(contact);
  const texts = Object.fromEntries(Object.keys(LONGEST).map((field) => [field, card[field as keyof ContactTexts]]));
  return {
    ...(texts as unknown as ContactTexts),
    name: card.name,
    emails: withIds(card.emails, ({ value }) => value),
    phones: withIds(card.phones, ({ value }) => value),
    messengers: withIds(card.messengers, ({ handle }) => handle),
  };
}

const FIELD_NAMES: Readonly<Record<string, string>> = {
  prefix: 'Prefix',
  firstName: 'First name',
  middleName: 'Middle name',
  lastName: 'Last name',
  nickname: 'Nickname',
  teamMemberId: 'Private team member',
  divisionCategory: 'Division',
  organization: 'Organisation',
  jobTitle: 'Job title',
  department: 'Department',
  companyWebsite: 'Website',
  street: 'Street',
  city: 'City',
  region: 'Region',
  postalCode: 'Postal code',
  country: 'Country',
  birthday: 'Birthday',
  notes: 'Notes',
  emails: 'Email',
  phones: 'Phone',
  messengers: 'Messenger',
};

export const fieldName = (field: string): string => FIELD_NAMES[field] ?? field;

/** How a card's fields are told to somebody who has to choose between two versions. */
export const CARD_WORDS = {
  nameOf: ({ path: [field = '', entry] }: Conflict): string => [fieldName(field), entry].filter(Boolean).join(' '),
  say(value: unknown): string {
    if (typeof value !== 'object' || value === null) return String(value ?? '') || 'empty';
    const { label, service, value: saying, handle } = value as Record<string, string>;
    return `${saying ?? handle} (${label ?? service})`;
  },
};
