// An account's bookings as people read them, in parts: nobody looks at a hundred thousand lines at once.

import { accountRef } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { StatementPart } from '#bank/rules/records.ts';
import { readCents } from '#page/rules/amounts.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, row, rows, type Value } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import { ledgerAccounts } from './ledger.ts';

/** A list is read in blocks of so many rows, counted from its oldest. What comes with a view is its newest block, with one more where that is short. */
const BLOCK = 100;
const MOST = 2000;

export const lineTables = `
  drop table bank_lines;
  create table bank_lines (
    side text not null, currency text not null, place integer not null, booking integer not null references bank_bookings,
    change integer not null, balance integer not null, primary key (side, currency, place)) without rowid;
  insert into bank_lines
    select side, currency, row_number() over so_far, booking, change, sum(change) over so_far from (
      select credit as side, currency, booking, amount as change from bank_bookings
      union all select debit, currency, booking, -amount from bank_bookings)
    window so_far as (partition by side, currency order by booking);`;

/** One side of the book, in the one currency of an account or holding. */
interface Side {
  ref: string;
  currency: string;
  /** What the bank itself owns grows where a customer's account falls. */
  isBanks?: boolean;
}

export const sideOf = ({ id, currency }: { id: string; currency: string }): Side => ({ ref: accountRef(id), currency });

/** What people call a side: an account by its number, the bank's own by their names. */
export function sideNames(database: Database): (ref: string) => string {
  const names = new Map(ledgerAccounts(database).map(({ ref, label }) => [ref, label]));
  return (ref) => {
    const name =
      names.get(ref) ?? row<{ number: string }>(database, 'select number from bank_accounts where id = ?', ref.slice(4))?.number ?? ref;
    names.set(ref, name);
    return name;
  };
}

/** Which part of a list is wanted; without `from` its newest. */
export interface Wanted {
  from?: number;
  count?: number;
  /** What its rows say: words, a day, a number or an amount. */
  find?: string;
  /** The day that these words mean, or its end. */
  day?: string;
}

/** Reads what a page asks for in an address. */
export const wantedPart = ({ from, count, find, day }: Record<string, string | undefined>): Wanted => ({
  ...(from !== undefined && /^\d{1,12}$/.test(from) && { from: Number(from) }),
  ...(count !== undefined && /^\d{1,4}$/.test(count) && { count: Number(count) }),
  ...(find && { find: find.slice(0, 100) }),
  ...(day && { day: day.slice(0, 10) }),
});

/** Where a list's newest part begins: at a block's edge, and never with a handful of rows. */
const newestFrom = (count: number): number => Math.max(0, Math.floor((count - BLOCK / 2 - 1) / BLOCK) * BLOCK);

export function partOf(count: number, { from = newestFrom(count), count: many = BLOCK * 2 }: Wanted): { from: number; many: number } {
  return { from: Math.min(from, count), many: Math.min(many, MOST) };
}

/** The condition under which a booking is found, and the values that stand in it. `others` are the columns with the sides that are named there. */
export function finding(
  database: Database,
  { find = '', day }: Wanted,
  others: readonly string[],
  words = 'words',
  change?: string,
): { where: string; values: Value[] } {
  const wanted = searchable(find);
  const named = rows<{ ref: string }>(database, `select 'acc:' || id as ref from bank_accounts where instr(number, ?)`, wanted);
  const own = ledgerAccounts(database).filter(({ label }) => searchable(label).includes(wanted));
  const refs = JSON.stringify([...named, ...own].map(({ ref }) => ref));
  // An amount is found as the list writes it: with its sign it is only what went out.
  const [, sign, written = ''] = /^\s*([-−]?)(.*)$/.exec(find)!;
  const amount = sign && change ? `-(${change})` : 'amount';
  const isNamed = others.map((column) => `${column} in (select value from json_each(?))`);
  return {
    where: `(instr(${words}, ?) or instr(date, ?) or bank_bookings.booking = ? or ${amount} = ? or ${isNamed.join(' or ')})`,
    values: [wanted, day ?? wanted, Number(/^\d{1,15}$/.test(find) ? find : -1), readCents(written) ?? null, ...others.map(() => refs)],
  };
}

