// Addresses of the house whose mailbox is gone. Mail goes on coming for them, so they stay with the organisation that had them, and with
// whoever signed in with them.
import { type Database, row, rows, run } from '../base/data/database.ts';

export const formerAddressTables = `create table former_addresses (email text primary key collate nocase, organisation text not null,
  person text references people on delete set null);`;

interface FormerAddress {
  /** Empty for one that only the platform's administrators give again. */
  organisation: string;
  /** Who signs in with it, as long as they do. */
  person: string | null;
}

export const formerAddress = (database: Database, email: string): FormerAddress | undefined =>
  row(database, 'select organisation, person from former_addresses where email = ?', email);

export const formerAddressesOf = (database: Database, person: string): string[] =>
  rows<{ email: string }>(database, 'select email from former_addresses where person = ?', person).map(({ email }) => email);

export function keepFormerAddress(database: Database, email: string, { organisation, person }: FormerAddress): void {
  if (email) run(database, 'insert or replace into former_addresses values (?, ?, ?)', email, organisation, person);
}
