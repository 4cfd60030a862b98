// The bank's book and its accounts. Every booking has two sides, so the book balances; an account's balance is what the book says.
import { accountNumber, accountRef, type Booking, dayOf, type Entry, statementsOf } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankAccount, BankView, Fee } from '#bank/rules/records.ts';
import { type Database, row, rows, run } from '../base/database.ts';
import type { Person } from '../base/sessions.ts';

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
];

/** The bank's own side of a booking. */
export const LEDGER = {
  'gl:opening': 'Opening balances',
  'gl:cash': 'Cash & deposits',
  'gl:cards': 'Card payments',
  'gl:outside': 'Payments with other banks',
  'gl:exchange': 'Currency exchange',
  'gl:xchg': 'ZUNT XCHG trading wallets',
  'gl:fees': 'Fees & charges',
};

export interface Account {
  id: string;
  number: string;
  holder: string;
  type: string;
  currency: string;
  status: 'active' | 'blocked';
  opened_at: number;
}

const FIRST_NUMBER = 100_000;

export function openAccount(database: Database, account: Pick<Account, 'holder' | 'type' | 'currency'>, openedAt = Date.now()): Account {
  const { count } = row<{ count: number }>(database, 'select count(*) as count from bank_accounts')!;
  const number = accountNumber(BUILDING.number, FIRST_NUMBER + count + 1);
  const opened: Account = { id: crypto.randomUUID(), number, ...account, status: 'active', opened_at: openedAt };
  const { id, holder, type, currency, status } = opened;
  run(database, 'insert into bank_accounts values (?, ?, ?, ?, ?, ?, ?)', id, number, holder, type, currency, status, openedAt);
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

export function balanceOf(database: Database, id: string): number {
  const ref = accountRef(id);
  const { balance } = row<{ balance: number }>(
    database,
    `select coalesce((select sum(amount) from bank_bookings where credit = ?), 0)
          - coalesce((select sum(amount) from bank_bookings where debit = ?), 0) as balance`,
    ref,
    ref,
  )!;
  return balance;
}

/** Writes a booking and gives its number. */
export function enter(database: Database, bookedBy: string, entry: Entry, at = Date.now()): number {
  const { date = dayOf(new Date(at)), text, reference = '', debit, credit, amount, currency } = entry;
  const { booking } = row<{ booking: number }>(
    database,
    `insert into bank_bookings (date, text, reference, debit, credit, amount, currency, booked_by, booked_at)
     values (?, ?, ?, ?, ?, ?, ?, ?, ?) returning booking`,
    date,
    text,
    reference,
    debit,
    credit,
    amount,
    currency,
    bookedBy,
    at,
  )!;
  return booking;
}

/** What the bank shows a member: all that is theirs, and nothing else. */
export function memberView(database: Database, { id: holder, name, email }: Person): BankView {
  const own = rows<Account>(database, 'select * from bank_accounts where holder = ? order by opened_at, number', holder);
  const refs = JSON.stringify(own.map(({ id }) => accountRef(id)));
  const bookings = rows<Omit<Booking, 'id'>>(
    database,
    `select booking, date, text, reference, debit, credit, amount, currency from bank_bookings
     where booking in (select booking from bank_bookings where debit in (select value from json_each(?1))
                       union select booking from bank_bookings where credit in (select value from json_each(?1)))
     order by booking`,
    refs,
  );
  const names = new Map<string, string>(Object.entries(LEDGER));
  const nameOf = (ref: string): string => {
    const known = names.get(ref) ?? row<Account>(database, 'select number from bank_accounts where id = ?', ref.slice(4))?.number ?? ref;
    names.set(ref, known);
    return known;
  };
  const statements = statementsOf(
    bookings.map((booking) => ({ ...booking, id: String(booking.booking) })),
    own.map(({ id }) => id),
    nameOf,
  );
  return {
    building: BUILDING,
    user: { username: email, name, since: own[0] ? new Date(own[0].opened_at).toISOString() : '', addresses: [email] },
    accounts: own.map(({ id, number, type, currency, status, opened_at }): BankAccount => {
      const balance = fmt(statements.get(id)!.balance);
      const holding = { holderName: name, holderEmail: email, openedAt: new Date(opened_at).toISOString() };
      return { id, number, type, currency, status, ...holding, balance, balanceText: `${currency} ${balance}` };
    }),
    statements: Object.fromEntries([...statements].map(([id, { rows: lines }]) => [id, lines])),
    fees: rows<Fee>(database, 'select kind, label, fixed, bps from bank_fees order by kind'),
  };
}
