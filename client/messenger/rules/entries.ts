// Whom a mailbox can write to, as one list: the members, its groups, and the people of its address book who are outside the platform.

import type { StoredContact } from '#contacts/rules/contact.ts';
import { wholePhone } from '#contacts/rules/phone-numbers.ts';
import { searchable } from '#page/rules/searchable.ts';
import { contactConversationKey, directConversationKey, groupConversationKey } from './conversations.ts';
import type { ChatEntry, DirectoryUser, MessageGroup } from './records.ts';

export interface People {
  members: readonly DirectoryUser[];
  /** Those who are gone, and with whom this mailbox has talked. */
  former: readonly DirectoryUser[];
  groups: readonly MessageGroup[];
  contacts: readonly StoredContact[];
  /** The pictures that this mailbox sees, by face key. */
  faces: Readonly<Record<string, string>>;
  /** The reader's. */
  language: string;
}

const MEMBER = 'directory:';

type Reached = Partial<Pick<StoredContact, 'mobilePhone' | 'phones' | 'businessPhone' | 'homePhone' | 'country'>>;

/** The first number that a contact has, whole, as digits with a plus. */
export function chatPhone({ mobilePhone, phones, businessPhone, homePhone, country = '' }: Reached, language: string): string {
  return wholePhone(mobilePhone || phones?.[0]?.value || businessPhone || homePhone || '', country, language).replace(/[^\d+]/g, '');
}

export function chatEntriesOf({ members, former, groups, contacts, faces, language }: People): ChatEntry[] {
  const byMember = new Map<string, StoredContact>();
  const byAddress = new Map<string, StoredContact>();
  for (const contact of contacts) {
    if (contact.id.startsWith(MEMBER)) byMember.set(contact.id.slice(MEMBER.length), contact);
    const address = contact.email?.toLowerCase();
    if (address && !byAddress.has(address)) byAddress.set(address, contact);
  }
  const memberAddresses = new Set(members.map(({ address }) => address.toLowerCase()).filter(Boolean));

  const memberEntries = members.map((member): ChatEntry => {
    const email = member.address.toLowerCase();
    const contact = byMember.get(member.id) ?? (email ? byAddress.get(email) : undefined);
    const faceKey = `member:${member.id}`;
    const own = member.face ?? '';
    return {
      key: directConversationKey(member.id),
      kind: 'member',
      profileId: member.id,
      name: member.name,
      nickname: contact?.nickname ?? '',
      detail: member.address,
      phone: contact ? chatPhone(contact, language) : '',
      email,
      own,
      faceKey,
      face: own || faces[faceKey] || '',
    };
  });

  const groupEntries = groups.map(
    ({ id, name, memberProfileIds }): ChatEntry => ({
      key: groupConversationKey(id),
      kind: 'group',
      name,
      nickname: '',
      detail: `${memberProfileIds?.length ?? 0} members`,
    }),
  );

  const formerEntries = former.map(
    ({ id, name }): ChatEntry => ({
      key: directConversationKey(id),
      kind: 'former',
      profileId: id,
      name,
      nickname: '',
      detail: 'No longer here',
    }),
  );

  const guestEntries = contacts.flatMap((contact): ChatEntry[] => {
    const email = contact.email?.toLowerCase() ?? '';
    const phone = chatPhone(contact, language);
    if (contact.id.startsWith(MEMBER) || (!email && !phone) || memberAddresses.has(email)) return [];
    const faceKey = `contact:${contact.id}`;
    const { id, name, nickname = '' } = contact;
    const detail = contact.email || phone;
    return [
      { key: contactConversationKey(id), kind: 'contact', name, nickname, detail, phone, email, faceKey, face: faces[faceKey] || '' },
    ];
  });
  return [...memberEntries, ...groupEntries, ...formerEntries, ...guestEntries];
}

/** As it is told apart by its end: it begins with the country's code, with noughts, or with neither. */
const digitsOf = (text: string): string => text.replace(/\D/g, '').replace(/^0+/, '');
const FEWEST_DIGITS = 3;

/** What an entry is found by. Entries are kept between the keystrokes of a search, and this with them. */
const searched = new WeakMap<ChatEntry, string>();

/** `needle` is `searchable`; an empty one finds everybody. */
export function chatEntryMatches(entry: ChatEntry, needle: string): boolean {
  let words = searched.get(entry);
  if (words === undefined) {
    words = searchable(`${entry.nickname}\n${entry.name}\n${entry.detail}`);
    searched.set(entry, words);
  }
  if (words.includes(needle)) return true;
  const digits = /^[\d\s+()/.-]+$/.test(needle) ? digitsOf(needle) : '';
  return digits.length >= FEWEST_DIGITS && !!entry.phone?.includes(digits);
}
