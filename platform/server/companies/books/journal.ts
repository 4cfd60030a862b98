// A company's journal. What is booked balances to the cent and stays as it is; it can be reversed by an entry of its own.
import { centsText } from '#company/rules/numbers.ts';
import { MONEY, readCents, wantedAmount } from '#page/rules/amounts.ts';
import { type Database, inOneStep, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { isDay } from '../../base/requests/is-day.ts';
import { isAccount } from './chart.ts';
import { today } from './day.ts';
import type { YearSum } from './statements.ts';

export const bookTables = [
  `create table company_entries (
     company text not null references companies on delete cascade, no integer not null, year integer not null, date text not null,
     description text not null, source text not null default '', reverses integer, reversed_by integer, booked_at integer not null,
     primary key (company, no));
   create index company_entries_of_year on company_entries (company, year, no);
   create table company_lines (
     company text not null, entry integer not null, place integer not null, account text not null,
     debit integer not null, credit integer not null, check (min(debit, credit) = 0 and max(debit, credit) > 0),
     primary key (company, entry, place), foreign key (company, entry) references company_entries on delete cascade) without rowid;
   create table company_sums (
     company text not null references companies on delete cascade, year integer not null, account text not null,
     balance integer not null check (typeof(balance) = 'integer'), primary key (company, year, account)) without rowid;
   create table company_audits (
     id text primary key, company text not null references companies on delete cascade, at integer not null, audit text not null);
   create index company_audits_of_company on company_audits (company, at);`,
];

/** In cents; one side of a line is 0. */
export interface Line {
  account: string;
  debit: number;
  credit: number;
}

interface NewEntry {
  date: string;
  description: string;
  lines: readonly Line[];
  source?: string;
  reverses?: number;
}

/** Books an entry and gives its number. One that does not balance is never booked, whoever asks for it. */
export function postEntry(database: Database, company: string, entry: NewEntry): number {
  const { date, description, lines, source = '', reverses = null } = entry;
  const [debits, credits] = [sumOf(lines, 'debit'), sumOf(lines, 'credit')];
  if (debits !== credits || debits === 0n) {
    refuse(400, `The entry does not balance: debits ${centsText(debits)}, credits ${centsText(credits)}.`);
  }
  const year = Number(date.slice(0, 4));
  return inOneStep(database, () => {
    const { last } = row<{ last: number }>(
      database,
      'select coalesce(max(no), 0) as last from company_entries where company = ?',
      company,
    )!;
    const no = last + 1;
    run(
      database,
      'insert into company_entries (company, no, year, date, description, source, reverses, booked_at) values (?, ?, ?, ?, ?, ?, ?, ?)',
      company,
      no,
      year,
      date,
      description,
      source,
      reverses,
      Date.now(),
    );
    lines.forEach(({ account, debit, credit }, place) => {
      run(database, 'insert into company_lines values (?, ?, ?, ?, ?, ?)', company, no, place, account, debit, credit);
      run(
        database,
        `insert into company_sums values (?, ?, ?, ?)
         on conflict (company, year, account) do update set balance = balance + excluded.balance`,
        company,
        year,
        account,
        debit - credit,
      );
    });
    return no;
  });
}

const sumOf = (lines: readonly Line[], side: 'debit' | 'credit'): bigint => lines.reduce((sum, line) => sum + BigInt(line[side]), 0n);

/** An entry as a person typed it. */
interface TypedEntry {
  date: string;
  description: string;
  lines: { account: string; debit: string; credit: string }[];
}

/** Reads what was typed, and refuses what could mean something else. Lines without anything in them are left aside. */
export function readEntry({ date, description, lines }: TypedEntry, day = today()): NewEntry {
  if (!isDay(date)) refuse(400, 'Choose the day of the entry.');
  if (date > day) refuse(400, 'An entry cannot be of a later day than today.');
  if (!description.trim()) refuse(400, 'Say what the entry is for.');
  const read = lines.flatMap(({ account, debit, credit }, place) => {
    if (!account && !debit.trim() && !credit.trim()) return [];
    if (!isAccount(account)) refuse(400, `Line ${place + 1}: choose an account.`, { field: `account-${place}` });
    const line = { account, debit: centsOf(debit, 'debit', place), credit: centsOf(credit, 'credit', place) };
    return !line.debit === !line.credit ? refuse(400, `Line ${place + 1}: write an amount as debit or as credit.`) : [line];
  });
  if (read.length < 2) refuse(400, 'An entry needs two lines at least.');
  return { date, description: description.trim(), lines: read };
}

function centsOf(typed: string, side: 'debit' | 'credit', place: number): number {
  if (!typed.trim()) return 0;
  const wanted = `Line ${place + 1}: write the amount with a point, such as 1250.00`;
  return readCents(typed) ?? refuse(400, wantedAmount(wanted, typed, MONEY), { field: `${side}-${place}` });
}

export interface EntryRow {
  no: number;
  date: string;
  description: string;
  source: string;
  reverses: number | null;
  reversed_by: number | null;
}

/** What follows an entry is never of an earlier day: a colleague further west may still have the old year. */
export const laterDay = (one: string, other: string): string => (one > other ? one : other);

/** Books an entry that undoes another, and gives its number. The payroll reverses its own. */
export function reverseEntry(database: Database, company: string, no: number, { source = '', day = today() } = {}): number {
  const entry =
    row<EntryRow>(database, 'select * from company_entries where company = ? and no = ?', company, no) ??
    refuse(404, 'There is no such entry.');
  if (entry.reversed_by) refuse(409, `#${no} is reversed by #${entry.reversed_by}.`);
  if (entry.reverses) refuse(409, `#${no} reverses #${entry.reverses} and stays as it is.`);
  if (entry.source !== source) refuse(409, 'This entry was booked by the payroll. Reverse it there.');
  return inOneStep(database, () => {
    const lines = rows<Line>(
      database,
      'select account, credit as debit, debit as credit from company_lines where company = ? and entry = ? order by place',
      company,
      no,
    );
    const description = `Reversal of #${no}: ${entry.description}`;
    // Neither year keeps what was booked wrongly, also where it is still the day before.
    const last = `${entry.date.slice(0, 4)}-12-31`;
    const date = last < day ? last : laterDay(entry.date, day);
    const reversal = postEntry(database, company, { date, description, lines, source, reverses: no });
    run(database, 'update company_entries set reversed_by = ? where company = ? and no = ?', reversal, company, no);
    return reversal;
  });
}

export function yearSums(database: Database, company: string): YearSum[] {
  // As texts: a sum can be larger than a number holds exactly.
  const sums = rows<{ year: number; account: string; balance: string }>(
    database,
    'select year, account, cast(balance as text) as balance from company_sums where company = ?',
    company,
  );
  return sums.map(({ balance, ...sum }) => ({ ...sum, balance: BigInt(balance) }));
}

export const isBooked = (database: Database, company: string): boolean =>
  !!row(database, 'select 1 from company_entries where company = ? limit 1', company);
