// The bank's accounts: who holds them, and how they are found.
import { accountNumber } from '#bank/rules/book.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { blockLaterOnes } from './customers/blocks.ts';

export const BUILDING = { number: '07', name: 'HOLVANT Hall' };

export const accountTables = [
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

/**
 * Who held an account, or gave one, may go: the account stays in the book. The tables are referred to by others, so only what they say of
 * these two columns is written anew.
 */
export const leavingTables = `
  pragma writable_schema = on;
  update sqlite_schema set sql = replace(sql, 'holder text not null references people', 'holder text references people on delete set null')
    where name = 'bank_accounts';
  update sqlite_schema set sql = replace(sql, 'sponsor text not null references people on delete cascade', 'sponsor text references people on delete set null')
    where name = 'bank_sponsorships';
  pragma writable_schema = reset;`;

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
  /** The address of whoever it is for, until they have registered; `holder` is the sponsor so long, who may not use it. */
  awaited: string;
}

const FIRST_NUMBER = 100_000;

type Wanted = Pick<Account, 'holder' | 'type' | 'currency'> & Partial<Pick<Account, 'holder_name' | 'awaited'>>;

export function openAccount(database: Database, account: Wanted, openedAt = Date.now()): Account {
  const { count } = row<{ count: number }>(database, 'select count(*) as count from bank_accounts')!;
  const number = accountNumber(BUILDING.number, FIRST_NUMBER + count + 1);
  const opened: Account = {
    id: crypto.randomUUID(),
    number,
    holder_name: '',
    awaited: '',
    ...account,
    status: 'active',
    opened_at: openedAt,
  };
  const { id, holder, type, currency, holder_name, awaited } = opened;
  run(
    database,
    'insert into bank_accounts (id, number, holder, type, currency, opened_at, holder_name, awaited) values (?, ?, ?, ?, ?, ?, ?, ?)',
    id,
    number,
    holder,
    type,
    currency,
    openedAt,
    holder_name,
    awaited,
  );
  blockLaterOnes(database, holder);
  return accountById(database, id)!;
}

/** Its holder has left. Nothing more comes or goes, and its number is never given again. */
const IS_OPEN = `(holder is not null or awaited <> '')`;
export const isClosed = (database: Database, id: string): boolean =>
  !!row(database, `select 1 from bank_accounts where id = ? and not ${IS_OPEN}`, id);

/** Whoever goes has nothing on them any more. What they gave to somebody who is still to come stays a gift. */
export const closeAccounts = (database: Database, holder: string): number =>
  run(database, `update bank_accounts set status = 'blocked' where holder = ? and awaited = ''`, holder);

/** Somebody else holds it from now on, with all that is on it. */
export const passAccount = (database: Database, id: string, holder: string): number =>
  run(database, 'update bank_accounts set holder = ? where id = ?', holder, id);

export const accountById = (database: Database, id: string): Account | undefined =>
  row(database, 'select * from bank_accounts where id = ?', id);

/** An account that this member may use, and pay from. */
export const accountOf = (database: Database, holder: string, id: string): Account | undefined =>
  row(database, `select * from bank_accounts where id = ? and holder = ? and awaited = ''`, id, holder);

/** The same, for something that is done with it now. */
export function ownActive(database: Database, holder: string, id: string, otherwise: string): Account {
  const account = accountOf(database, holder, id) ?? refuse(404, otherwise);
  return account.status === 'active' ? account : refuse(409, 'This account is blocked');
}

export const accountsOf = (database: Database, holder: string): Account[] =>
  rows(database, `select * from bank_accounts where holder = ? and awaited = '' order by opened_at, number`, holder);

export const allAccounts = (database: Database): Account[] =>
  rows(database, `select * from bank_accounts where ${IS_OPEN} order by opened_at, number`);

/** Where money goes that is sent to an account's number or to a member's address. */
export function receivingAccount(database: Database, to: string, currency: string): Account | undefined {
  const key = to.replace(/[\s-]/g, '');
  return (
    row(database, `select * from bank_accounts where replace(number, '-', '') = ? and ${IS_OPEN}`, key) ??
    row(
      database,
      `select * from bank_accounts where holder = ? and awaited = '' and currency = ? and status = 'active' order by opened_at, number`,
      memberBehind(database, to)?.id ?? '',
      currency,
    )
  );
}
