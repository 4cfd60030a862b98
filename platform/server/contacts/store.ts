// Each mailbox's address book, in which the members' mailboxes stand among the contacts.
import { createHash, randomUUID } from 'node:crypto';
import { cardRecord } from '#contacts/rules/card-changes.ts';
import { withStoredEntries } from '#contacts/rules/card-room.ts';
import {
  type Contact,
  knownPerson,
  type MailboxStatus,
  mergeContacts,
  normalizeContact,
  type StoredContact,
} from '#contacts/rules/contact.ts';
import { mailboxContactId, profileOfContact } from '#contacts/rules/contact-list.ts';
import { namedLikeMailbox } from '#contacts/rules/edited-contact.ts';
import { type Change, isSame } from '#page/rules/record-changes.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { kept } from '../base/data/kept.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { blockedMailboxes, mailboxById, memberList, nameOfMailbox, usedMailboxes } from '../mail/mailboxes.ts';
import { withCardChanges } from './card-changes.ts';
import { keepPhoto, leaveFace } from './faces.ts';

export const contactTables = [
  `create table contacts (id text primary key, mailbox text not null references mailboxes on delete cascade, record text not null);
   create index contacts_by_mailbox on contacts (mailbox);`,
  // What a mailbox's book says of a member, and which requests for new cards it has taken.
  `create table member_cards (mailbox text not null references mailboxes on delete cascade, member text not null references mailboxes on delete cascade, record text not null, primary key (mailbox, member));
   create table contact_requests (mailbox text not null references mailboxes on delete cascade, id text not null, primary key (mailbox, id));`,
];

interface CardRow {
  id: string;
  record: string;
}
interface Member {
  id: string;
  address: string;
  name: string;
  status: MailboxStatus;
  record?: string;
}

const NAMELESS = normalizeContact({}).name;
const inOrder = new Intl.Collator('de');
/** Where each contact stood the last time. Most of a book is in order then, and thousands of names need not be compared anew. */
const lastPlaces = new Map<string, Map<string, number>>();

export function contactsOf({ database }: Platform, mailbox: string): StoredContact[] {
  const cards = rows<CardRow>(database, 'select id, record from contacts where mailbox = ?', mailbox);
  const kept = cards.map(({ id, record }): StoredContact => ({ ...(JSON.parse(record) as Contact), id }));
  const all = [...kept, ...membersIn(database, mailbox).map(memberContact)];
  const places = lastPlaces.get(mailbox) ?? new Map<string, number>();
  const placeOf = ({ id }: StoredContact): number => places.get(id) ?? places.size;
  all.sort((one, other) => placeOf(one) - placeOf(other));
  all.sort((one, other) => inOrder.compare(one.name, other.name));
  lastPlaces.set(mailbox, new Map(all.map(({ id }, place) => [id, place])));
  return all;
}

/** How often each book was changed since this process began. */
const changesOf = new Map<string, number>();
/** Another database has other books, also in the same process. */
const names = new WeakMap<Database, string>();
function nameOf(database: Database): string {
  const name = names.get(database) ?? randomUUID().slice(0, 8);
  names.set(database, name);
  return name;
}
const bookChanged = (mailbox: string): void => void changesOf.set(mailbox, (changesOf.get(mailbox) ?? 0) + 1);

/** Names the present state of a book, of which the members' mailboxes are a part. What it says of them is changed like its contacts. */
export const bookVersion = ({ database }: Platform, mailbox: string): string =>
  `${nameOf(database)}-${changesOf.get(mailbox) ?? 0}-${membersOfHouse(database).mark}`;

/** The same in all books. */
const membersOfHouse = (database: Database): { members: readonly Member[]; mark: string } =>
  kept(database, 'members in address books', () => {
    const blocked = blockedMailboxes(database);
    const used = usedMailboxes(database);
    const members = memberList(database).map((member): Member => {
      const status = blocked.has(member.id) ? 'blocked' : used.has(member.id) ? 'active' : 'registered';
      return { ...member, status };
    });
    return { members, mark: createHash('sha256').update(JSON.stringify(members)).digest('base64url').slice(0, 12) };
  });

/** The members, each with what this book says of them. */
function membersIn(database: Database, mailbox: string): Member[] {
  const cards = new Map(
    rows<{ member: string; record: string }>(database, 'select member, record from member_cards where mailbox = ?', mailbox).map(
      ({ member, record }) => [member, record],
    ),
  );
  return membersOfHouse(database).members.map((member) => ({ ...member, record: cards.get(member.id) }));
}

