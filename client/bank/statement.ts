import { h } from '#ui/h.ts';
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
  );
}

/** An account's bookings, newest first, with the ways to take them along. */
export function statement(account: BankAccount, rows: readonly StatementRow[]): HTMLElement[] {
  const title = `STATEMENT · ${account.number} · ${account.currency}`;
  const columns = ['Value date', 'No.', 'Text', 'Counter account', 'Amount', 'Balance'];
  const table = longTable(columns, rows.toReversed(), line, { name: title, empty: 'No bookings yet.' });
  table.classList.add('bk-statement');
  const sheet = () => statementSheet(account, rows, typeLabel(account.type), dayOf(new Date()));
  return [heading(title, bank.demo ? undefined : sheet), h('div', { class: 'panel bk-table' }, table)];
}
