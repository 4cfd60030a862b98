import { h } from '#ui/h.ts';

/** So many lines stand there at once; the others follow, so that a press is answered within a frame. */
const AT_ONCE = 30;
const A_FRAME = 200;
const NUMBERS = ['No.', 'Amount', 'Balance', 'Debit', 'Credit'];

/** A table of figures that may have thousands of lines. Without any it says `empty`, if that is given. */
export function longTable<Row>(
  columns: readonly string[],
  rows: readonly Row[],
  line: (row: Row) => HTMLTableRowElement,
  { name, empty }: { name: string; empty?: string },
): HTMLTableElement {
  const heads = columns.map((label) => h(label ? 'th' : 'td', { class: NUMBERS.includes(label) ? 'amount' : undefined }, label));
  const table = h('table', { class: 'table', 'aria-label': name }, h('thead', {}, h('tr', {}, heads)));
  const fill = (from: number, count: number): void => {
    table.append(h('tbody', {}, rows.slice(from, from + count).map(line)));
    const next = from + count;
    if (next < rows.length) requestAnimationFrame(() => table.isConnected && fill(next, A_FRAME));
  };
  if (rows.length) fill(0, AT_ONCE);
  else if (empty) table.append(h('tbody', {}, h('tr', {}, h('td', { colspan: columns.length, class: 'none' }, empty))));
  return table;
}
