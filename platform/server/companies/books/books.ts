// What the server answers about a company's books. It takes as long for 20,000 lines as for 20.
import { CAPITAL, type CompanyBooks, type JournalEntry } from '#company/rules/books.ts';
import { capitalOf, centsText } from '#company/rules/numbers.ts';
import { type Database, row, rows } from '../../base/data/database.ts';
import type { Company } from '../store.ts';
import { auditsOf } from './audits.ts';
import { accountName, CHART } from './chart.ts';
import { today } from './day.ts';
import { type EntryRow, type Line, yearSums } from './journal.ts';
import { statementsOf } from './statements.ts';

const SHOWN = 50;

function latestEntries(database: Database, company: string, year: number): JournalEntry[] {
  const entries = rows<EntryRow>(
    database,
    'select * from company_entries where company = ? and year = ? order by no desc limit ?',
    company,
    year,
    SHOWN,
  );
  const lines = new Map<number, Line[]>(entries.map(({ no }) => [no, []]));
  // With a join, the database would walk through the whole journal.
  const found = rows<Line & { entry: number }>(
    database,
    `select entry, account, debit, credit from company_lines
     where company = ? and entry in (select value from json_each(?)) order by entry, place`,
    company,
    JSON.stringify([...lines.keys()]),
  );
  for (const { entry, ...line } of found) lines.get(entry)!.push(line);
  return entries.map(({ no, date, description, source, reverses, reversed_by }) => ({
    no,
    date,
    description,
    lines: lines.get(no)!.map(({ account, debit, credit }) => ({
      account,
      name: accountName(account),
      debit: centsText(debit),
      credit: centsText(credit),
    })),
    ...(reversed_by && { reversedBy: reversed_by }),
    ...(reverses && { reverses }),
    ...(source && { source }),
  }));
}

/** The whole answer about a company's books, for the year asked for or else the present one. */
export function booksOf(
  database: Database,
  { id, kept }: Company,
  { year: asked, day = today() }: { year?: number; day?: string } = {},
): CompanyBooks {
  const sums = yearSums(database, id);
  const present = Number(day.slice(0, 4));
  const years = [...new Set([present, ...sums.map(({ year }) => year)])].sort((one, other) => other - one);
  const capitalPaid = sums.reduce((sum, { account, balance }) => (account === CAPITAL ? sum + balance : sum), 0n);
  const year = asked && years.includes(asked) ? asked : present;
  const { count } = row<{ count: number }>(
    database,
    'select count(*) as count from company_entries where company = ? and year = ?',
    id,
    year,
  )!;
  return {
    currency: kept.data.currency ?? '',
    count,
    years,
    year,
    chart: CHART,
    capital: capitalOf(kept.data.shares || '0', kept.data.nominal || '0'),
    capitalBooked: capitalPaid !== 0n,
    entries: latestEntries(database, id, year),
    ...statementsOf(sums, year, day),
    audits: auditsOf(database, id),
  };
}
