// Which records at hand hold what somebody searches for.
import { searchable } from './searchable.ts';

/** As many as the search shows altogether. */
export const MOST_FOUND = 12;
const prepared = new WeakMap<object, string>();

/** The given values in one line, as searches compare them; lists are flattened, what is empty is left out. */
export function searchText(...values: unknown[]): string {
  const there = values.flat(20).filter((value) => value !== undefined && value !== null && value !== '');
  return searchable(there.join(' '));
}

/** The first records that hold the query as one piece. `searched` names what of a record counts; it is read once a record. */
export function matching<Item extends object>(items: readonly Item[], query: string, searched: (item: Item) => unknown): Item[] {
  const needle = searchable(query.trim());
  const found: Item[] = [];
  if (!needle) return found;
  for (const item of items) {
    if (found.length === MOST_FOUND) break;
    const text = prepared.get(item) ?? searchText(searched(item));
    prepared.set(item, text);
    if (text.includes(needle)) found.push(item);
  }
  return found;
}
