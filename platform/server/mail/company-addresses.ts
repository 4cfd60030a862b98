// A company's own address stays with the company: it is read in a mailbox of the company's owner, or held until they have one.
import { randomUUID } from 'node:crypto';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { servicesOf } from '../base/services.ts';
import { keepFormerAddress } from './former-addresses.ts';

declare module '../base/services.ts' {
  interface Services {
    /** The company that an address belongs to, by its name, and whose it is. */
    companyAt(email: string): { name: string; owner: string } | undefined;
  }
}
export const companyAt = (database: Database, email: string): { name: string; owner: string } | undefined =>
  servicesOf(database).companyAt?.(email);

/** The mailbox that an address was held for sends and receives with it from now on. */
export function linkHeldAddress(database: Database, email: string): void {
  const held = row<{ mailbox: string }>(database, 'select mailbox from held_addresses where email = ?', email);
  if (!held) return;
  run(database, 'delete from held_addresses where email = ?', email);
  run(database, 'insert into linked_addresses (id, mailbox, email, is_in_house) values (?, ?, ?, 1)', randomUUID(), held.mailbox, email);
}

/** A mailbox goes: what its companies are written to at is held as if they waited for it. */
export function holdCompanyAddresses(database: Database, mailbox: string): void {
  const linked = rows<{ email: string }>(database, 'select email from linked_addresses where mailbox = ? and is_in_house', mailbox);
  for (const { email } of linked) {
    if (!companyAt(database, email)) continue;
    run(database, 'delete from linked_addresses where mailbox = ? and email = ?', mailbox, email);
    run(database, 'insert into held_addresses values (?, ?)', email, mailbox);
  }
}

/** What is held for a mailbox that is gone passes to another one of the same owner as soon as there is any. */
export function passOnHeldAddresses(database: Database): void {
  const held = rows<{ email: string; owner: string | null }>(
    database,
    "select email, owner from held_addresses join mailboxes on id = mailbox where gone_at <> ''",
  );
  for (const { email, owner } of held) {
    const company = companyAt(database, email);
    const waiting = company?.owner ?? owner;
    const next = "select id from mailboxes where owner = ? and gone_at = '' order by is_team, rowid";
    const mailbox = waiting && row<{ id: string }>(database, next, waiting);
    if (mailbox) {
      run(database, 'update held_addresses set mailbox = ? where email = ?', mailbox.id, email);
      if (company) linkHeldAddress(database, email);
    } else if (!waiting) {
      run(database, 'delete from held_addresses where email = ?', email);
      keepFormerAddress(database, email, { organisation: '', person: null });
    }
  }
}
