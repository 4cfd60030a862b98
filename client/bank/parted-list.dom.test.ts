import { expect, test } from 'vitest';
import { bank } from './page.ts';
import { partedList } from './parted-list.ts';
import type { ListPart } from './rules/records.ts';
import type { BankSheet, LongRows } from './rules/sheet-layout.ts';

test('a paper holds every row of a long list once, in its order, also when the line loses a part', async () => {
  bank.status = document.createElement('p');
  const all = Array.from({ length: 4600 }, (_, row) => row);
  let lost = true;
  const { paper } = partedList<number, ListPart<number>>({
    key: 'numbers',
    newest: { rows: all.slice(4500), earlier: 4500 },
    async read({ from, count }) {
      if (from === '2000' && lost) {
        lost = false;
        throw new TypeError('The line was lost');
      }
      return { count: all.length, from: Number(from), rows: all.slice(Number(from), Number(from) + Number(count)) };
    },
    told: () => '',
  });
  const printed = async (newestFirst: boolean): Promise<number[]> => {
    let rows!: LongRows<number>;
    paper((given) => {
      rows = given;
      return {} as BankSheet;
    }, newestFirst);
    const read: number[] = [];
    for await (const row of rows) read.push(row);
    return read;
  };
  expect(await printed(false)).toEqual(all);
  expect(await printed(true)).toEqual(all.toReversed());
});
