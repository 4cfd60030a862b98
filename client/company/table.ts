import { h } from '#ui/h.ts';
import { companyMoney } from './rules/numbers.ts';

/** A label, and a figure for each further column; an empty one stays empty. */
export type Figures = [label: string, ...amounts: string[]];

interface Group {
  title?: string;
  rows: readonly Figures[];
  total?: Figures;
}

/** A table of money: the first column says what, the others how much. */
export function companyTable(head: readonly string[], groups: readonly Group[]): HTMLElement {
  const cells = ([label, ...amounts]: Figures): HTMLElement[] => [
    h('th', { scope: 'row' }, label),
    ...amounts.map((amount) => h('td', { class: 'amount num' }, amount && companyMoney(amount))),
  ];
  const table = h(
    'table',
    { class: 'table company-table' },
    h(
      'thead',
      {},
      h(
        'tr',
        {},
        head.map((title, place) => h('th', { scope: 'col', class: place > 0 ? 'amount num' : '' }, title)),
      ),
    ),
    groups.map(({ title, rows, total }) =>
      h(
        'tbody',
        {},
        !!title && h('tr', { class: 'company-title' }, h('th', { colspan: head.length, scope: 'rowgroup' }, title)),
        rows.map((row) => h('tr', {}, cells(row))),
        !!total && h('tr', { class: 'company-total' }, cells(total)),
      ),
    ),
  );
  return h('div', { class: 'company-scroll', tabindex: 0, role: 'region', 'aria-label': 'Table' }, table);
}
