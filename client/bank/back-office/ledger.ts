// The bank's own book: whether it is in order, what its accounts come to, and every booking.
import { h } from '#ui/h.ts';
import { longTable } from '../long-table.ts';
import { bank } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { dayOf, rowText } from '../rules/book.ts';
import { checkText } from '../rules/check-text.ts';
import type { BookkeepingCheck, JournalRow, LedgerSum } from '../rules/records.ts';
import { ledgerSheet } from '../rules/sheets.ts';

const figures = (...texts: string[]): HTMLTableCellElement[] => texts.map((text) => h('td', { class: 'amount' }, text));
const words = (...texts: string[]): HTMLTableCellElement[] => texts.map((text) => h('td', {}, text));
const panel = (table: HTMLTableElement): HTMLElement =>
  h('div', { class: 'panel bk-table', tabindex: 0, role: 'region', 'aria-label': table.ariaLabel }, table);

function bookCheck(check: BookkeepingCheck): HTMLElement[] {
  const { ok, problems, totals } = check;
  const sums = longTable(
    ['Currency', 'Debit', 'Credit', ''],
    totals,
    ({ currency, debit, credit, equal }) => h('tr', {}, words(currency), figures(debit, credit), words(equal ? 'equal' : 'differ')),
    { name: 'Sums by currency' },
  );
  return [
    h('h2', {}, 'BOOKKEEPING CHECK'),
    h('p', { class: ok ? 'bk-check ok' : 'bk-check off' }, checkText(check)),
    ...(problems.length
      ? [
          h(
            'ul',
            {},
            problems.map(({ text }) => h('li', {}, text)),
          ),
        ]
      : []),
    ...(totals.length ? [panel(sums)] : []),
  ];
}

const sumRow = ({ account, currency, debit, credit }: LedgerSum): HTMLTableRowElement =>
  h('tr', {}, words(account, currency), figures(debit, credit));

const journalRow = (row: JournalRow): HTMLTableRowElement =>
  h(
    'tr',
    {},
    words(row.date),
    figures(String(row.booking)),
    words(rowText(row), row.debit, row.credit),
    figures(row.amount),
    words(row.bookedBy),
  );

export function ledger(): HTMLElement[] {
  const { check, trialBalance = [], journal = [], building = bank.building } = bank.data!;
  const sheet = () => ledgerSheet({ trialBalance, journal }, building, dayOf(new Date()));
  const name = 'Trial balance';
  const journalTable = longTable(['Value date', 'No.', 'Text', 'Debit', 'Credit', 'Amount', 'Booked by'], journal, journalRow, {
    name: 'Journal',
  });
  journalTable.classList.add('bk-journal');
  return [
    ...(check ? bookCheck(check) : []),
    heading('TRIAL BALANCE', sheet),
    panel(longTable(['Ledger account', 'Currency', 'Debit', 'Credit'], trialBalance, sumRow, { name, empty: 'No bookings yet.' })),
    h('h2', {}, 'JOURNAL'),
    panel(journalTable),
  ];
}
