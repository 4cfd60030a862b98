// What the list of thousands of contacts shows, finds and counts. What a search or a comparison needs is made ready once a list.
import { namedAs } from '#page/rules/named.ts';
import { searchable } from '#page/rules/searchable.ts';
import { contactIdentity, type MailboxStatus, type StoredContact } from './contact.ts';

/** Contacts of this kind are members' mailboxes, which the server lists among the others. */
const MAILBOX = 'directory:';

export const isMailboxContact = ({ id }: { id?: string }): boolean => !!id?.startsWith(MAILBOX);
/** The profile of the member whose mailbox this is; empty for any other contact. */
export const profileOfContact = ({ id = '' }: { id?: string }): string => (id.startsWith(MAILBOX) ? id.slice(MAILBOX.length) : '');
export const mailboxContactId = (profile: string): string => MAILBOX + profile;

export const CONTACT_STATUS_LABELS: Readonly<Record<MailboxStatus, string>> = {
  active: 'Active',
  registered: 'Registered, not used yet',
  blocked: 'Blocked',
};
export const statusOf = ({ mailboxStatus }: StoredContact): MailboxStatus =>
  mailboxStatus && mailboxStatus in CONTACT_STATUS_LABELS ? mailboxStatus : 'registered';

const phoneOf = ({ mobilePhone, businessPhone, homePhone }: StoredContact): string => mobilePhone || businessPhone || homePhone;

/** A contact's line in the list, in two parts. */
export function contactLine(contact: StoredContact): { title: string; detail: string } {
  const { name, nickname, organization, jobTitle, email } = contact;
  return {
    title: nickname ? `${nickname} (${name})` : name,
    detail: [organization, jobTitle, email, phoneOf(contact)].filter(Boolean).join(' · '),
  };
}

/** Finds the contacts of a list that hold a text, in the list's order. It may span two fields, such as a name and its firm. */
export function contactFinder<Listed extends StoredContact>(contacts: readonly Listed[]): (search: string) => readonly Listed[] {
  const texts = contacts.map((contact) => {
    const { nickname, name, organization, jobTitle, email } = contact;
    return searchable([nickname, name, organization, jobTitle, email, phoneOf(contact)].filter(Boolean).join(' '));
  });
  return (search) => {
    const wanted = searchable(search.trim());
    return wanted ? contacts.filter((_, index) => texts[index]!.includes(wanted)) : contacts;
  };
}

const MOST_MATCHES = 8;

/** The few contacts that a picker offers for what was typed. */
export function matchContacts<Listed extends StoredContact>(contacts: readonly Listed[], query: string): Listed[] {
  const wanted = searchable(query.trim());
  // A firm stands before those who work there.
  const matches = namedAs(query, contacts).slice(0, MOST_MATCHES);
  const named = new Set(matches);
  for (const contact of contacts) {
    if (matches.length === MOST_MATCHES) break;
    const { nickname, name, organization, email } = contact;
    if (!named.has(contact) && [nickname, name, organization, email].some((text) => searchable(text ?? '').includes(wanted)))
      matches.push(contact);
  }
  return matches;
}

/** Finds the other cards of somebody. Members' mailboxes are never anybody's double. */
export function duplicateFinder<Listed extends StoredContact>(contacts: readonly Listed[]): (contact: StoredContact) => Listed[] {
  const cards = new Map<string, Listed[]>();
  for (const contact of contacts) {
    if (isMailboxContact(contact)) continue;
    const identity = contactIdentity(contact);
    const same = cards.get(identity);
    if (same) same.push(contact);
    else cards.set(identity, [contact]);
  }
  return (contact) =>
    contact.id && !isMailboxContact(contact) ? (cards.get(contactIdentity(contact)) ?? []).filter(({ id }) => id !== contact.id) : [];
}

export const duplicateText = (count: number): string => (count === 1 ? '1 Duplicate Found' : `${count} Duplicates Found`);
