// The member's address book, as the register reads it and writes into it.
import { addressOf, type IncubatorCard, OWN_CARD } from '#company-register/rules/cards.ts';
import type { StoredContact } from '#contacts/rules/contact.ts';
import { mailboxContactId } from '#contacts/rules/contact-list.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import type { Platform } from '../../base/platform.ts';
import type { Person } from '../../base/sessions.ts';
import { contactsOf, keepForwarded } from '../../contacts/store.ts';
import { mailboxesOf } from '../../mail/mailboxes.ts';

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

function cardOf(contact: StoredContact, own: string): IncubatorCard {
  const { id, name, organization, email, street, postalCode, city, country, phones } = contact;
  const place = { street, postalCode, city, country };
  return {
    ...{ id: id === own ? OWN_CARD : id, name, organization, email, address: addressOf(place), ...place },
    phones: phones.map(({ value }) => ({ value })),
  };
}

/** The member's own card first. */
export function cardsOf(platform: Platform, person: Person): IncubatorCard[] {
  const mailbox = mailboxesOf(platform, person)[0]?.id;
  if (!mailbox) return [];
  const cards = contactsOf(platform, mailbox).map((contact) => cardOf(contact, mailboxContactId(mailbox)));
  return [...cards.filter(({ id }) => id === OWN_CARD), ...cards.filter(({ id }) => id !== OWN_CARD)];
}

/** Puts somebody into the member's address book. Who is there already keeps what their card says. */
export function addCard(platform: Platform, person: Person, { email, country = '', ...somebody }: Registered): void {
  const mailbox = mailboxesOf(platform, person)[0]?.id;
  if (!mailbox) return;
  const emails = email ? [{ label: 'work', value: email }] : [];
  keepForwarded(platform, mailbox, { ...somebody, country: country && countryNames('en')(country), emails });
}
