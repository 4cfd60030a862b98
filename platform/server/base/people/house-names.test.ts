import { expect, test } from 'vitest';
import { holdsHouseName, isHouseName } from './house-names.ts';

test.each([
  ['HOLVANT Bank', true, true],
  ['holvantbank', true, true],
  ['zunt.support', true, true],
  ['Z.U.N.T', true, true],
  ['H0LVΑΝТ', true, true],
  ['hoIvant 24', true, true],
  ['1X0', true, true],
  ['Hólvänt', true, true],
  ['ｚｕｎｔ', true, true],
  ['ZUNT launch', true, false],
  ['Anna of Holvant', true, false],
  ['Dixon', false, false],
  ['Badminton', false, false],
  ['Zunterer & Sohn', false, false],
  ['Bank Support', false, false],
  ['Νίκος Παππάς', false, false],
  ['Анна Иванова', false, false],
  ['山田 太郎', false, false],
  ['', false, false],
])('%j speaks for the house: %s, and says nothing else: %s', (name, holds, alone) => {
  expect([holdsHouseName(name), isHouseName(name)]).toEqual([holds, alone]);
});
