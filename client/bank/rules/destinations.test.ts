import { expect, test } from 'vitest';
import { buildTransferSheet, resolveTransferDestination, transferAmount, transferSheetRows } from './destinations.ts';

const account = (id: string, number: string, currency = 'EUR', status: 'active' | 'blocked' = 'active') => ({
  id,
  number,
  currency,
  status,
});
const own = account('own', '07-100001-34');
const accounts = [
  own,
  account('other', '07-100002-31'),
  account('dollars', '07-100003-28', 'USD'),
  account('shut', '07-100004-25', 'EUR', 'blocked'),
];
const record = (label: string, accountNumber: string, currency = 'EUR') => ({ label, accountNumber, currency });
const records = [record('one', 'AT61 1904 3002 3457 3201'), record('twin', 'DE1'), record('twin', 'de 1'), record('far', 'DE1', 'USD')];

const NOT_FOUND = 'This internal account number was not found in this bank.';
const TWINS = 'More than one registered account matches. Resolve the duplicate routing details in the account register.';
test.each([
  [' ', { kind: 'empty' }, { kind: 'empty' }],
  ['07 100002 31', { kind: 'internal', account: accounts[1] }, { kind: 'internal', account: accounts[1] }],
  ['0710000134', { kind: 'error', error: 'Choose a different destination account.' }, undefined],
  ['0710000328', { kind: 'error', error: 'The accounts have different currencies. Choose an account in EUR.' }, undefined],
  ['0710000425', { kind: 'error', error: 'The destination account is not active.' }, undefined],
  ['07 900002 05', { kind: 'internal', number: '07-900002-05' }, { kind: 'error', error: NOT_FOUND }],
  ['0790000205', { kind: 'internal', number: '07-900002-05' }, { kind: 'error', error: NOT_FOUND }],
  [' anna@zunt.example ', { kind: 'internal', number: 'anna@zunt.example' }, { kind: 'external' }],
  ['at611904300234573201', { kind: 'external', record: records[0] }, { kind: 'external', record: records[0] }],
  ['DE1', { kind: 'error', error: TWINS }, undefined],
  ['FR7', { kind: 'external' }, undefined],
])('a transfer to %j', (typed, forMember, forStaff = forMember) => {
  const found = [true, false].map((member) => resolveTransferDestination(accounts, records, own, typed, member));
  expect(found).toEqual([forMember, forStaff]);
});

test.each([
  ['12,50', '12.50'],
  ['12.5', '12.5'],
  ['7', '7'],
  ['0,00', undefined],
  ['1,234', undefined],
  ['1.599', undefined],
  ['1,234.50', '1234.50'],
  ['1.599,00', '1599.00'],
  ['€ 1.234.567,5', '1234567.5'],
  ['1.59,00', undefined],
])('the amount %j is sent as %j', (typed, sent) => {
  expect(transferAmount(typed, 'EUR')).toBe(sent);
  if (typed.startsWith('€')) expect(transferAmount(typed, 'CHF')).toBeUndefined();
});

test('a long value takes several rows of the sheet and one line of its text', () => {
  const long = 'x'.repeat(200);
  expect(transferSheetRows([['Address', long]]).map(([label, piece]) => [label, piece!.length])).toEqual([
    ['Address', 78],
    ['', 78],
    ['', 44],
  ]);
  const { text, tables } = buildTransferSheet('outgoing', [
    ['Address', long],
    ['Bank', ' '],
  ]);
  expect([text.includes(`\nAddress: ${long}\n`), tables[0]!.rows.length]).toEqual([true, 3]);
});
