import type { MemberAvatar } from '#messenger/rules/records.ts';
import type { StoredContact } from './contact.ts';

export interface ContactsAnswer {
  contacts?: StoredContact[];
}

export interface FacesAnswer {
  /** By face key: `member:` and a profile, or `contact:` and a contact's id. */
  faces?: Record<string, string>;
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
