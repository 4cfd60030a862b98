// An audit walks through the whole journal and says what it found. An example of what the assistant would write.
import { randomUUID } from 'node:crypto';
import { BANK, type BooksAudit } from '#company/rules/books.ts';
import { capitalOf, centsText, companyMoney } from '#company/rules/numbers.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { type Company, companyName } from '../store.ts';
import { CHART, kindOf } from './chart.ts';
import { yearSums } from './journal.ts';
import { statementsOf } from './statements.ts';

export const auditsOf = (database: Database, company: string): BooksAudit[] =>
  rows<{ audit: string }>(
    database,
    'select audit from company_audits where company = ? order by at desc, rowid desc limit 20',
    company,
  ).map(({ audit }) => JSON.parse(audit));

/** `trouble` says what is wrong where it is not in order. */
type Check = BooksAudit['checks'][number] & { trouble: string };

export function checksOf(database: Database, { id, kept }: Company, year = Number.POSITIVE_INFINITY): Check[] {
  const entries = row<{ count: number; last: number }>(
    database,
    'select count(*) as count, coalesce(max(no), 0) as last from company_entries where company = ?',
    id,
  )!;
  const unbalanced = rows<{ entry: number }>(
    database,
    'select entry from company_lines where company = ? group by entry having sum(debit) <> sum(credit) order by entry',
    id,
  );
  // The sums that the statements are made of, worked out again from the lines.
  const astray = rows<{ account: string }>(
    database,
    `select account, year from (
       select account, year, debit - credit as balance from company_lines join company_entries on company_entries.company = company_lines.company and no = entry
       where company_lines.company = ?1
       union all select account, year, -balance from company_sums where company = ?1)
     group by account, year having sum(balance) <> 0`,
    id,
  );
  const sums = yearSums(database, id);
  const balance = (matches: (code: string) => boolean, until = Number.POSITIVE_INFINITY): bigint =>
    sums.reduce((sum, one) => (one.year <= until && matches(one.account) ? sum + one.balance : sum), 0n);
  const bank = balance((code) => code === BANK, year);
  const capital = capitalOf(kept.data.shares || '0', kept.data.nominal || '0');
  const paid = centsText(-balance((code) => code === '3000'));
  const equity = -balance((code) => kindOf(code) !== 'asset' && kindOf(code) !== 'liability', year);
  const money = (cents: bigint): string => `${kept.data.currency} ${companyMoney(centsText(cents))}`;
  return [
    {
      ok: unbalanced.length === 0,
      label: 'Every entry balances',
      trouble: 'not every entry balances',
      detail: unbalanced.length ? `Not so: ${unbalanced.map(({ entry }) => `#${entry}`).join(', ')}` : `${entries.count} entries looked at`,
    },
    {
      ok: entries.count === entries.last,
      label: 'No entry is missing',
      trouble: 'an entry is missing',
      detail: entries.last ? `#1 to #${entries.last}` : 'Nothing is booked yet',
    },
    {
      ok: astray.length === 0,
      label: 'The statements agree with the journal',
      trouble: 'the statements do not agree with the journal',
      detail: astray.length ? `Not so: ${astray.map(({ account }) => account).join(', ')}` : `${CHART.length} accounts looked at`,
    },
    {
      ok: paid === capital,
      label: 'The share capital is paid in',
      trouble: 'the share capital is not paid in',
      detail: `${kept.data.currency} ${companyMoney(paid)} of ${companyMoney(capital)}`,
    },
    { ok: bank >= 0n, label: 'The bank account is not overdrawn', trouble: 'the bank account is overdrawn', detail: money(bank) },
    {
      ok: equity >= 0n,
      label: 'The assets cover what is owed',
      trouble: 'the assets do not cover what is owed',
      detail: `Equity ${money(equity)}`,
    },
  ];
}

/** What the books themselves say wrongly weighs more than what they say of the company. */
export function opinionOf(checks: readonly Check[]): string {
  if (checks.slice(0, 3).some(({ ok }) => !ok)) return 'adverse';
  return checks.some(({ ok }) => !ok) ? 'qualified' : 'unqualified';
}

/** Audits the books as they stand, and keeps the report. */
export function runAudit(database: Database, company: Company, day: string, year = Number(day.slice(0, 4))): void {
  const checks = checksOf(database, company, year);
  const failed = checks.filter(({ ok }) => !ok);
  const { profitAndLoss, balanceSheet } = statementsOf(yearSums(database, company.id), year, day);
  const { currency } = company.kept.data;
  const opinion = opinionOf(checks);
  const summary = failed.length
    ? `The books were looked at entry by entry. To be mended: ${failed.map(({ trouble }) => trouble).join('; ')}.`
    : 'The books were looked at entry by entry and give a true picture of the company.';
  const at = new Date();
  const audit: BooksAudit = {
    id: randomUUID(),
    at: at.toISOString(),
    by: 'Z.U.N.T',
    opinion,
    summary,
    checks: checks.map(({ ok, label, detail }) => ({ ok, label, detail })),
    text: `AUDIT REPORT
${companyName(company)} · ${profitAndLoss.from} to ${profitAndLoss.to}

Opinion: ${opinion}
${summary}

What was looked at
${checks.map(({ ok, label, detail }) => `${ok ? 'In order' : 'Not in order'}: ${label}. ${detail}`).join('\n')}

Figures
Total assets: ${currency} ${companyMoney(balanceSheet.totalAssets)}
Total liabilities: ${currency} ${companyMoney(balanceSheet.totalLiabilities)}
Equity: ${currency} ${companyMoney(balanceSheet.totalEquity)}
Result of the year: ${currency} ${companyMoney(profitAndLoss.result)}`,
  };
  run(database, 'insert into company_audits values (?, ?, ?, ?)', audit.id, company.id, at.getTime(), JSON.stringify(audit));
}
