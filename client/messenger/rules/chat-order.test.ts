import { expect, test } from 'vitest';
import { chatOrder } from './chat-order.ts';
import { fadeMarks } from './edge-fades.ts';
import type { ChatEntry, LatestMessage } from './records.ts';

const entries = ['a', 'b', 'c', 'd'].map((key): ChatEntry => ({ key, kind: 'member', name: key, nickname: '', detail: '' }));
const at = (sentAt: string) => ({ sentAt }) as LatestMessage;

test.each([
  ['the given order without messages and pins', undefined, undefined, 'abcd'],
  ['the newest first', { b: at('2026-05-04T10:00:00Z'), d: at('2026-05-04T11:00:00Z') }, [], 'dbac'],
  ['pins above them all, as they were pinned', { a: at('2030-01-01') }, ['c', 'gone', 'b'], 'cbad'],
  ['a time that cannot be read between the readable and none', { c: at('soon'), d: at('2026-01-01') }, [], 'dcab'],
])('chats stand in %s', (_, latest, pins, expected) =>
  expect(
    chatOrder(entries, latest, pins)
      .map(({ entry }) => entry.key)
      .join(''),
  ).toBe(expected),
);

const box = { top: 100, bottom: 500 };
const row = (top: number, height = 50) => ({ top, bottom: top + height, height });
const marksOf = (marks: ReturnType<typeof fadeMarks>) => marks && Object.values(marks).map((value) => Number.parseFloat(value));

test.each([
  ['a row under the head', row(110), { above: 100, below: 300 }, false, [700, 780, -20, 60, 0.275]],
  ['the same row of a list at its start', row(110), { above: 0, below: 400 }, false, undefined],
  ['a row that sticks out above', row(80), { above: 0, below: 400 }, false, [760, 840, 40, 78, 0]],
  ['a row of a list that cannot move', row(110), { above: 0, below: 0 }, false, undefined],
  ['a row that sticks out below', row(470), { above: 0, below: 0 }, false, [22, 60, -740, -740, 0]],
  ['the same row of a list that fades at its top alone', row(470), { above: 0, below: 0 }, true, undefined],
  ['a row without height', row(110, 0), { above: 100, below: 300 }, false, undefined],
  ['a row out of sight', row(20), { above: 100, below: 300 }, false, undefined],
])('%s fades as it should', (_, rect, moved, footless, expected) => {
  const marks = marksOf(fadeMarks(box, rect, moved, footless));
  if (expected) expect(marks).toEqual(expected.map((value) => expect.closeTo(value, 6)));
  else expect(marks).toBeUndefined();
});
