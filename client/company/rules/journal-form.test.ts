import { expect, test } from 'vitest';
import { totalsOf } from './journal-form.ts';

test.each([
  [
    [
      ['0.10', ''],
      ['0.20', ''],
      ['', '0.30'],
    ],
    'Debits 0.30 · credits 0.30',
  ],
  [
    [
      ['100.00', ''],
      ['', '99.99'],
    ],
    'Debits 100.00 · credits 99.99 · not balanced',
  ],
  [
    [
      ['1.234,56', ''],
      ["1'234.56", ''],
    ],
    'Debits 1,234.56 · credits 0.00 · not balanced',
  ],
])('%j reads %s', (amounts, text) => {
  const totals = totalsOf(amounts.map(([debit = '', credit = '']) => ({ account: '', debit, credit })));
  expect(totals).toEqual({ text, balanced: !text.includes('not') });
});
