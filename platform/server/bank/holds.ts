// Money that is spoken for: it is still on its account, but nobody can spend it on something else. What it is held for says so by a name.
import { type Database, row, run } from '../base/data/database.ts';

export const holdTables = `
  create table bank_holds (held_for text primary key, account text not null references bank_accounts, amount integer not null, until integer);
  create index bank_holds_on_account on bank_holds (account);`;

/** What is held on an account. A hold that has an end lasts until then. */
export const heldOn = (database: Database, account: string, now = Date.now()): number =>
  row<{ held: number }>(
    database,
    'select coalesce(sum(amount), 0) as held from bank_holds where account = ? and (until is null or until > ?)',
    account,
    now,
  )!.held;

export const heldAs = (database: Database, heldFor: string): { account: string; amount: number } | undefined =>
  row(database, 'select account, amount from bank_holds where held_for = ?', heldFor);

/** Whoever holds money has looked whether it is there (`freeOn` of book.ts). Nothing held is no hold. */
export function hold(database: Database, heldFor: string, { account, amount, until }: { account: string; amount: number; until?: number }) {
  release(database, heldFor);
  if (amount) run(database, 'insert into bank_holds values (?, ?, ?, ?)', heldFor, account, amount, until ?? null);
}

export const release = (database: Database, heldFor: string): number => run(database, 'delete from bank_holds where held_for = ?', heldFor);
