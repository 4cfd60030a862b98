import type { StoredContact } from '#contacts/rules/contact.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { $ } from '../dom.ts';
import { activeLetterPageBody, restoreLetterSelection } from '../writing/selection.ts';
import { insertLetterRecipientAddress, selectLetterRecipient } from './recipient.ts';

/** The address book chose somebody for the letter. */
export function takeRecipient(contact: StoredContact): void {
  selectLetterRecipient(contact.id);
  insertLetterRecipientAddress();
  bringDialogToFront($('#letterCreatorDialog'));
  // In the book behind it the next blank would choose them again.
  if (writesOn()) return;
  activeLetterPageBody().focus({ preventScroll: true });
  restoreLetterSelection();
}
