/*
 * Checks three small helpers of the chat column: what is accepted from the desk, how a frame meets
 * a phone's edges, and which colour letters get. The desk's values arrive untyped, so the cases
 * include wrong ones.
 */
import { expect, test } from 'vitest';
import { avatarColour } from './avatar-colour.ts';
import { isDeskPhoto, meetingPeople } from './desk-messages.ts';
import { fillsPhone, insetsAt } from './screen-edges.ts';

test('the column shows the first twelve of a meeting, and takes only the desk’s own picture', () => {
  const people = meetingPeople(Array.from({ length: 15 }, (_, id) => ({ id, name: 'n'.repeat(100) })));
  // The number 0 becomes the text '0' and is not taken for a missing id.
  expect([people.length, people[0]]).toEqual([12, { id: '0', name: 'n'.repeat(80) }]);
  expect([meetingPeople('no list'), meetingPeople([null])]).toEqual([[], [{ id: '', name: '' }]]);
  const photo = { photo: 'blob:http://localhost:8080/1-2', x: 0, y: -4, w: 10, h: 10 };
  expect(isDeskPhoto(photo)).toBe(true);
  // Each case spoils one field of a good photo: the scheme, a quote and bracket in the address, an
  // empty width, or a place that is no finite number.
  for (const other of [{ photo: 'https://elsewhere.example/a' }, { photo: 'blob:a")' }, { w: 0 }, { x: Number.NaN }])
    expect(isDeskPhoto({ ...photo, ...other })).toBe(false);
});

test('a frame takes the room of a phone’s bars only where it touches them', () => {
  // Its top is one pixel off the edge and still counts as touching.
  const box = { top: 1, bottom: 844, left: 0, right: 390, width: 390 };
  const inset = { top: '47px', bottom: '34px' };
  expect(insetsAt(box, 844, inset)).toEqual(inset);
  expect(insetsAt({ ...box, top: 40, bottom: 800 }, 844, inset)).toEqual({ top: '0px', bottom: '0px' });
  const screen = { width: 390, height: 844 };
  expect([
    fillsPhone(box, 390, screen),
    fillsPhone({ ...box, left: 8 }, 390, screen),
    fillsPhone(box, 390, { width: 1440, height: 900 }),
  ]).toEqual([true, false, false]);
});

test.each([
  ['AB', '#1b9aaa'],
  ['JD', '#2f6fb5'],
  ['#', '#7d5bc4'],
])('the letters %s have the colour %s', (letters, colour) => expect(avatarColour(letters)).toBe(colour));
