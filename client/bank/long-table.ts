import { h } from '#ui/h.ts';

/** What is in sight stands there at once; the other lines follow, so that a press is answered within a frame. */
const LOWEST_LINE = 30;
const A_FRAME = 200;
const NUMBERS = ['No.', 'Amount', 'Balance', 'Debit', 'Credit'];

interface Look {
  name: string;
  /** What it says without any line. */
  empty?: string;
  /** How far down it is looked at, in pixels: whoever has scrolled there stays there when it is drawn again. */
  depth?: number;
}

/** A table of figures that may have thousands of lines. */
export function longTable<Row>(
  columns: readonly string[],
  rows: readonly Row[],
  line: (row: Row) => HTMLTableRowElement,
  { name, empty, depth = scrollY + innerHeight }: Look,
): HTMLTableElement {
  const heads = columns.map((label) => h(label ? 'th' : 'td', { class: NUMBERS.includes(label) ? 'amount' : undefined }, label));
  const table = h('table', { class: 'table', 'aria-label': name }, h('thead', {}, h('tr', {}, heads)));
  const fill = (from: number, count: number): void => {
    table.append(h('tbody', {}, rows.slice(from, from + count).map(line)));
    const next = from + count;
    if (next < rows.length) requestAnimationFrame(() => table.isConnected && fill(next, A_FRAME));
  };
  if (rows.length) fill(0, Math.ceil(depth / LOWEST_LINE));
  else if (empty) table.append(h('tbody', {}, h('tr', {}, h('td', { colspan: columns.length, class: 'none' }, empty))));
  return table;
}
