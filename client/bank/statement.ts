// An account's bookings as the bank shows them: the newest at once, the others as one scrolls to them or looks for them.
import { h } from '#ui/h.ts';
import { longTable } from './long-table.ts';
import { bank, typeLabel } from './page.ts';
import { heading } from './paper/heading.ts';
import { partedList } from './parted-list.ts';
import { money } from './parts.ts';
import { request } from './request.ts';
import { reverseButton } from './reverse-button.ts';
import { accountRef, dayOf } from './rules/book.ts';
import type { BankAccount, StatementPart, StatementRow } from './rules/records.ts';
import type { BankSheet, Rows } from './rules/sheet-layout.ts';
import { statementSheet } from './rules/sheets.ts';

/** What came along of a side's bookings: the newest, and how many there are before them. */
interface Newest {
  rows: readonly StatementRow[];
  earlier?: number;
}

interface Bookings {
  title: string;
  /** One side of the bank's book. */
  side: string;
  /** Absent while they are still to come. */
  newest: Newest | undefined;
  /** The paper that says the same, with all of these rows. Without it there is none. */
  sheet?(rows: Rows<StatementRow>): BankSheet;
}

const date = new Intl.DateTimeFormat(undefined, { day: '2-digit', month: 'short', year: 'numeric', timeZone: 'UTC' });

function line(row: StatementRow): HTMLTableRowElement {
  const more = [row.reference, row.reversed && 'reversed'].filter(Boolean);
  return h(
    'tr',
    {},
    h('td', { class: 'date' }, h('time', { datetime: row.date }, date.format(new Date(row.date)))),
    h('td', { class: 'no amount' }, row.booking),
    h('td', { class: 'text' }, row.text, more.length > 0 && h('small', {}, ` · ${more.join(' · ')}`)),
    h('td', { class: 'other' }, row.counterpart),
    h('td', { class: row.amount.startsWith('-') ? 'change amount' : 'change amount gain' }, money(row.amount)),
    h('td', { class: 'balance amount' }, money(row.balance)),
    bank.back && [h('td', { class: 'by' }, row.bookedBy), h('td', { class: 'undo' }, reverseButton(row))],
  );
}

const sums = ({ count, moneyIn, moneyOut }: StatementPart): string =>
  [`${count.toLocaleString()} found`, moneyIn && `in ${moneyIn}`, moneyOut && `out ${moneyOut}`].filter(Boolean).join(' · ');

/** The bookings of one side of the book with their heading, newest first. Staff also see who booked, and can take a booking back. */
export function bookings({ title, side, newest, sheet }: Bookings): HTMLElement[] {
  const address = `/statements/${encodeURIComponent(bank.back ? side : side.replace('acc:', ''))}`;
  const { list, found, paper, searchField } = partedList<StatementRow, StatementPart>({
    key: side,
    newest,
    read: (wanted) => request(`${address}?${new URLSearchParams(wanted)}`),
    told: sums,
  });
  const table = longTable(list, {
    name: title,
    class: 'bk-statement',
    columns: ['Value date', 'No.', 'Text', 'Counter account', 'Amount', 'Balance', ...(bank.back ? ['Booked by', ''] : [])],
    key: ({ id }) => id,
    line,
    newestFirst: true,
    empty: !newest ? 'Loading…' : found ? 'No booking says so.' : 'No bookings yet.',
  });
  return [
    heading(title, sheet && newest && (() => paper(sheet))),
    h('div', { class: 'panel bk-table', dataset: { key: `bookings ${side}` } }, searchField(), table),
  ];
}

/** An account's bookings, with the ways to take them along. */
export function statement(account: BankAccount, known: Newest | undefined): HTMLElement[] {
  const title = `STATEMENT · ${account.number} · ${account.currency}`;
  const sheet = (rows: Rows<StatementRow>): BankSheet => statementSheet(account, rows, typeLabel(account.type), dayOf(new Date()));
  return bookings({ title, side: accountRef(account.id), newest: known, sheet: bank.demo ? undefined : sheet });
}
