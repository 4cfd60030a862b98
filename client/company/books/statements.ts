// A year's statements, as tables.
import { h } from '#ui/h.ts';
import type { CompanyBooks, StatementRow } from '../rules/books.ts';
import { companyTable, type Figures } from '../table.ts';
import { sideOf, type View } from './journal.ts';

const rowsOf = (rows: readonly StatementRow[]): Figures[] =>
  rows.map(({ code, name, amount }) => [code ? `${code} ${name}` : name, amount]);

/** A view that is drawn whole from each new answer. */
function drawn(draw: (books: CompanyBooks) => Node[]): View {
  const node = h('div', { class: 'company-statement' });
  let shown: CompanyBooks | undefined;
  return {
    node,
    show(_, books) {
      if (books === shown) return;
      shown = books;
      node.replaceChildren(...draw(books));
    },
  };
}

const note = (text: string, isOff = false): HTMLElement => h('p', { class: `company-note${isOff ? ' company-returned' : ''}` }, text);

export const companyTrialBalance = (): View =>
  drawn(({ trialBalance: { asOf, rows, debit, credit } }) => [
    note(`As of ${asOf}`),
    companyTable(
      ['Account', 'Debit', 'Credit'],
      [
        {
          rows: rows.map((row): Figures => [`${row.code} ${row.name}`, sideOf(row.debit), sideOf(row.credit)]),
          total: ['Total', debit, credit],
        },
      ],
    ),
  ]);

export const companyProfitAndLoss = (): View =>
  drawn(({ currency, profitAndLoss: { from, to, income, expenses, totalIncome, totalExpenses, result } }) => [
    note(`${from} to ${to}`),
    companyTable(
      ['', currency],
      [
        { title: 'Income', rows: rowsOf(income), total: ['Total income', totalIncome] },
        { title: 'Expenses', rows: rowsOf(expenses), total: ['Total expenses', totalExpenses] },
        { rows: [], total: ['Result', result] },
      ],
    ),
  ]);

export const companyBalanceSheet = (): View =>
  drawn(({ currency, balanceSheet: sheet }) => [
    note(`As of ${sheet.asOf}${sheet.balanced ? '' : ' · not in balance'}`, !sheet.balanced),
    companyTable(
      ['', currency],
      [
        { title: 'Assets', rows: rowsOf(sheet.assets), total: ['Total assets', sheet.totalAssets] },
        { title: 'Liabilities', rows: rowsOf(sheet.liabilities), total: ['Total liabilities', sheet.totalLiabilities] },
        { title: 'Equity', rows: rowsOf(sheet.equity), total: ['Total equity', sheet.totalEquity] },
        { rows: [], total: ['Liabilities and equity', sheet.totalLiabilitiesAndEquity] },
      ],
    ),
  ]);
