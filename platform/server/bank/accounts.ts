// The bank's accounts, and what a member sees of them.
import { accountNumber, accountRef, statementsOf } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankAccount, BankView, Fee } from '#bank/rules/records.ts';
import { type Database, row, rows, run } from '../base/database.ts';
import type { Person } from '../base/sessions.ts';
import { bookings, ledgerAccounts } from './book.ts';

export const BUILDING = { number: '07', name: 'HOLVANT Hall' };

export const bankTables = [
  `create table bank_accounts (
     id text primary key, number text not null unique, holder text not null references people, type text not null,
     currency text not null, status text not null default 'active' check (status in ('active', 'blocked')), opened_at integer not null);
   create index bank_accounts_of_holder on bank_accounts (holder);
   create table bank_bookings (
     booking integer primary key autoincrement, date text not null, text text not null, reference text not null,
     debit text not null, credit text not null check (credit <> debit), amount integer not null check (amount > 0),
     currency text not null, booked_by text not null, booked_at integer not null);
   create index bank_bookings_debit on bank_bookings (debit);
   create index bank_bookings_credit on bank_bookings (credit);
   create table bank_fees (kind text primary key, label text not null, fixed text not null, bps text not null);
   insert into bank_fees values ('exchange', 'Currency exchange', '0.50', '10'), ('transfer', 'Transfers', '0.00', '0');`,
  `alter table bank_bookings add column reverses integer references bank_bookings;
   create unique index bank_bookings_reversed on bank_bookings (reverses);
   alter table bank_accounts add column holder_name text not null default '';
   create table bank_holdings (
     key text primary key, name text not null, kind text not null, currency text not null, note text not null, opened_at integer not null);`,
];

export interface Account {
  id: string;
  number: string;
  holder: string;
  type: string;
  currency: string;
  status: 'active' | 'blocked';
  opened_at: number;
  /** What the bank's staff wrote, else it is the holder's own name. */
  holder_name: string;
}

const FIRST_NUMBER = 100_000;

type Wanted = Pick<Account, 'holder' | 'type' | 'currency'> & Partial<Pick<Account, 'holder_name'>>;

export function openAccount(database: Database, account: Wanted, openedAt = Date.now()): Account {
  const { count } = row<{ count: number }>(database, 'select count(*) as count from bank_accounts')!;
  const number = accountNumber(BUILDING.number, FIRST_NUMBER + count + 1);
  const opened: Account = { id: crypto.randomUUID(), number, holder_name: '', ...account, status: 'active', opened_at: openedAt };
  const { id, holder, type, currency, holder_name } = opened;
  run(
    database,
    'insert into bank_accounts (id, number, holder, type, currency, opened_at, holder_name) values (?, ?, ?, ?, ?, ?, ?)',
    id,
    number,
    holder,
    type,
    currency,
    openedAt,
    holder_name,
  );
  return opened;
}

export const accountOf = (database: Database, holder: string, id: string): Account | undefined =>
  row(database, 'select * from bank_accounts where id = ? and holder = ?', id, holder);

/** Where money goes that is sent to an account's number or to a member's address. */
export function receivingAccount(database: Database, to: string, currency: string): Account | undefined {
  const key = to.replace(/[\s-]/g, '');
  return (
    row(database, `select * from bank_accounts where replace(number, '-', '') = ?`, key) ??
    row(
      database,
      `select bank_accounts.* from bank_accounts join people on people.id = holder
       where email = ? and currency = ? and status = 'active' order by opened_at, number`,
      to,
      currency,
    )
  );
}

export function shownAccount(account: Account, holder: Pick<Person, 'name' | 'email'>, minor: number): BankAccount {
  const { id, number, type, currency, status, opened_at, holder_name } = account;
  const holding = { holderName: holder_name || holder.name, holderEmail: holder.email, openedAt: new Date(opened_at).toISOString() };
  const balance = fmt(minor);
  return { id, number, type, currency, status, ...holding, balance, balanceText: `${currency} ${balance}` };
}

/** What the bank shows a member: all that is theirs, and nothing else. */
export function memberView(database: Database, { id: holder, name, email }: Person): BankView {
  const own = rows<Account>(database, 'select * from bank_accounts where holder = ? order by opened_at, number', holder);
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