function memberContact({ id, address, name, status, record }: Member): StoredContact {
  const card = record ? cardOfMember(record, name) : normalizeContact({ name, emails: [{ label: 'work', value: address }] });
  return { ...card, id: mailboxContactId(id), mailboxStatus: status };
}

function cardOfMember(record: string, name: string): Contact {
  const card = JSON.parse(record) as Contact;
  return card.name ? card : namedLikeMailbox(card, name);
}

/** Changes one contact to what a person typed: only there, where it is told what they changed. */
export function saveContact({ database }: Platform, mailbox: string, id: string, contact: unknown, changes?: readonly Change[]): void {
  inOneStep(database, () => {
    const kept = row<CardRow>(database, 'select id, record from contacts where id = ? and mailbox = ?', id, mailbox) ?? gone();
    const next = changes
      ? withCardChanges(JSON.parse(kept.record) as Contact, changes)
      : normalizeContact(contact as object, { allowConsent: true });
    run(database, 'update contacts set record = ? where id = ?', JSON.stringify(next), id);
  });
  bookChanged(mailbox);
}

/** Cards that name this one as somebody's team member name the one that stays, if any. */
function nameInstead(database: Database, mailbox: string, id: string, staying: string): void {
  for (const [table, own] of [
    ['contacts', 'id'],
    ['member_cards', "'directory:' || member"],
  ])
    run(
      database,
      `update ${table} set record = json_set(record, '$.teamMemberId', case when ${own} = ?1 then '' else ?1 end)
       where mailbox = ?2 and record ->> 'teamMemberId' = ?3`,
      staying,
      mailbox,
      id,
    );
}

/** `into` is the card that took in what this one said, which was `merged`. */
export function deleteContact(
  platform: Platform,
  mailbox: string,
  id: string,
  { into = '', merged }: { into?: string; merged?: unknown } = {},
): void {
  const { database } = platform;
  const kept = row<CardRow>(database, 'select id, record from contacts where id = ? and mailbox = ?', id, mailbox) ?? gone();
  if (merged && !isSame(cardRecord(JSON.parse(kept.record)), merged))
    refuse(409, 'Somebody else changed this card in the meantime.', { code: 'changed_meanwhile' });
  // Two people may make one card of the same two at once, each into the other.
  if (merged && into && !row(database, 'select id from contacts where id = ? and mailbox = ?', into, mailbox)) gone();
  run(database, 'delete from contacts where id = ?', id);
  nameInstead(database, mailbox, id, into);
  leaveFace(platform, mailbox, id, into);
  bookChanged(mailbox);
}

const gone = (): never => refuse(404, 'This contact is no longer in the address book.');

interface ContactImport {
  contacts: readonly unknown[];
  /** A person saves them by hand. */
  allowConsent: boolean;
  /** They are new cards, also where one of the same person is there. */
  asNew: boolean;
  /** What a person changed on the one card that is sent. */
  changes?: readonly Change[];
  /** Those that came with one of the contacts. */
  photos?: ReadonlyMap<unknown, Uint8Array>;
}

/** Takes contacts in. One that is there already is changed, unless new cards are wanted. */
export function importContacts(
  platform: Platform,
  mailbox: string,
  { contacts, allowConsent, asNew, changes, photos }: ContactImport,
): void {
  const { database } = platform;
  inOneStep(database, () => {
    const held = new Map<string, StoredContact>();
    // A member's own entry comes last, so it is the one that counts.
    const plainFirst = (one: StoredContact, other: StoredContact): number =>
      Number(!!profileOfContact(one)) - Number(!!profileOfContact(other));
    if (!asNew) for (const contact of contactsOf(platform, mailbox).sort(plainFirst)) held.set(knownPerson(contact), contact);
    for (const given of contacts) {
      const contact = normalizeContact(given as object, { allowConsent });
      const person = knownPerson(contact);
      const there = held.get(person);
      // A file or another address book knows only a part of somebody; a person who saves a card means all of it.
      const record = there && changes ? withCardChanges(there, changes) : there && !allowConsent ? mergedFrom(contact, there) : contact;
      const id = there?.id ?? randomUUID();
      keepCard(platform, mailbox, id, record);
      const photo = photos?.get(given);
      if (photo) keepPhoto(platform, mailbox, id, photo);
      if (!asNew) held.set(person, { ...record, id });
    }
  });
}

