// The months that were paid. A run is worked out, booked and kept in one step; what it says never changes.
import { randomUUID } from 'node:crypto';
import { BANK } from '#company/rules/books.ts';
import type { Payment, PayrollRun } from '#company/rules/payroll.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { isDay } from '../../base/requests/is-day.ts';
import { today } from '../books/day.ts';
import { type Line, laterDay, postEntry, reverseEntry } from '../books/journal.ts';
import type { Company } from '../store.ts';
import { settingsOf } from './rates.ts';
import { amountTexts, daysIn, monthlyPay, slipOf, sumOf } from './slips.ts';
import { staffOf } from './staff.ts';

const SALARIES = '5000';
const PAYABLE: Record<Payment, string> = { salaries: '2100', contributions: '2200' };

interface RunRow {
  id: string;
  month: string;
  entry: number | null;
  date: string;
  reversed_at: number | null;
  run: string;
  salaries: number | null;
  contributions: number | null;
}

type KeptRun = Pick<PayrollRun, 'slips' | 'totals'> & {
  /** Whose the slips are, in their order; runs of earlier releases know only their names. */
  staff?: string[];
};

const runIn = ({ id, month, entry, date, reversed_at, run: kept, salaries, contributions }: RunRow): PayrollRun => ({
  id,
  month,
  ...(entry && { entryNo: entry }),
  date,
  reversedAt: reversed_at ? new Date(reversed_at).toISOString() : '',
  slips: (JSON.parse(kept) as KeptRun).slips,
  totals: (JSON.parse(kept) as KeptRun).totals,
  paid: { ...(salaries && { salaries: { entryNo: salaries } }), ...(contributions && { contributions: { entryNo: contributions } }) },
});

export const runsOf = (database: Database, company: string): PayrollRun[] =>
  rows<RunRow>(database, 'select * from company_runs where company = ? order by month desc, rowid desc', company).map(runIn);

/** Who is in a run that holds, of one month or of any. */
export function paidStaff(database: Database, company: string, month = ''): Set<string> {
  const runs = rows<{ run: string }>(
    database,
    `select run from company_runs where company = ?1 and (month = ?2 or ?2 = '') and reversed_at is null`,
    company,
    month,
  ).map(({ run: kept }) => JSON.parse(kept) as KeptRun);
  const employed = staffOf(database, company);
  return new Set(
    runs.flatMap(({ staff, slips }) => {
      if (staff) return staff;
      // Of several with one name, those who were entered first.
      const named = new Map<string, number>();
      for (const { name } of slips) named.set(name, (named.get(name) ?? 0) + 1);
      return employed.flatMap(({ id, name }) => {
        const left = named.get(name) ?? 0;
        named.set(name, left - 1);
        return left > 0 ? id : [];
      });
    }),
  );
}

/** Works out a month for everybody who was employed in it and not paid for it yet, and books it. */
export function runPayroll(database: Database, company: Company, month: string, day = today()): void {
  // Firefox offers no choice: there it is written.
  if (!isDay(`${month}-01`)) refuse(400, `Choose a month, such as ${day.slice(0, 7)}.`);
  if (month > day.slice(0, 7)) refuse(400, 'This month is still to come.');
  const employed = staffOf(database, company.id).filter((one) => daysIn(month, one).days > 0);
  if (employed.length === 0) refuse(409, `Nobody was employed in ${month}.`);
  const paid = paidStaff(database, company.id, month);
  const staff = employed.filter(({ id }) => !paid.has(id));
  if (staff.length === 0) refuse(409, `The payroll of ${month} has been run. Reverse it first.`);
  const rates = settingsOf(database, company);
  const pays = staff.map((one) => monthlyPay(one, month, rates));
  const slips = staff.map((one, place) => slipOf(one.name, one, month, pays[place]!));
  const id = randomUUID();
  const last = `${month}-${String(slips[0]!.of).padStart(2, '0')}`;
  const date = last < day ? last : day;
  const kept = JSON.stringify({ slips, totals: amountTexts(sumOf(pays)), staff: staff.map((one) => one.id) } satisfies KeptRun);
  run(database, 'insert into company_runs (id, company, month, date, run) values (?, ?, ?, ?, ?)', id, company.id, month, date, kept);
  bookRun(database, company.id, id);
}

const requireRun = (database: Database, company: string, id: string): PayrollRun => {
  const found = row<RunRow>(database, 'select * from company_runs where company = ? and id = ?', company, id);
  const inForce = found && !found.reversed_at ? runIn(found) : undefined;
  return inForce ?? refuse(found ? 409 : 404, found ? 'This run is reversed.' : 'There is no such run.');
};

const centsIn = (amount: string): number => Number(amount.replace('.', ''));

const debit = (account: string, amount: number): Line => ({ account, debit: amount, credit: 0 });
const credit = (account: string, amount: number): Line => ({ account, debit: 0, credit: amount });

/** What is owed to the employees, and what to the authorities. */
const owed = ({ totals }: PayrollRun): Record<Payment, number> => ({
  salaries: centsIn(totals.net),
  contributions: centsIn(totals.cost) - centsIn(totals.net),
});

export function bookRun(database: Database, company: string, id: string): void {
  const found = requireRun(database, company, id);
  if (found.entryNo) refuse(409, `This run is booked as #${found.entryNo}.`);
  const { salaries, contributions } = owed(found);
  const lines = [
    debit(SALARIES, centsIn(found.totals.cost)),
    credit(PAYABLE.salaries, salaries),
    credit(PAYABLE.contributions, contributions),
  ].filter((line) => line.debit || line.credit);
  const entry = postEntry(database, company, { date: found.date, description: `Payroll ${found.month}`, lines, source: 'payroll' });
  run(database, 'update company_runs set entry = ? where id = ?', entry, id);
}

const WORDS: Record<Payment, string> = { salaries: 'Salaries', contributions: 'Social security and tax' };

/** Pays from the bank what a run owes, once. */
export function payRun(database: Database, company: string, id: string, what: Payment, day = today()): void {
  const found = requireRun(database, company, id);
  if (!found.entryNo) refuse(409, 'Book the run first.');
  const paid = found.paid[what];
  if (paid) refuse(409, `This was paid as #${paid.entryNo}.`);
  const amount = owed(found)[what];
  if (!amount) refuse(409, 'There is nothing to pay.');
  const lines = [debit(PAYABLE[what], amount), credit(BANK, amount)];
  const date = laterDay(found.date, day);
  const entry = postEntry(database, company, { date, description: `${WORDS[what]} ${found.month}`, lines, source: 'payroll' });
  run(database, `update company_runs set ${what === 'salaries' ? 'salaries' : 'contributions'} = ? where id = ?`, entry, id);
}

export function reverseRun(database: Database, company: string, id: string): void {
  const found = requireRun(database, company, id);
  const entry = found.entryNo ?? refuse(409, 'This run is not booked.');
  if (found.paid.salaries || found.paid.contributions) refuse(409, 'This run has been paid and stays as it is.');
  reverseEntry(database, company, entry, { source: 'payroll', day: found.date });
  run(database, 'update company_runs set reversed_at = ? where id = ?', Date.now(), id);
}
