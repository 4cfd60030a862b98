import { h } from '#ui/h.ts';
import { reverseButton } from './back-office/reverse-button.ts';
import { longTable } from './long-table.ts';
import { bank, typeLabel } from './page.ts';
import { heading } from './paper/heading.ts';
import { money } from './parts.ts';
import { dayOf } from './rules/book.ts';
import type { BankAccount, StatementRow } from './rules/records.ts';
import { statementSheet } from './rules/sheets.ts';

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

/** Newest first; without rows they are still to come. Staff also see who booked, and can take a booking back. */
export function bookingsTable(rows: readonly StatementRow[] | undefined, name: string): HTMLElement {
  const columns = ['Value date', 'No.', 'Text', 'Counter account', 'Amount', 'Balance', ...(bank.back ? ['Booked by', ''] : [])];
  const table = longTable(columns, rows?.toReversed() ?? [], line, { name, empty: rows ? 'No bookings yet.' : 'Loading…' });
  table.classList.add('bk-statement');
  return h('div', { class: 'panel bk-table' }, table);
}

/** An account's bookings, with the ways to take them along. */
export function statement(account: BankAccount, rows: readonly StatementRow[] | undefined): HTMLElement[] {
  const title = `STATEMENT · ${account.number} · ${account.currency}`;
  const sheet = () => statementSheet(account, rows ?? [], typeLabel(account.type), dayOf(new Date()));
  return [heading(title, bank.demo || !rows ? undefined : sheet), bookingsTable(rows, title)];
}
