// Whose mailboxes are whose. Every subsystem that keeps something for a mailbox asks here.
import { rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import type { Person } from '../base/sessions.ts';

interface MailboxRow {
  id: string;
  address: string;
  display_name: string;
  sender_address: string;
  domain: string;
  is_off: number;
}
export function mailboxesOf(platform: Platform, person: Pick<Person, 'id'>): MailboxRow[] {
  return rows(
    platform.database,
    'select mailboxes.* from mailboxes join mailbox_people on mailbox = id where person = ? order by mailboxes.rowid',
    person.id,
  );
}

/** The mailbox that a request names, when the person who asks may use it. */
export function requireMailbox(platform: Platform, person: Person, id: string | undefined): MailboxRow {
  return (
    mailboxesOf(platform, person).find((mailbox) => mailbox.id === id) ??
    refuse(403, 'This mailbox is not yours.', { code: 'PROFILE_FORBIDDEN' })
  );
}

/** A new mailbox and who reads it. */
export function addMailbox({ database }: Platform, id: string, address: string, name: string, ...people: string[]): void {
  run(
    database,
    'insert into mailboxes (id, address, display_name, sender_address, domain) values (?, ?, ?, ?, ?)',
    id,
    address,
    name,
    address,
    address.split('@')[1]!,
  );
  for (const person of people) run(database, 'insert into mailbox_people values (?, ?)', id, person);
}
