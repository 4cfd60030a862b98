// The reports of a company, made from its books as they stand when somebody reads them.
import { REPORTS, type ReportKind, type StatementRow } from '#company/rules/books.ts';
import { capitalOf, companyMoney, companyNumber } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import type { Database } from '../../base/data/database.ts';
import { holdersOf } from '../holders.ts';
import { companyRecord } from '../state.ts';
import { type Company, companyName } from '../store.ts';
import { checksOf, opinionOf } from './audits.ts';
import { yearSums } from './journal.ts';
import { type Block, paperPdf } from './paper-pdf.ts';
import { statementsOf } from './statements.ts';

type Row = [label: string, ...figures: string[]];
interface Asked {
  day: string;
  /** An example company brings its shareholders along. */
  holders?: readonly CompanyHolder[];
}

function corporate(database: Database, company: Company, { holders }: Asked): Block[] {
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

/** Accounts of this year and of the one before, side by side, in the order of the chart. */
function sideBySide(now: readonly StatementRow[], before: readonly StatementRow[]): Row[] {
  const keyOf = ({ code, name }: StatementRow): string => code ?? name;
  const all = new Map([...now, ...before].map((one) => [keyOf(one), one]));
  const amounts = [now, before].map((rows) => new Map(rows.map((one) => [keyOf(one), one.amount])));
  return [...all]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([key, { code, name }]) => [code ? `${code} ${name}` : name, ...amounts.map((of) => companyMoney(of.get(key) ?? '0'))]);
}

function management(database: Database, company: Company, { day }: Asked): Block[] {
  const sums = yearSums(database, company.id);
  const year = Number(day.slice(0, 4));
  const [now, before] = [statementsOf(sums, year, day), statementsOf(sums, year - 1, day)];
  const total = (label: string, ...amounts: string[]): Block => ({ rows: [[label, ...amounts.map(companyMoney)]], isTotal: true });
  const [profit, last] = [now.profitAndLoss, before.profitAndLoss];
  const [sheet, old] = [now.balanceSheet, before.balanceSheet];
  return [
    { heading: 'Profit and loss' },
    { rows: [[`${profit.from} to ${profit.to}, beside the year before`, String(year), String(year - 1)]] },
    { rows: sideBySide(profit.income, last.income) },
    total('Total income', profit.totalIncome, last.totalIncome),
    { rows: sideBySide(profit.expenses, last.expenses) },
    total('Total expenses', profit.totalExpenses, last.totalExpenses),
    total('Result', profit.result, last.result),
    { heading: 'Balance sheet' },
    { rows: [['', sheet.asOf, old.asOf]] },
    { rows: sideBySide(sheet.assets, old.assets) },
    total('Total assets', sheet.totalAssets, old.totalAssets),
    { rows: [...sideBySide(sheet.liabilities, old.liabilities), ...sideBySide(sheet.equity, old.equity)] },
    total('Liabilities and equity', sheet.totalLiabilitiesAndEquity, old.totalLiabilitiesAndEquity),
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

/** A report as a PDF; undefined for a kind that there is not. */
export function reportPdf(
  database: Database,
  company: Company,
  kind: string,
  asked: Asked,
): { bytes: Uint8Array<ArrayBuffer>; title: string } | undefined {
  const [known, title] = REPORTS.find(([key]) => key === kind) ?? [];
  if (!known || !title) return undefined;
  const subtitle = `${companyName(company)} · ${company.kept.data.currency} · ${asked.day}`;
  return { bytes: paperPdf(title, subtitle, WRITERS[known](database, company, asked)), title };
}
