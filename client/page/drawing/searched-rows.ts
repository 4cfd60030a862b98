// A list of any length with a search in it. What is found is a list of its own, and as long as it likes.
import type { RowDrawing } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { type LongRows, longRows } from '#ui/long-rows.ts';
import { newest } from '#ui/newest.ts';

export interface RowsRead<Item> {
  entries: readonly Item[];
  /** How many there are with this text. */
  count: number;
}

interface Ways<Item> extends RowDrawing<Item> {
  /** What the list is called. */
  label: string;
  /** So many rows are read at a time. */
  page: number;
  read(from: number, text: string): Promise<RowsRead<Item>>;
}

interface SearchedRows<Item> extends Pick<LongRows<Item>, 'redraw'> {
  search: HTMLElement;
  rows: HTMLElement;
  /** Shows how many rows the list has, and the first of them. Of a list that is known whole everything is in sight, and nobody searches. */
  show(count: number, first: readonly Item[]): void;
}

const PAUSE = 250;

export function searchedRows<Item>({ label, read, ...ways }: Ways<Item>): SearchedRows<Item> {
  let known: RowsRead<Item> = { entries: [], count: 0 };
  const words = `Search ${label.toLowerCase()}`;
  const field = h('input', { type: 'search', placeholder: words, 'aria-label': words, autocomplete: 'off', 'data-unkept': '' });
  const search = h('div', { class: 'search' }, icon('i-search'), field);
  const none = h('p', { class: 'quiet', role: 'status' });
  const text = (): string => field.value.trim();
  const list = longRows<Item>({ ...ways, label, read: async (from) => (await read(from, text())).entries });

  const searches = newest();
  async function find(): Promise<void> {
    const isWanted = searches();
    const wanted = text();
    none.textContent = '';
    if (!wanted) return list.show(known.count, known.entries, true);
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const found = isWanted() ? await read(0, wanted).catch(() => undefined) : undefined;
    if (!found || !isWanted()) return;
    list.show(found.count, found.entries, true);
    if (found.count === 0) none.textContent = 'Nothing found.';
  }
  field.addEventListener('input', () => void find());

  return {
    search,
    rows: h('div', {}, list.node, none),
    redraw: list.redraw,
    show(count, entries) {
      known = { count, entries };
      search.hidden = count <= entries.length;
      if (text()) void find();
      else list.show(count, entries);
    },
  };
}
