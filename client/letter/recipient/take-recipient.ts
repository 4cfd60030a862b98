import type { StoredContact } from '#contacts/rules/contact.ts';
import { bringDialogToFront } from '#windows/window-stack.ts';
import { $ } from '../dom.ts';
import { insertLetterRecipientAddress, selectLetterRecipient } from './recipient.ts';

/** The address book chose somebody for the letter. */
export function takeRecipient(contact: StoredContact): void {
  selectLetterRecipient(contact.id);
  insertLetterRecipientAddress();
  bringDialogToFront($('#letterCreatorDialog'));
}
