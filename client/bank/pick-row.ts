import { h } from '#ui/h.ts';

/** A line of a list that opens something: a press anywhere on it does, and its name is the button for the keyboard. */
export const pickRow = (name: string, open: () => void, cells: (string | Node)[]): HTMLTableRowElement =>
  h(
    'tr',
    { onclick: open },
    h('td', {}, h('button', { type: 'button', class: 'bk-pick', 'aria-pressed': 'false' }, name)),
    cells.map((cell) => h('td', {}, cell)),
  );
