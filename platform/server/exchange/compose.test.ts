import { expect, test } from 'vitest';
import { composeSheet } from './compose.ts';

test.each([
  ['25/04/2031', '2031-04-25'],
  ['4-25-2031', '2031-04-25'],
  ['04/04/2031', '2031-04-04'],
  ['03.04.2031', '2031-04-03'],
  ['03.04.31', '2031-04-03'],
  // Nobody can tell which of them is the month.
  ['03/04/2031', undefined],
  ['03 / 04 / 2031', undefined],
  ['03/04/31', undefined],
])('a maturity of %s is %s', (written, maturity) => {
  const { data, check } = composeSheet(`Bond\nMaturity: ${written}`);
  expect([data.maturity, check.some((line) => line.includes(written))]).toEqual([maturity, !maturity]);
});
