import { h } from '#ui/h.ts';
import { bank, typeLabel } from './page.ts';
import { heading } from './paper/heading.ts';
import { money } from './parts.ts';
import { dayOf } from './rules/book.ts';
import type { BankAccount, StatementRow } from './rules/records.ts';
import { statementSheet } from './rules/sheets.ts';

/** So many lines stand there at once; the others follow, so that a press is answered within a frame. */
const AT_ONCE = 30;
const A_FRAME = 200;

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

function fill(table: HTMLTableElement, rows: readonly StatementRow[], from: number, count: number): void {
  table.append(h('tbody', {}, rows.slice(from, from + count).map(line)));
  const next = from + count;
  if (next < rows.length) requestAnimationFrame(() => table.isConnected && fill(table, rows, next, A_FRAME));
}

/** An account's bookings, newest first, with the ways to take them along. */
export function statement(account: BankAccount, rows: readonly StatementRow[]): HTMLElement[] {
  const title = `STATEMENT · ${account.number} · ${account.currency}`;
  const table = h(
    'table',
    { class: 'table bk-statement', 'aria-label': title },
    h(
      'thead',
      {},
      h(
        'tr',
        {},
        ['Value date', 'No.', 'Text', 'Counter account', 'Amount', 'Balance'].map((label) =>
          h('th', { class: ['No.', 'Amount', 'Balance'].includes(label) ? 'amount' : undefined }, label),
        ),
      ),
    ),
  );
  if (rows.length) fill(table, rows.toReversed(), 0, AT_ONCE);
  else table.append(h('tbody', {}, h('tr', {}, h('td', { colspan: 6, class: 'none' }, 'No bookings yet.'))));
  const sheet = () => statementSheet(account, rows, typeLabel(account.type), dayOf(new Date()));
  return [heading(title, bank.demo ? undefined : sheet), h('div', { class: 'panel bk-table' }, table)];
}
