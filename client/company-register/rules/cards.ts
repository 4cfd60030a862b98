// People and companies of the member's address book, as the register needs them: to fill forms from, and to name owners.

import type { CompanyHolder } from '#company/rules/records.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import { meantBy, namedAs, namedFirst } from '#page/rules/named.ts';
import { searchable } from '#page/rules/searchable.ts';

export interface IncubatorCard {
  /** `self` is the member's own. */
  id: string;
  name: string;
  organization: string;
  email: string;
  /** On one line. */
  address: string;
  street: string;
  postalCode: string;
  city: string;
  /** A code, or a name as somebody wrote it. */
  country: string;
  phones: readonly (string | { value: string })[];
}

export interface ContactsAnswer {
  contacts: IncubatorCard[];
}

export const OWN_CARD = 'self';

export const phoneOf = ({ phones }: Pick<IncubatorCard, 'phones'>, place: number): string => {
  const phone = phones[place];
  return (typeof phone === 'object' ? phone.value : phone) ?? '';
};

/** An address on one line, its country in the given language. */
export function addressOf(
  { street, postalCode, city, country }: Pick<IncubatorCard, 'street' | 'postalCode' | 'city' | 'country'>,
  language = 'en',
): string {
  const name = /^[A-Z]{2}$/.test(country) ? countryNames(language)(country) : country;
  return [street, [postalCode, city].filter(Boolean).join(' '), name].filter(Boolean).join(', ');
}

const MOST_CARDS = 200;

/** The cards whose name, organisation or email holds what was typed. */
export function findCards(cards: readonly IncubatorCard[], typed: string): IncubatorCard[] {
  const wanted = searchable(typed.trim());
  const holds = ({ name, organization, email }: IncubatorCard): boolean =>
    [name, organization, email].some((text) => searchable(text).includes(wanted));
  return namedFirst(typed, cards.filter(holds)).slice(0, MOST_CARDS);
}

/** Who can own shares: somebody, or the company on their card. */
export interface OwnerChoice {
  id: string;
  company: boolean;
  name: string;
  /** What tells them from others of that name. */
  more: string[];
}

export const ownerChoices = (cards: readonly IncubatorCard[]): OwnerChoice[] =>
  cards.flatMap(({ id, name, organization, email, address }) => [
    { id, company: false, name: id === OWN_CARD ? `${name} · you` : name, more: [organization, email, address].filter(Boolean) },
    ...(organization && organization !== name
      ? [{ id, company: true, name: organization, more: ['Company', email, address].filter(Boolean) }]
      : []),
  ]);

const MOST_CHOICES = 50;

/** Those whose name holds what was typed, then those that hold it elsewhere. */
export function findChoices(choices: readonly OwnerChoice[], typed: string): OwnerChoice[] {
  const wanted = searchable(typed.trim());
  if (!wanted) return choices.slice(0, MOST_CHOICES);
  const named = choices.filter(({ name }) => searchable(name).includes(wanted));
  const others = choices.filter((choice) => !named.includes(choice) && choice.more.some((text) => searchable(text).includes(wanted)));
  return [...namedFirst(typed, named), ...others].slice(0, MOST_CHOICES);
}

/** By the names that people type: nobody writes the “you” behind their own. */
const asTyped = (choices: readonly OwnerChoice[]): OwnerChoice[] =>
  choices.map((choice) => ({ ...choice, name: choice.name.split(' · ')[0]! }));

/** Whom somebody means who types a name and goes on to the shares. */
export function ownerMeant(choices: readonly OwnerChoice[], typed: string): OwnerChoice | undefined {
  const wanted = searchable(typed.trim());
  return meantBy(typed, asTyped(choices.filter(({ name }) => searchable(name).includes(wanted))));
}

/** Those whose whole name was typed. */
export const ownersNamed = (choices: readonly OwnerChoice[], typed: string): OwnerChoice[] => namedAs(typed, asTyped(choices));

/** Which card an owner's row stands for. */
export interface ChosenOwner {
  contactId: string;
  company: boolean;
  /** A saved owner who keeps the name under which they were saved. */
  kept: string;
  name: string;
}

const NOBODY: ChosenOwner = { contactId: '', company: false, kept: '', name: '' };

/** The card that a saved owner came from: the person on it, or its company. */
export function contactFor(
  cards: readonly IncubatorCard[],
  { id, name, email }: Pick<CompanyHolder, 'id' | 'name' | 'email'>,
): ChosenOwner {
  const sameEmail = cards.filter((card) => !email || card.email === email);
  const person = sameEmail.find((card) => card.name === name);
  if (person) return { ...NOBODY, contactId: person.id };
  const company = sameEmail.find((card) => card.organization === name);
  if (company) return { ...NOBODY, contactId: company.id, company: true };
  return email && sameEmail[0] ? { contactId: sameEmail[0].id, company: false, kept: id, name } : NOBODY;
}
