import { h } from '#ui/h.ts';
import { bank } from './page.ts';

type Cell = string | Node | (string | Node)[];
const NUMBERS = new Set([
  'Qty.',
  'Nominal value',
  'Market price',
  'Account value',
  'Balance',
  'Free',
  'Limit',
  'Remaining',
  'Price',
  'Quantity',
  'Book value',
  'Value',
  'Crypto amount',
  'Fiat amount',
  'Rate',
  'Fee',
  'Units',
  'Holders',
  'Issued units',
  'In custody',
  'In user accounts',
  'Difference',
  'Amount',
  'Network fee',
]);

/** What a line is about, and the figure that counts: both lead where a table has no room. */
const LEADS = new Set(['Short name', 'Company', 'Short description', 'Security', 'Asset', 'Coin', 'Operation']);
const COUNTS = new Set(['Account value', 'Book value', 'Crypto amount', 'State', 'Amount']);

/** A line that can be chosen: by a press anywhere on it, or with Enter. */
export function row(cells: readonly Cell[], pick?: { isChosen: boolean; choose(): void }): HTMLTableRowElement {
  const cellsShown = cells.map((cell) => h('td', {}, cell));
  if (!pick) return h('tr', {}, cellsShown);
  return h(
    'tr',
    {
      class: pick.isChosen ? 'is-open' : '',
      tabindex: 0,
      'aria-selected': String(pick.isChosen),
      onclick: pick.choose,
      onkeydown(press) {
        if (press.key === 'Enter') pick.choose();
      },
    },
    cellsShown,
  );
}

/** A line in which something can be pressed: its buttons stay those of its record, and so does the focus, when others come or go above it. */
export function recordRow(key: string, cells: readonly Cell[]): HTMLTableRowElement {
  const line = row(cells);
  line.dataset.key = key;
  return line;
}

interface Look {
  name?: string;
  /** Where it is no panel of its own. */
  class?: string;
}

/** A table of a few lines, each made by `row`; `longTable` is for lists that grow. */
export function table(columns: readonly string[], rows: HTMLTableRowElement[], none = '', { name, class: kind }: Look = {}): HTMLElement {
  const leads = columns.findIndex((label) => LEADS.has(label));
  for (const line of rows) {
    const name = line.cells[leads]?.textContent;
    [...line.cells].forEach((cell, place) => {
      const label = columns[place] ?? '';
      cell.dataset.label = label;
      cell.classList.toggle('number', NUMBERS.has(label));
      cell.classList.toggle('leads', place === leads);
      cell.classList.toggle('counts', COUNTS.has(label));
      // Nothing, or the name once more.
      cell.classList.toggle('spare', place !== leads && (cell.textContent === '—' || cell.textContent === name));
    });
  }
  return h(
    'div',
    { class: kind ?? 'panel bk-table sec-table' },
    h(
      'table',
      { class: kind || bank.back || columns.length < 5 ? 'table' : 'table sec-sheets', 'aria-label': name },
      h(
        'thead',
        {},
        h(
          'tr',
          {},
          columns.map((label) => h(label ? 'th' : 'td', { class: NUMBERS.has(label) ? 'number' : '' }, label)),
        ),
      ),
      h('tbody', {}, rows.length ? rows : h('tr', {}, h('td', { class: 'none', colspan: columns.length }, none))),
    ),
  );
}
