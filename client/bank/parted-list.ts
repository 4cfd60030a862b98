// A long list of the bank: its newest part came along, and the rest is read as one scrolls to it, looks for something, or takes it along.
import { retry } from '#page/waiting/retry.ts';
import type { LongList } from '#ui/draw-in-parts.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { render } from './page.ts';
import type { ListPart } from './rules/records.ts';
import type { BankSheet, LongRows } from './rules/sheet-layout.ts';
import { writtenDay } from './rules/written-day.ts';
import { say } from './status-line.ts';

interface Parted<Row, Part extends ListPart<Row>> {
  /** Tells this list from the others. */
  key: string;
  /** The newest rows, oldest first, and how many stand before them. Absent while they are still to come. */
  newest: { rows: readonly Row[]; earlier?: number } | undefined;
  /** Asks the bank for a part: `from`, `count` and what to `find`, with the `day` that it may mean. */
  read(wanted: Record<string, string>): Promise<Part>;
  /** What was found, in few words. */
  told(found: Part): string;
}

interface Found extends ListPart<unknown> {
  of: string;
}

interface Search {
  words: string;
  found?: Found;
  /** The rows among which it was looked for: with others, it is looked for again. */
  among?: readonly unknown[];
}
const searches = new Map<string, Search>();
const finds = newest();
const PAUSE_MS = 250;
const READ_AT_ONCE = 2000;
/** One of fifty parts that the line lost is no reason to begin anew. */
const SHORT_WAITS = [700, 2000];
let pause: ReturnType<typeof setTimeout> | undefined;

const wish = (words: string): Record<string, string> => {
  const day = writtenDay(words);
  return { find: words, ...(day && { day }) };
};

export function partedList<Row, Part extends ListPart<Row>>(parted: Parted<Row, Part>) {
  const { key, newest: known, read, told } = parted;
  const { rows = [], earlier = 0 } = known ?? {};
  const find = (words: string, wait = PAUSE_MS): void => {
    clearTimeout(pause);
    const wanted = finds();
    searches.set(key, { words, among: rows, found: words ? searches.get(key)?.found : undefined });
    if (!words) {
      render();
      return;
    }
    pause = setTimeout(async () => {
      try {
        const found = await retry(() => read(wish(words)), { waits: SHORT_WAITS });
        if (!wanted()) return;
        searches.set(key, { words, among: rows, found: { ...found, of: words } });
        render();
      } catch (failure) {
        if (wanted()) say((failure as Error).message, true);
      }
    }, wait);
  };
  const search = searches.get(key);
  if (search?.words && known && search.among !== rows) find(search.words, 0);
  const found = search?.found as (Part & Found) | undefined;
  const part: ListPart<Row> = found ?? { count: earlier + rows.length, from: earlier, rows: rows as Row[] };
  const readPart = async (from: number, count: number): Promise<readonly Row[]> =>
    (await read({ from: String(from), count: String(count), ...(found && wish(search!.words)) })).rows;
  /** They are read while the paper is written, each part while the one before it is on its way to paper. */
  const all = (newestFirst: boolean): LongRows<Row> => ({
    length: part.count,
    async *[Symbol.asyncIterator]() {
      const partAt = (read: number): Promise<readonly Row[]> | undefined => {
        const count = Math.min(READ_AT_ONCE, part.from - read);
        if (count <= 0) return undefined;
        const rows = retry(() => readPart(newestFirst ? part.from - read - count : read, count), { waits: SHORT_WAITS });
        // Whoever awaits it hears of a failure.
        rows.catch(() => {});
        return rows;
      };
      let next = partAt(0);
      if (next) say(`Reading ${part.count.toLocaleString()} bookings…`);
      if (newestFirst) yield* part.rows.toReversed();
      for (let read = READ_AT_ONCE; next; read += READ_AT_ONCE) {
        const rows = await next;
        next = partAt(read);
        yield* newestFirst ? rows.toReversed() : rows;
      }
      if (!newestFirst) yield* part.rows;
    },
  });

  return {
    found,
    list: { ...part, of: found?.of, read: readPart } satisfies LongList<Row>,
    /** The list as paper. What it was searched for stands on it: nobody takes a part for the whole. */
    paper(sheet: (rows: LongRows<Row>) => BankSheet, newestFirst = false): BankSheet {
      const paper = sheet(all(newestFirst));
      return found ? { ...paper, facts: [...paper.facts, ['Only bookings with', search!.words]] } : paper;
    },
    /** Only where there is more than one sees. */
    searchField: () =>
      (earlier > 0 || !!search?.words) &&
      h(
        'div',
        { class: 'bk-search', dataset: { key: 'search' } },
        h(
          'label',
          { class: 'search' },
          icon('i-search'),
          h('input', {
            type: 'search',
            value: search?.words,
            placeholder: 'Text, day, amount or account',
            'aria-label': 'Search bookings',
            oninput: ({ currentTarget }) => find((currentTarget as HTMLInputElement).value.trim()),
          }),
        ),
        h('small', { role: 'status' }, found ? told(found) : `${part.count.toLocaleString()} bookings`),
      ),
  };
}
