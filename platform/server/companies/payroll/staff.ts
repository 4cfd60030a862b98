// Who a company employs, on which terms and how long.
import { randomUUID } from 'node:crypto';
import { centsText, companyMoney } from '#company/rules/numbers.ts';
import type { PayrollEmployee } from '#company/rules/payroll.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { isDay } from '../../base/requests/is-day.ts';
import { type Company, companyName } from '../store.ts';
import { typedAmount } from './typed-amount.ts';

export const CONTRACT_TYPES: [key: string, label: string][] = [
  ['permanent', 'Permanent'],
  ['fixed', 'Fixed term'],
  ['part', 'Part time'],
  ['apprentice', 'Apprentice'],
  ['freelance', 'Freelance'],
];

interface StaffRow {
  id: string;
  name: string;
  email: string;
  position: string;
  type: string;
  hours: string;
  gross: number;
  start: string;
  end: string;
}

export const staffOf = (database: Database, company: string): StaffRow[] =>
  rows(database, 'select * from company_staff where company = ? order by rowid', company);

const typeLabel = (type: string): string => CONTRACT_TYPES.find(([key]) => key === type)?.[1] ?? type;

function contractOf(company: Company, { name, position, type, hours, gross, start, end }: StaffRow): string {
  const { data } = company.kept;
  return `EMPLOYMENT CONTRACT

between ${companyName(company)}
and ${name}

Position: ${position}
Kind: ${typeLabel(type)}
Begins: ${start}${end ? `\nEnds: ${end}` : ''}
Working time: ${hours} hours a week
Salary: ${data.currency} ${companyMoney(centsText(gross))} gross a month, paid at the end of the month

Both sides may end the employment as the law of the company’s seat provides. Changes are made in writing.`;
}

export const employeesOf = (database: Database, company: Company, today: string, paid: ReadonlySet<string>): PayrollEmployee[] =>
  staffOf(database, company.id).map((one) => ({
    id: one.id,
    name: one.name,
    email: one.email,
    position: one.position,
    typeLabel: typeLabel(one.type),
    hours: one.hours,
    gross: centsText(one.gross),
    start: one.start,
    end: one.end,
    active: !one.end || one.end >= today,
    unpaid: !paid.has(one.id),
    contract: contractOf(company, one),
  }));

type NewEmployee = Record<'name' | 'email' | 'position' | 'type' | 'start' | 'end' | 'hours' | 'gross', string>;

export function addEmployee(database: Database, company: string, sent: NewEmployee): void {
  const name = sent.name.trim() || refuse(400, 'Say who is employed.');
  const position = sent.position.trim() || refuse(400, 'Say as what they are employed.');
  if (!CONTRACT_TYPES.some(([key]) => key === sent.type)) refuse(400, 'Choose a kind of contract.');
  if (!isDay(sent.start)) refuse(400, 'Choose the day on which the employment begins.');
  if (sent.end) checkEnd(sent.end, sent.start);
  const hours = sent.hours.trim();
  if (!/^\d{1,2}$/.test(hours) || Number(hours) === 0)
    refuse(400, 'Write the hours a week as a whole number, such as 40', { field: 'hours' });
  const gross = Number(typedAmount(sent.gross, 'the salary', 'gross').replace('.', ''));
  if (!gross) refuse(400, 'Write the salary with a point, such as 3200.00', { field: 'gross' });
  const { email, type, start, end } = sent;
  run(
    database,
    'insert into company_staff values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
    randomUUID(),
    company,
    name,
    email.trim(),
    position,
    type,
    hours,
    gross,
    start,
    end,
  );
}

function checkEnd(end: string, start: string): void {
  if (!isDay(end)) refuse(400, 'Choose the last day.');
  if (end < start) refuse(400, 'The last day lies before the first.');
}

/** One that was entered wrongly ends before it begins, as long as nothing was paid for it, and is entered anew. */
export function endEmployment(database: Database, company: string, id: string, end: string, paid: ReadonlySet<string>): void {
  const found =
    row<StaffRow>(database, 'select * from company_staff where company = ? and id = ?', company, id) ??
    refuse(404, 'There is no such employee.');
  const isTakenBack = isDay(end) && end < found.start && !paid.has(id);
  if (found.end && !isTakenBack) refuse(409, `${found.name}’s employment ends on ${found.end}.`);
  if (!isTakenBack) checkEnd(end, found.start);
  run(database, 'update company_staff set end = ? where id = ?', end, id);
}
