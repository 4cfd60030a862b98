// The mailbox that the page works as: every request about mail, chat, contacts, documents or letters carries it.
import type { Mailbox } from '#mail/rules/records.ts';
import { tellRooms } from './add-to-page.ts';
import { syncIxoActiveProfile } from './ixo-bridge.ts';
import { state } from './state.ts';

/** Works as another mailbox that the person chose, and has every room forget what belonged to the last one. */
export function chooseMailbox(mailbox: Mailbox): void {
  state.profile = mailbox.id;
  state.homeProfile = mailbox.id;
  syncIxoActiveProfile();
  tellRooms('mailboxChanged', mailbox);
}
