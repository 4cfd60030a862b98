import { drawInParts, type LongList } from '#ui/draw-in-parts.ts';
import { fill, lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';

const NUMBERS = ['No.', 'Amount', 'Balance', 'Debit', 'Credit', 'Debit less credit', 'Payments', 'Turnover', 'Cards'];

interface Look<Row> {
  name: string;
  columns: readonly string[];
  /** Tells the rows apart. */
  key(row: Row): string | number;
  line(row: Row): HTMLTableRowElement;
  /** The key of the row that is open. */
  open?: string;
  /** What it says without any line. */
  empty?: string;
  class?: string;
  /** Its oldest line comes first, and stands at the foot. */
  newestFirst?: boolean;
}

export const wholeList = <Row>(rows: readonly Row[]): LongList<Row> => ({ count: rows.length, from: 0, rows });

function markOpen(row: HTMLTableRowElement, open: string | undefined): void {
  if (open === undefined) return;
  const isOpen = row.dataset.row === open;
  row.classList.toggle('is-open', isOpen);
  row.querySelector('[aria-pressed]')?.setAttribute('aria-pressed', String(isOpen));
}

interface Shown<Row> {
  list: LongList<Row>;
  look: Look<Row>;
}

/** A table of figures that may have any number of lines. */
export const longTable = <Row>(list: LongList<Row>, look: Look<Row>): HTMLElement =>
  lasting<Shown<Row>>(`table ${look.name}`, [], buildTable, { list, look });

function buildTable<Row>(): Part<Shown<Row>> {
  const table = h('table');
  return {
    node: table,
    show({ list, look: { name, columns, key, line, open, empty, newestFirst, class: kind = '' } }) {
      table.className = `table ${kind}`;
      table.ariaLabel = name;
      const heads = columns.map((label) => h(label ? 'th' : 'td', { class: NUMBERS.includes(label) ? 'amount' : undefined }, label));
      fill(table.tHead ?? table.createTHead(), h('tr', {}, heads));
      drawInParts(table, list, {
        key: (row) => String(key(row)),
        mark: (row) => JSON.stringify(row),
        draw(row) {
          const element = line(row);
          element.dataset.row = String(key(row));
          markOpen(element, open);
          return element;
        },
        lastFirst: newestFirst,
      });
      if (open !== undefined) for (const row of table.querySelectorAll<HTMLTableRowElement>('[data-row]')) markOpen(row, open);
      table.tFoot?.remove();
      if (!list.count && empty) table.append(h('tfoot', {}, h('tr', {}, h('td', { colspan: columns.length, class: 'none' }, empty))));
    },
  };
}
