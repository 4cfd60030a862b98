import type { Mailbox } from '#mail/rules/records.ts';
import { tellRooms } from '../add-to-page.ts';
import { actAs } from './person.ts';

/** Works as another mailbox that the person chose, and has every room forget what belonged to the last one. */
export function chooseMailbox(mailbox: Mailbox): void {
  actAs(mailbox.id, { chosen: true });
  tellRooms('mailboxChanged', mailbox);
}
