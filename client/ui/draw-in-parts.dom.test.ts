import { beforeEach, expect, test, vi } from 'vitest';
import { drawInParts, type LongList } from './draw-in-parts.ts';
import { h } from './h.ts';

const COUNT = 100_000;
const numbers = (from: number, count: number): number[] => Array.from({ length: count }, (_, index) => from + index);
const row = {
  key: String,
  mark: String,
  draw: (place: number) => h('tr', {}, h('td', {}, String(place))),
  lastFirst: true,
};
const shown = (): number[] => [...table.querySelectorAll('td:not(.room-for-rows)')].map((cell) => Number(cell.textContent));
const inSight = (): number => Number(document.elementFromPoint(40, 200)?.closest('td')?.textContent || Number.NaN);

let table: HTMLTableElement;
let read: NonNullable<LongList<number>['read']>;
beforeEach(() => {
  scrollTo(0, 0);
  document.documentElement.style.overflowAnchor = 'none';
  document.body.replaceChildren(h('style', {}, 'td { height: 30px; padding: 0 } table { border-spacing: 0; width: 300px }'));
  table = h('table', {}, h('thead', {}, h('tr', {}, h('th', {}, 'No.'))));
  document.body.append(table);
  read = vi.fn(async (from, count) => numbers(from, count));
});
const known = (count = COUNT) => ({
  count,
  from: count - 100,
  rows: numbers(count - 100, 100),
  read: (...of: [number, number]) => read(...of),
});

test('of a hundred thousand rows only those in sight are on the page, wherever one scrolls', async () => {
  const list = known();
  drawInParts(table, list, row);
  expect([shown().length, shown()[0]]).toEqual([50, COUNT - 1]);
  await vi.waitFor(() => expect(table.getBoundingClientRect().height).toBeGreaterThan(2_900_000));
  for (const place of [1_500_000, 2_990_000, 0]) {
    scrollTo(0, place);
    await vi.waitFor(() => expect(Math.abs(COUNT - inSight() - (scrollY + 200) / 30)).toBeLessThan(3));
    await vi.waitFor(() => expect(shown().length).toBeLessThan(500));
  }
  scrollTo(0, 1_500_000);
  await vi.waitFor(() => expect(inSight()).toBeGreaterThan(0));
  const asked = vi.mocked(read).mock.calls.length;
  const before = inSight();
  drawInParts(table, list, row);
  expect([scrollY, inSight(), vi.mocked(read).mock.calls.length]).toEqual([1_500_000, before, asked]);
});

test('rows that could not be read can be asked for again, and are read anew when the list has changed', async () => {
  vi.mocked(read).mockRejectedValueOnce(new Error('The line was lost'));
  document.body.append(h('style', {}, 'td { height: 12px; font-size: 8px; line-height: 1 }'));
  drawInParts(table, known(150), row);
  await vi.waitFor(() => table.querySelector('button')!.click());
  await vi.waitFor(() => expect(shown()).toHaveLength(150));
  vi.mocked(read).mockImplementation(async (from, count) => numbers(from + 0.5, count));
  drawInParts(table, known(151), row);
  await vi.waitFor(() => expect(shown()).toContain(99.5));
  expect(shown()[0]).toBe(150);
});

test('whoever selects rows as they scroll and copies them has all of them, and none of another search', async () => {
  const selection = getSelection()!;
  const copied = (): number[] => {
    document.dispatchEvent(new ClipboardEvent('copy'));
    return [...String(selection).matchAll(/[\d.]+/g)].map(Number);
  };
  const words = (place: number) => [...table.querySelectorAll('td')].find(({ textContent }) => textContent === String(place))!.firstChild!;
  drawInParts(table, { count: 300, from: 0, rows: numbers(0, 300) }, row);
  selection.collapse(words(299), 0);
  scrollTo(0, 6000);
  await vi.waitFor(() => expect(shown()).toContain(100));
  await vi.waitFor(() => expect(shown()).not.toContain(240));
  selection.extend(words(100), 3);
  expect(copied()).toEqual(numbers(100, 200).toReversed());
  await vi.waitFor(() => expect(shown()).not.toContain(240));
  expect(shown()).toContain(299);
  selection.removeAllRanges();
  scrollTo(0, 9000);
  await vi.waitFor(() => expect(shown()).not.toContain(299));

  scrollTo(0, 0);
  await vi.waitFor(() => expect(shown()).not.toContain(60));
  vi.mocked(read).mockImplementation(async (from, count) => numbers(from + 0.5, count));
  drawInParts(table, { count: 250, from: 200, rows: numbers(200.5, 50), of: 'rent', read }, row);
  await vi.waitFor(() => expect(shown().filter(Number.isInteger)).toEqual([]));
  selection.selectAllChildren(table);
  expect(copied().filter(Number.isInteger)).toEqual([]);
});
