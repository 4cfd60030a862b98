import { expect, test } from 'vitest';
import { composeSheet } from './compose.ts';

test.each([
  ['25/04/2031', '2031-04-25'],
  ['4-25-2031', '2031-04-25'],
  ['04/04/2031', '2031-04-04'],
  ['03.04.2031', '2031-04-03'],
  ['03.04.31', '2031-04-03'],
  ['30 June 2031', '2031-06-30'],
  ['June 30, 2031 (5 years)', '2031-06-30'],
  // These name no day.
  ['June 2031', undefined],
  ['end of 2031', undefined],
  ['31 February 2031', undefined],
  // Nobody can tell which of them is the month.
  ['03/04/2031', undefined],
  ['03 / 04 / 2031', undefined],
  ['03/04/31', undefined],
])('a maturity of %s is %s', (written, maturity) => {
  const { data, check } = composeSheet(`Bond\nMaturity: ${written}`);
  expect([data.maturity, check.some((line) => line.includes(written))]).toEqual([maturity, !maturity]);
});

test.each(['Austria', 'AT'])('a domicile of %s is chosen', (written) => {
  expect(composeSheet(`Domicile: ${written}`).data.domicile).toBe('AT');
});
