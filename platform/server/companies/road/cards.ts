// The member's address book, as the register reads it and writes into it.
import { addressOf, type ContactsAnswer, type IncubatorCard, OWN_CARD } from '#company-register/rules/cards.ts';
import type { SentContact } from '#contacts/rules/answers.ts';
import { normalizeContact } from '#contacts/rules/contact.ts';
import { mailboxContactId } from '#contacts/rules/contact-list.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import { keptWhile } from '../../base/data/kept.ts';
import type { Person } from '../../base/people/sessions.ts';
import type { Platform } from '../../base/platform.ts';
import { sentBook } from '../../contacts/books.ts';
import { bookVersion, contactsOf, keepCard, keepForwarded } from '../../contacts/store.ts';
import { ownMailbox } from '../../mail/mailboxes.ts';
import type { Company } from '../store.ts';

/** Somebody as a form of the register tells of them. */
export interface Registered {
  name: string;
  organization?: string;
  email: string;
  street?: string;
  postalCode?: string;
  city?: string;
  country?: string;
  phones?: { label: string; value: string }[];
}

function cardOf(contact: SentContact, own: string): IncubatorCard {
  const { id, name = '', organization = '', email = '', street = '', postalCode = '', city = '', country = '', phones = [] } = contact;
  const place = { street, postalCode, city, country };
  return {
    ...{ id: id === own ? OWN_CARD : id, name, organization, email, address: addressOf(place), ...place },
    phones: phones.map(({ value }) => ({ value })),
  };
}

/** The member's own card first. */
export function cardsOf(platform: Platform, person: Person): IncubatorCard[] {
  const mailbox = ownMailbox(platform.database, person.id)?.id;
  if (!mailbox) return [];
  const cards = sentBook(platform, mailbox).contacts.map((contact) => cardOf(contact, mailboxContactId(mailbox)));
  return [...cards.filter(({ id }) => id === OWN_CARD), ...cards.filter(({ id }) => id !== OWN_CARD)];
}

/** The same as they are sent: of an address book of thousands only once. */
export function sentCards(platform: Platform, person: Person): Uint8Array<ArrayBuffer> {
  const mailbox = ownMailbox(platform.database, person.id)?.id ?? '';
  return keptWhile(platform.database, `register's cards of ${mailbox}`, mailbox && bookVersion(platform, mailbox), () =>
    new TextEncoder().encode(JSON.stringify({ contacts: cardsOf(platform, person) } satisfies ContactsAnswer)),
  );
}

/** The company was accepted with whatever it had changed: its card says so too, unless its owner has called it otherwise. */
export function followAcceptance(platform: Platform, { owner, kept }: Company): void {
  const { formation, data } = kept;
  const { issuer = '', email = '', street = '', postalCode = '', city = '', domicile = '' } = data;
  const mailbox = ownMailbox(platform.database, owner)?.id;
  const before = formation?.name;
  const card = mailbox && before && contactsOf(platform, mailbox).find(({ emails }) => emails.some(({ value }) => value === email));
  if (!card) return;
  const named = (text: string): string => (text === before ? issuer : text);
  const place = { street, postalCode, city, country: domicile && countryNames('en')(domicile) };
  const names = { name: named(card.name), firstName: named(card.firstName), lastName: named(card.lastName) };
  keepCard(platform, mailbox, card.id, normalizeContact({ ...card, ...names, organization: named(card.organization), ...place }));
}

/** Puts somebody into the member's address book. Who is there already keeps what their card says. */
export function addCard(platform: Platform, person: Person, { email, country = '', ...somebody }: Registered): void {
  const mailbox = ownMailbox(platform.database, person.id)?.id;
  if (!mailbox) return;
  const emails = email ? [{ label: 'work', value: email }] : [];
  keepForwarded(platform, mailbox, { ...somebody, country: country && countryNames('en')(country), emails });
}
