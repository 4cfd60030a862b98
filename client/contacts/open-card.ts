// Which card the editor holds. The list, the face and the duplicates follow it; late answers tell by it whether they are still wanted.

import type { StoredContact } from './rules/contact.ts';
import { state } from './state.ts';

/** A contact, or a new card. Each opening makes another one. */
export interface OpenCard {
  contact?: StoredContact;
  /** The mailbox in whose book it is. The client may work as another one by now. */
  profile: string;
  /** Where this tab keeps what is typed on it and not saved. */
  place: string;
  /** The mailbox that was made for it, while the card itself is not saved with it. */
  mailbox?: string;
}

let open: OpenCard | undefined;
const followers: ((card: OpenCard | undefined) => unknown)[] = [];

export const openCard = (): OpenCard | undefined => open;
/** The id of the open contact; empty for a new card, and when none is open. */
export const contactSelectedId = (): string => open?.contact?.id ?? '';

export function followCard(follower: (card: OpenCard | undefined) => unknown): void {
  followers.push(follower);
}

export function setOpenCard(card: OpenCard | undefined): void {
  open = card;
  state.editingContact = card?.contact && { ...card.contact };
  for (const follower of followers) follower(card);
}

/** The contact was changed elsewhere; the card stays the one that was opened. */
export function renewCard(contact: StoredContact): void {
  if (open) open.contact = contact;
  state.editingContact = { ...contact };
}
