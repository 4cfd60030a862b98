import { expect, test } from 'vitest';
import { emptyHistory, endOfChange, recordSnapshot } from './history.ts';

const letter = (...pages: string[]) => ({ pages, placed: pages.map(() => '') });

test('a hundred changes can be taken back, and what did not change is none', () => {
  const history = emptyHistory(letter('0'));
  for (let change = 1; change <= 101; change += 1) {
    recordSnapshot(history, letter(String(change)));
    recordSnapshot(history, letter(String(change)));
  }
  expect([history.past.length, history.past[0]!.pages, history.current!.pages]).toEqual([100, ['1'], ['101']]);
  history.future.push(letter('x'));
  recordSnapshot(history, letter('101'));
  expect(history.future).toHaveLength(1);
  recordSnapshot(history, letter('101', 'more'));
  expect(history.future).toEqual([]);
});

test.each([
  ['Dear Ann', 'Dear Ann', undefined],
  ['Dear Ann, hello', 'Dear Ann', 8],
  ['Dear', 'Dear Ann', 8],
  ['one big cat', 'one cat', 4],
  ['aaa', 'aa', 2],
  ['Ann\n\nat noon', 'Ann\nat noon', 3],
  ['Ann\nabc\nat noon', 'Ann\nat noon', 3],
  ['Ann\nat noon', 'Ann\nabc\nat noon', 7],
  ['Annat noon', 'Ann\nat noon', 3],
  ['Ann\nat noon', 'Ann\n\nat noon', 4],
])('from %j to %j the change ends behind %s letters', (before, after, end) => expect(endOfChange(before, after)).toBe(end));
