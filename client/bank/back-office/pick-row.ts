import { h } from '#ui/h.ts';

/** A line of a list that opens something: a press anywhere on it does, and its name is the button for the keyboard. */
export function pickRow(mark: string, name: string, isOpen: boolean, open: () => void, cells: (string | Node)[]): HTMLTableRowElement {
  const button = h('button', { type: 'button', class: 'bk-pick', 'aria-pressed': String(isOpen), dataset: { mark } }, name);
  return h(
    'tr',
    { class: isOpen ? 'is-open' : undefined, onclick: open },
    h('td', {}, button),
    cells.map((cell) => h('td', {}, cell)),
  );
}
