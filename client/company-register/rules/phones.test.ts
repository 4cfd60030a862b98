import { expect, test } from 'vitest';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { keptPhone, shownPhone } from './phones.ts';

test.each([
  ['AT', '0660 123', '+43 660 123'],
  ['IT', '06 1', '+39 06 1'],
  ['AT', '+1 212 555', '+1 212 555'],
  ['AT', '0049 30 1', '0049 30 1'],
  ['', '0660 123', '0660 123'],
])('with %s chosen, %s is kept as %s', (code, number, kept) => expect(keptPhone({ code, number })).toBe(kept));

test.each([
  ['+43 660 12 34 56', 'AT', '660 12 34 56'],
  ['+1 212 555', 'US', '212 555'],
  ['0660 123', '', '0660 123'],
  ['0043 660 123', '', '0043 660 123'],
  ['+999 1', '', '+999 1'],
])('%s is shown as %s and %s', (kept, code, number) => expect(shownPhone(kept)).toEqual({ code, number }));

test('a number of every country comes back as the same number', () => {
  for (const { code, dial } of ZUVEDIZUZ_COUNTRIES) {
    const kept = keptPhone({ code, number: '0660 12 34 56' });
    expect(kept, code).toMatch(new RegExp(`^\\+${dial} 0?660 12 34 56$`));
    expect(keptPhone(shownPhone(kept)), code).toBe(kept);
  }
});
