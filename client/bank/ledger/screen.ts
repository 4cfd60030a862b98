// The bank's own book: whether it is in order, what its accounts come to, and every booking.
import { h } from '#ui/h.ts';
import { reconciliations } from '../cards/runs.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { partedList } from '../parted-list.ts';
import { request } from '../request.ts';
import { dayOf, rowText } from '../rules/book.ts';
import { checkText } from '../rules/check-text.ts';
import type { BookkeepingCheck, JournalRow, LedgerSum, ListPart } from '../rules/records.ts';
import { ledgerSheet } from '../rules/sheets.ts';
import { feesForm } from './fees.ts';

const figures = (...texts: string[]): HTMLTableCellElement[] => texts.map((text) => h('td', { class: 'amount' }, text));
const words = (...texts: string[]): HTMLTableCellElement[] => texts.map((text) => h('td', {}, text));
const panel = (name: string, ...parts: (HTMLElement | false)[]): HTMLElement =>
  h('div', { class: 'panel bk-table', tabindex: 0, role: 'region', 'aria-label': name }, parts);

function bookCheck(check: BookkeepingCheck): HTMLElement[] {
  const { ok, problems, totals } = check;
  const name = 'Sums by currency';
  const sums = longTable(wholeList(totals), {
    name,
    columns: ['Currency', 'Debit', 'Credit', ''],
    key: ({ currency }) => currency,
    line: ({ currency, debit, credit, equal }) => h('tr', {}, words(currency), figures(debit, credit), words(equal ? 'equal' : 'differ')),
  });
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
    ...(totals.length ? [panel(name, sums)] : []),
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

/** Oldest first, as the bank counts them; the same list while nothing has changed. */
const turned = new WeakMap<readonly JournalRow[], JournalRow[]>();
const NONE: JournalRow[] = [];

function journalRows(): JournalRow[] {
  const { journal = NONE } = bank.data!;
  const rows = turned.get(journal) ?? journal.toReversed();
  turned.set(journal, rows);
  return rows;
}

export function screen(): HTMLElement[] {
  const { check, trialBalance = [], earlierJournal, building = bank.building } = bank.data!;
  const { list, found, paper, searchField } = partedList<JournalRow, ListPart<JournalRow>>({
    key: 'journal',
    newest: { rows: journalRows(), earlier: earlierJournal },
    read: (wanted) => request(`/journal?${new URLSearchParams(wanted)}`),
    told: ({ count }) => `${count.toLocaleString()} found`,
  });
  const sheet = () => paper((journal) => ledgerSheet({ trialBalance, journal }, building, dayOf(new Date())), true);
  const sums = longTable(wholeList(trialBalance), {
    name: 'Trial balance',
    columns: ['Ledger account', 'Currency', 'Debit', 'Credit'],
    key: ({ account, currency }) => `${account} ${currency}`,
    line: sumRow,
    empty: 'No bookings yet.',
  });
  const journal = longTable(list, {
    name: 'Journal',
    class: 'bk-journal',
    columns: ['Value date', 'No.', 'Text', 'Debit', 'Credit', 'Amount', 'Booked by'],
    key: ({ booking }) => booking,
    line: journalRow,
    newestFirst: true,
    empty: found ? 'No booking says so.' : undefined,
  });
  return [
    ...feesForm(),
    ...(check ? bookCheck(check) : []),
    heading('TRIAL BALANCE', sheet),
    panel('Trial balance', sums),
    h('h2', {}, 'JOURNAL'),
    panel('Journal', searchField(), journal),
    ...reconciliations(),
  ];
}
