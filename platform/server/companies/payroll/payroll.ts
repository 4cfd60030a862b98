// What the server answers about a company's staff and payroll.
import type { CompanyPayroll } from '#company/rules/payroll.ts';
import type { Database } from '../../base/data/database.ts';
import type { Company } from '../store.ts';
import { settingsOf } from './rates.ts';
import { paidStaff, runsOf } from './runs.ts';
import { CONTRACT_TYPES, employeesOf } from './staff.ts';
import { TEMPLATES } from './templates.ts';

export const payrollTables = [
  `create table company_staff (
     id text primary key, company text not null references companies on delete cascade, name text not null, email text not null,
     position text not null, type text not null, hours text not null, gross integer not null, start text not null, end text not null);
   create index company_staff_of_company on company_staff (company);
   create table company_runs (
     id text primary key, company text not null references companies on delete cascade, month text not null, entry integer,
     date text not null, reversed_at integer, run text not null, salaries integer, contributions integer);
   create unique index company_runs_in_force on company_runs (company, month) where reversed_at is null;
   create table company_rates (company text primary key references companies on delete cascade, rates text not null);`,
  // Who was entered late gets the month in a run of its own.
  'drop index company_runs_in_force;',
];

export function payrollOf(database: Database, company: Company, day: string): CompanyPayroll {
  return {
    currency: company.kept.data.currency ?? '',
    today: day,
    month: day.slice(0, 7),
    contractTypes: CONTRACT_TYPES,
    templates: TEMPLATES,
    settings: settingsOf(database, company),
    employees: employeesOf(database, company, day, paidStaff(database, company.id)),
    runs: runsOf(database, company.id),
  };
}