/** Takes a card that somebody passed on. True when the person was in the book already: their card takes only what it lacks. */
export function keepForwarded(platform: Platform, mailbox: string, given: object): boolean {
  const contact = normalizeContact(given);
  const person = knownPerson(contact);
  // An office has one address for all who work there.
  const there = contactsOf(platform, mailbox).find((one) => knownPerson(one) === person && mayBeOne(one.name, contact.name));
  keepCard(platform, mailbox, there?.id ?? randomUUID(), there ? mergeContacts(there, contact) : contact);
  return !!there;
}

const wordsIn = (name: string): string[] =>
  name
    .normalize()
    .toLowerCase()
    .match(/[\p{L}\p{M}]+/gu) ?? [];
const mayBeOne = (one: string, other: string): boolean => {
  if (one === NAMELESS || other === NAMELESS) return true;
  const [short, long] = [wordsIn(one), wordsIn(other)].sort((a, b) => a.length - b.length) as [string[], string[]];
  return short.every((word) => long.includes(word));
};

/** What came in, with what only the stored card says; consent stays that of the stored one. */
function mergedFrom(contact: Contact, stored: StoredContact): Contact {
  const { marketingOptIn, communicationPreferences, consentRecordedAt } = stored;
  const name = contact.name === NAMELESS ? stored.name : contact.name;
  const emails = withStoredEntries(contact.emails, stored.emails);
  const phones = withStoredEntries(contact.phones, stored.phones);
  const merged = normalizeContact({ ...mergeContacts(contact, stored), emails, phones });
  return { ...merged, name, marketingOptIn, communicationPreferences, consentRecordedAt };
}

export function keepCard({ database }: Platform, mailbox: string, id: string, record: Contact): void {
  const member = profileOfContact({ id });
  if (!member) run(database, 'insert or replace into contacts values (?, ?, ?)', id, mailbox, JSON.stringify(record));
  else {
    const isNamedSo = nameOfMailbox(database, member) === record.name;
    const text = JSON.stringify({ ...record, ...(isNamedSo && { name: '' }) });
    run(database, 'insert or replace into member_cards values (?, ?, ?)', mailbox, member, text);
  }
  bookChanged(mailbox);
}

/**
 * A member's mailbox is about to go. What others noted of them stays in their books, as a contact like any other, and is written to at the
 * address that is left.
 */
export function keepFormerMember({ database }: Platform, member: string): void {
  const address = mailboxById(database, member)?.address.toLowerCase();
  const name = nameOfMailbox(database, member) ?? '';
  const unnoted = cardRecord({ name, emails: [{ label: 'work', value: address }] });
  const isGone = ({ value }: Contact['emails'][number]): boolean => value.toLowerCase() === address;
  const cards = rows<{ mailbox: string; record: string }>(
    database,
    'select mailbox, record from member_cards where member = ? and mailbox <> member',
    member,
  );
  for (const { mailbox, record } of cards) {
    const card = cardOfMember(record, name);
    // Whoever was given a mailbox here, or saved as they were, stood there with nothing else.
    if (isSame(cardRecord({ ...card, firstName: '', lastName: '' }), unnoted)) continue;
    const emails = card.emails.toSorted((one, other) => Number(isGone(one)) - Number(isGone(other)));
    const id = randomUUID();
    const kept = normalizeContact({ ...card, emails }, { allowConsent: true });
    run(database, 'insert into contacts values (?, ?, ?)', id, mailbox, JSON.stringify(kept));
    nameInstead(database, mailbox, mailboxContactId(member), id);
    bookChanged(mailbox);
  }
  const naming = rows<{ mailbox: string }>(
    database,
    `select mailbox from contacts where record ->> 'teamMemberId' = ?1
     union select mailbox from member_cards where record ->> 'teamMemberId' = ?1`,
    mailboxContactId(member),
  );
  for (const { mailbox } of naming) {
    nameInstead(database, mailbox, mailboxContactId(member), '');
    bookChanged(mailbox);
  }
}

/** The cards in all books. */
export const countCards = (database: Database): number => row<{ count: number }>(database, 'select count(*) as count from contacts')!.count;
