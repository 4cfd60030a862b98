// The reports of a company, made from its books as they stand when somebody reads them.
import { REPORTS, type ReportKind, type StatementRow } from '#company/rules/books.ts';
import { capitalOf, companyMoney, companyNumber } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import type { Database } from '../../base/database.ts';
import { holdersOf } from '../holders.ts';
import { companyRecord } from '../state.ts';
import type { Company } from '../store.ts';
import { checksOf, opinionOf } from './audits.ts';
import { booksOf } from './books.ts';
import { type Block, paperPdf } from './paper-pdf.ts';

const rowsOf = (rows: readonly StatementRow[]): [string, string][] =>
  rows.map(({ code, name, amount }) => [code ? `${code} ${name}` : name, companyMoney(amount)]);

const total = (label: string, amount: string): Block => ({ rows: [[label, companyMoney(amount)]], isTotal: true });

function corporate(database: Database, company: Company, holders?: readonly CompanyHolder[]): Block[] {
  const { data, board, steps } = companyRecord(database, company);
  const capital = capitalOf(data.shares || '0', data.nominal || '0');
  const country = data.domicile && countryNames('en')(data.domicile);
  const seat = [data.street, [data.postalCode, data.city].filter(Boolean).join(' '), country].filter(Boolean).join(', ');
  return [
    { heading: 'Company' },
    { text: [data.legalForm, data.companyNumber, seat, data.description].filter(Boolean).join('\n') },
    { heading: 'Share capital' },
    {
      text: `${data.currency} ${companyMoney(capital)} in ${companyNumber(data.shares, 'en')} shares of ${data.currency} ${companyMoney(data.nominal)}`,
    },
    { heading: 'Shareholders' },
    { rows: (holders ?? holdersOf(database, company.id)).map(({ name, shares }) => [name, companyNumber(shares, 'en')]) },
    ...(board.length ? [{ heading: 'Managing Board' }, { text: board.map(({ name, title }) => `${name}, ${title}`).join('\n') }] : []),
    { heading: 'Way to the exchange' },
    { rows: steps.map(({ label, done }) => [label, done ? 'Done' : 'Open']) },
  ];
}

function management(database: Database, company: Company): Block[] {
  const { profitAndLoss, balanceSheet } = booksOf(database, company);
  return [
    { heading: 'Profit and loss' },
    { rows: rowsOf(profitAndLoss.income) },
    total('Total income', profitAndLoss.totalIncome),
    { rows: rowsOf(profitAndLoss.expenses) },
    total('Total expenses', profitAndLoss.totalExpenses),
    total('Result', profitAndLoss.result),
    { heading: 'Balance sheet' },
    { rows: rowsOf(balanceSheet.assets) },
    total('Total assets', balanceSheet.totalAssets),
    { rows: rowsOf([...balanceSheet.liabilities, ...balanceSheet.equity]) },
    total('Liabilities and equity', balanceSheet.totalLiabilitiesAndEquity),
  ];
}

function audit(database: Database, company: Company): Block[] {
  const checks = checksOf(database, company);
  return [
    { heading: `Opinion: ${opinionOf(checks)}` },
    { rows: checks.map(({ ok, label }) => [label, ok ? 'In order' : 'Not in order']) },
    { heading: 'What was found' },
    { text: checks.map(({ label, detail }) => `${label}: ${detail}`).join('\n') },
  ];
}

const WRITERS: Record<ReportKind, typeof corporate> = { corporate, management, audit };

/** A report as a PDF; undefined for a kind that there is not. An example company brings its shareholders along. */
export function reportPdf(
  database: Database,
  company: Company,
  kind: string,
  holders?: readonly CompanyHolder[],
): { bytes: Uint8Array<ArrayBuffer>; title: string } | undefined {
  const [known, title] = REPORTS.find(([key]) => key === kind) ?? [];
  if (!known || !title) return undefined;
  const subtitle = `${company.kept.data.issuer} · ${company.kept.data.currency} · ${new Date().toISOString().slice(0, 10)}`;
  return { bytes: paperPdf(title, subtitle, WRITERS[known](database, company, holders)), title };
}
