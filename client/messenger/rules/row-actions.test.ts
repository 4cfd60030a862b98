import { expect, test } from 'vitest';
import type { ChatEntry } from './records.ts';
import { actionsOf, nextPins, restOf, slideTo } from './row-actions.ts';

test.each([
  ['contact', 'Unpin, Archive'],
  ['group', 'Unpin, Archive, Delete'],
  ['member', 'Unpin, Archive, Delete, Unblock'],
] as const)('a %s offers %s', (kind, labels) => {
  const entry = { key: 'one', kind, profileId: 'jonas', name: 'Jonas' } as ChatEntry;
  const offers = actionsOf(entry, { pins: ['one'], archived: ['jonas'], blocked: ['jonas'] });
  expect(offers.map(({ label }) => label).join(', ')).toBe(labels);
});

test('five chats are pinned at most, and those that are gone take no place', () => {
  const pins = ['a', 'b', 'c', 'd', 'e'];
  expect(nextPins(pins, 'f', true, new Set([...pins, 'f']))).toBeUndefined();
  expect(nextPins(pins, 'f', true, new Set(['a', 'c', 'd', 'e', 'f']))).toEqual(['f', 'a', 'c', 'd', 'e']);
  expect(nextPins(pins, 'b', false, new Set(pins))).toEqual(['a', 'c', 'd', 'e']);
});

test('a row stays open when it was slid past half of the way', () => {
  const range = { start: 60, end: 80 };
  expect([-200, -41, -40, 0, 30, 31, 200].map((offset) => restOf(slideTo(offset, range), range))).toEqual([-80, -80, 0, 0, 0, 60, 60]);
});
