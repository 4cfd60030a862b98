/*
 * Checks where the buttons lead: an area and a mailbox together give a window's name and address.
 */
import { expect, test } from 'vitest';
import { GLASS_AREAS, GLASS_TEN, placeOf } from './glass-ten.ts';

// Without a mailbox both the name's suffix and the `profile` parameter are left out; `pay` is the
// same for any mailbox given here.
test.each([
  ['mail', 'p1', 'mail-3hmpw', '/?embed=mail&profile=p1'],
  ['letter', 'abc', 'letter-375fut', '/?embed=letter&profile=abc'],
  ['mail', '', 'mail', '/?embed=mail'],
  ['pay', 'p1', 'bank-access', '/bank'],
])('%s of mailbox %j has a window of its own', (area, profile, name, address) =>
  expect(placeOf(area, profile)).toMatchObject({ name, address }),
);

test('every button leads to a place, save those to the chats and the apps', () => {
  expect(GLASS_TEN.filter(([id]) => !placeOf(GLASS_AREAS[id], '')).map(([id]) => id)).toEqual(['chatixo', 'apps']);
});