interface Names {
  nameOf?: (ref: string) => string;
  /** Who booked is told to staff alone. */
  bookers?: (person: string) => string;
}

/** Who a booking's maker is called. */
export function bookerNames(database: Database): (person: string) => string {
  const names = new Map<string, string>();
  return (person) => {
    const name = names.get(person) ?? personById(database, person)?.name ?? 'Bank';
    names.set(person, name);
    return name;
  };
}

interface Line {
  booking: number;
  date: string;
  text: string;
  reference: string;
  other: string;
  change: number;
  balance: number;
  reversed: number;
  reversal: number;
  booked_by: string;
  together: string;
}

/** How many there are. */
export const linesOn = (database: Database, { ref, currency }: Side): number =>
  row<{ place: number }>(
    database,
    'select place from bank_lines where side = ? and currency = ? order by place desc limit 1',
    ref,
    currency,
  )?.place ?? 0;

export const linesAfter = (database: Database, { ref, currency }: Side, place: number): { booking: number; place: number }[] =>
  rows(
    database,
    'select booking, place from bank_lines where side = ? and currency = ? and place > ? order by place',
    ref,
    currency,
    place,
  );

/** A part of a side's bookings, oldest first. */
export function statementPart(
  database: Database,
  side: Side,
  wanted: Wanted = {},
  { nameOf = sideNames(database), bookers }: Names = {},
): StatementPart {
  const { ref, currency, isBanks } = side;
  const other = 'case when change < 0 then credit else debit end';
  const isPayers = `(change < 0 and payer_text <> '')`;
  const text = `case when ${isPayers} then payer_text else text end`;
  const found = wanted.find
    ? finding(database, wanted, [`(${other})`], `(case when ${isPayers} then payer_words else words end)`, isBanks ? '-change' : 'change')
    : undefined;
  const all = 'from bank_lines join bank_bookings using (booking) where side = ? and bank_lines.currency = ?';
  const sums = 'count(*) as count, coalesce(sum(max(change, 0)), 0) as rise, coalesce(sum(min(change, 0)), 0) as fall';
  const total = found
    ? row<{ count: number; rise: number; fall: number }>(
        database,
        `select ${sums} ${all} and ${found.where}`,
        ref,
        currency,
        ...found.values,
      )!
    : undefined;
  const count = total?.count ?? linesOn(database, side);
  const { from, many } = partOf(count, wanted);
  const lines = rows<Line>(
    database,
    `select booking, date, ${text} as text, case when ${isPayers} then '' else reference end as reference, ${other} as other, change, balance, booked_by, reverses is not null as reversal,
       exists (select 1 from bank_bookings as mirror where mirror.reverses = bank_lines.booking) as reversed,
       (select json_group_array(booking) from bank_bookings as one where one.whole = bank_bookings.whole) as together
     ${all} and ${found ? `${found.where} order by place limit ? offset ?` : 'place > ? and place <= ? order by place'}`,
    ...[ref, currency],
    ...(found ? [...found.values, many, from] : [from, from + many]),
  );
  const sign = isBanks ? -1 : 1;
  const [came, went] = total ? (isBanks ? [-total.fall, -total.rise] : [total.rise, total.fall]) : [0, 0];
  return {
    count,
    from,
    ...(came && { moneyIn: fmt(came) }),
    ...(went && { moneyOut: fmt(went) }),
    rows: lines.map(({ booking, date, text, reference, change, balance, reversed, reversal, booked_by, together, ...line }) => ({
      ...{ id: String(booking), booking, date, text, reference, currency },
      counterpart: nameOf(line.other),
      amount: fmt(change * sign),
      balance: fmt(balance * sign),
      reversed: !!reversed,
      reversal: !!reversal,
      ...(bookers && { bookedBy: bookers(booked_by), ...(together !== '[]' && { together: JSON.parse(together) as number[] }) }),
    })),
  };
}
