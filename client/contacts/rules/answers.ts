import type { MemberAvatar } from '#messenger/rules/records.ts';
import { normalizeContact, type StoredContact } from './contact.ts';

/** A contact on its way: without what is empty, which is the most of it. */
export type SentContact = Partial<StoredContact> & { id: string };

export interface ContactsAnswer {
  /** Absent when the book is still the one that the asker knows. */
  contacts?: SentContact[];
  /** Names this state of the book, for whoever asks again. */
  version?: string;
  /** These are only the first of them, as many as were asked for. */
  more?: true;
}

const EMPTY = { ...normalizeContact({}), name: '' };

export const sentContact = (contact: StoredContact): SentContact =>
  Object.fromEntries(
    Object.entries(contact).filter(([, value]) => (Array.isArray(value) ? value.length > 0 : !!value)),
  ) as unknown as SentContact;

export const wholeContacts = (sent: readonly SentContact[] = []): StoredContact[] => sent.map((contact) => ({ ...EMPTY, ...contact }));

export interface FacesAnswer {
  /** By face key: `member:` and a profile, or `contact:` and a contact's id. */
  faces?: Record<string, string>;
  /** The faces of contacts by their addresses. */
  byAddress?: Record<string, string>;
  avatars?: readonly MemberAvatar[];
}

export interface Place {
  postalCode: string;
  city: string;
  region: string;
}

export interface FoundAddress {
  label: string;
  address?: string;
  city?: string;
  postalCode?: string;
  region?: string;
  countryCode?: string;
}
