import { expect, test } from 'vitest';
import { flag, joinPhone, splitPhone, wholePhone } from './phone-numbers.ts';

test.each([
  ['+43 664 123', 'DE', '', 'AT', '664 123'],
  ['0043/664-123', '', '', 'AT', '664-123'],
  ['+1 (212) 555', 'AT', 'CA', 'CA', '(212) 555'],
  ['+1 212 555', '', '', 'US', '212 555'],
  ['+1 212 555', 'PR', 'CA', 'PR', '212 555'],
  ['+590 1', '', '', 'GP', '1'],
  ['0664 123', 'AT', '', 'AT', '0664 123'],
  ['+999 12', 'DE', '', 'DE', '+999 12'],
  ['+', 'DE', '', 'DE', '+'],
])('%s with %s chosen and an address in %s is %s and %s', (text, chosen, country, code, number) =>
  expect(splitPhone(text, chosen, country)).toEqual({ code, number }),
);

test.each([
  ['AT', '0664 123', '+43 664 123'],
  ['IT', '06 123', '+39 06 123'],
  ['SM', '0549 1', '+378 0549 1'],
  ['DE', '0049 30', '0049 30'],
  ['AT', '0 664', '+43 0 664'],
  ['DE', '+43 1', '+43 1'],
  ['', '0664', '0664'],
  ['AT', ' ', ''],
])('%s and %s are kept as %s', (code, number, text) => expect(joinPhone(code, number)).toBe(text));

test.each([
  ['612 345 678', 'Spain', 'en-GB', '+34 612 345 678'],
  ['612 345 678', 'Spanien', 'de-AT', '+34 612 345 678'],
  ['0664 123', '', 'de-AT', '+43 664 123'],
  ['(0)664 123', 'at', 'en', '+43 664 123'],
  ['+43 (0)664 123', 'Spain', 'en', '+43 664 123'],
  ['0043 (0) 664 123', '', 'en', '+43 664 123'],
  ['+39 (0)6 123', '', 'en', '+39 06 123'],
  ['+1 (212) 555', 'Atlantis', 'en', '+1 (212) 555'],
  ['', 'Spain', 'en', ''],
])('%s of somebody in %s is dialled as it is read in %s: %s', (text, country, language, number) =>
  expect(wholePhone(text, country, language)).toBe(number),
);

test('only two capitals have a flag', () => expect([flag('AT'), flag('at'), flag('AUT')]).toEqual(['🇦🇹', '', '']));
