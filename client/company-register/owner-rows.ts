// The owners of an application, row by row: those whom it has, cards of the address book, and people who are registered here.
import type { CompanyHolder } from '#company/rules/records.ts';
import { onlyOne } from '#page/rules/named.ts';
import { newId } from '#page/rules/new-id.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { field, grid } from './fields.ts';
import { controlNamed, keptValue } from './form-values.ts';
import { contactRow } from './owner-picker.ts';
import { type ChosenOwner, contactFor, type IncubatorCard, ownerChoices, ownersNamed } from './rules/cards.ts';
import { plainNumber } from './rules/numbers.ts';
import { OWNER } from './rules/road.ts';

/** A row as a draft keeps it. */
export interface KeptOwner {
  id: string;
  /** Somebody of the address book; else what was typed, by field. */
  chosen?: ChosenOwner;
  typed?: Record<string, string>;
  shares: string;
}

/** What is sent of an owner who was added. */
type NewOwner = { id: string; name: string; shares: string } & (
  | Pick<ChosenOwner, 'contactId' | 'company' | 'kept'>
  | { contact: Record<string, unknown> & { phones: object[] } }
);

export interface OwnerRow {
  node: HTMLElement;
  kept(): KeptOwner;
  /** The owner whom the application has, with the shares of this row, or one to be added; nothing when the row says nothing. */
  owner(): CompanyHolder | NewOwner | undefined;
  /** The application has this owner now, as they stood here when `sent` was read from `kept`. What was written since goes on from there. */
  taken(holder: CompanyHolder, sent: KeptOwner): void;
}

export const savedRow = (cards: () => readonly IncubatorCard[], holder: CompanyHolder, remove: (row: Element) => void): OwnerRow =>
  cardRow(cards, { id: holder.id, chosen: { ...contactFor(cards(), holder), name: holder.name }, shares: holder.shares }, remove, holder);

export const emptyCard = (): KeptOwner => ({ id: newId(), chosen: { contactId: '', company: false, kept: '', name: '' }, shares: '' });
export const emptyPerson = (): KeptOwner => ({ id: newId(), typed: {}, shares: '' });

/** `saved` is the owner whom the application has in this row, as long as nobody else is chosen there. */
export function cardRow(
  cards: () => readonly IncubatorCard[],
  { id, chosen, shares }: KeptOwner,
  remove: (row: Element) => void,
  begun?: CompanyHolder,
): OwnerRow {
  let saved = begun;
  const node = contactRow(cards, { ...chosen, shares }, remove);
  const valueIn = (name: string): string => controlNamed(node, name)!.value;
  const other = newId();
  const choice = (): ChosenOwner => ({
    contactId: valueIn('holderContact'),
    company: valueIn('holderCompany') === '1',
    kept: valueIn('holderKept'),
    name: node.querySelector<HTMLInputElement>('.who')!.value,
  });
  let first = choice();
  // One whose card is gone is known by the name alone.
  const isSaved = ({ contactId, company, name }: ChosenOwner): boolean =>
    !!saved && contactId === first.contactId && company === first.company && (!!contactId || name === first.name);
  return {
    node,
    kept() {
      const now = choice();
      return { id: saved && !isSaved(now) ? other : id, chosen: now, shares: plainNumber(valueIn('holderShares')) };
    },
    owner() {
      const now = choice();
      const held = plainNumber(valueIn('holderShares'));
      if (saved && isSaved(now)) return { ...saved, shares: held };
      if (!now.contactId && !now.kept && !now.name.trim() && !held.trim()) return undefined;
      // Whoever typed a whole name may have gone on elsewhere than to the shares.
      const named = !now.contactId && onlyOne(ownersNamed(ownerChoices(cards()), now.name));
      return { id: saved ? other : id, ...now, ...(named && { contactId: named.id, company: named.company }), shares: held };
    },
    taken(holder, sent) {
      saved = holder;
      first = sent.chosen!;
    },
  };
}

/** Counts the owners who were registered here since the page began, so that each has fields of their own. */
let ownerNo = 0;

/** Somebody who is in no address book yet. */
export function newOwnerRow({ id, typed = {}, shares }: KeptOwner, remove: (row: Element) => void): OwnerRow {
  ownerNo += 1;
  const number = ownerNo;
  const definitions = OWNER(number);
  const nameOf = (key: string): string => key.slice(0, key.lastIndexOf('-'));
  const values: Record<string, string> = { ...typed, holderShares: shares };
  const removeButton = h(
    'button',
    { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': 'Remove owner', onclick: () => remove(node) },
    icon('i-x'),
  );
  let saved: CompanyHolder | undefined;
  let savedAs = '';
  const other = newId();
  const node = h(
    'fieldset',
    { class: 'xr-new-owner', 'aria-label': 'New owner' },
    grid(definitions.map((definition) => field(definition, values[nameOf(definition.key)]))),
    removeButton,
  );
  const read = (): Record<string, string> =>
    Object.fromEntries(
      definitions.map((definition) => [nameOf(definition.key), keptValue(definition, controlNamed(node, definition.key)!)]),
    );
  return {
    node,
    kept() {
      const { holderShares = '', ...texts } = read();
      if (saved && JSON.stringify(texts) === savedAs)
        return { id: saved.id, chosen: { contactId: '', company: false, kept: '', name: saved.name }, shares: holderShares };
      return { id: saved ? other : id, typed: texts, shares: holderShares };
    },
    taken(holder, sent) {
      saved = holder;
      savedAs = JSON.stringify(sent.typed);
    },
    owner() {
      const all = read();
      const { holderShares: held = '', ...texts } = all;
      if (saved && JSON.stringify(texts) === savedAs) return { ...saved, shares: held };
      if (!Object.values(all).some((text) => text.trim())) return undefined;
      const {
        holderName = '',
        holderEmail,
        holderStreet,
        holderPostalCode,
        holderCity,
        holderCountry,
        holderPhone,
        holderShares = '',
      } = all;
      const contact = {
        name: holderName,
        email: holderEmail,
        street: holderStreet,
        postalCode: holderPostalCode,
        city: holderCity,
        country: holderCountry,
        phones: holderPhone ? [{ label: 'mobile', value: holderPhone }] : [],
      };
      return { id: saved ? other : id, name: holderName, contact, shares: holderShares };
    },
  };
}
