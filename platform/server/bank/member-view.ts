// What the bank shows a member: all that is theirs, and nothing else.
import { accountRef, statementsOf } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankAccount, BankView, Fee } from '#bank/rules/records.ts';
import { type Database, row, rows } from '../base/database.ts';
import type { Person } from '../base/sessions.ts';
import { type Account, accountsOf, BUILDING } from './accounts.ts';
import { bookings } from './book.ts';
import { ledgerAccounts } from './ledger.ts';

export function shownAccount(account: Account, holder: Pick<Person, 'name' | 'email'>, minor: number): BankAccount {
  const { id, number, type, currency, status, opened_at, holder_name } = account;
  const holding = { holderName: holder_name || holder.name, holderEmail: holder.email, openedAt: new Date(opened_at).toISOString() };
  const balance = fmt(minor);
  return { id, number, type, currency, status, ...holding, balance, balanceText: `${currency} ${balance}` };
}

export function memberView(database: Database, { id: holder, name, email }: Person): BankView {
  const own = accountsOf(database, holder);
  const refs = own.map(({ id }) => accountRef(id));
  const theirs = bookings(
    database,
    `booking in (select booking from bank_bookings where debit in (select value from json_each(?1))
                 union select booking from bank_bookings where credit in (select value from json_each(?1)))`,
    JSON.stringify(refs),
  );
  const names = new Map(ledgerAccounts(database).map(({ ref, label }) => [ref, label]));
  const nameOf = (ref: string): string => {
    const known = names.get(ref) ?? row<Account>(database, 'select number from bank_accounts where id = ?', ref.slice(4))?.number ?? ref;
    names.set(ref, known);
    return known;
  };
  const statements = statementsOf(theirs, refs, nameOf);
  return {
    building: BUILDING,
    user: { username: email, name, since: own[0] ? new Date(own[0].opened_at).toISOString() : '', addresses: [email] },
    accounts: own.map((account) => shownAccount(account, { name, email }, statements.get(accountRef(account.id))!.balance)),
    statements: Object.fromEntries(own.map(({ id }) => [id, statements.get(accountRef(id))!.rows])),
    fees: rows<Fee>(database, 'select kind, label, fixed, bps from bank_fees order by kind'),
  };
}
