import { beforeEach, expect, test } from 'vitest';
import { type DemoBank, type DemoBook, demoBalance, newBook, readBook } from './demo-book.ts';
import { demoRequest } from './demo-request.ts';
import type { BankAnswer, Quote } from './records.ts';

let kept: string | null;
let bank: DemoBank;
let book: DemoBook;
beforeEach(() => {
  kept = null;
  bank = {
    building: { number: '07', name: 'HOLVANT Tower' },
    types: ['private', 'business'],
    currencies: ['EUR', 'USD'],
    securityCode: '123',
    now: () => new Date('2026-03-31T10:00:00Z'),
    fees: [
      { kind: 'exchange', label: 'Currency exchange', fixed: '0.50', bps: '10' },
      { kind: 'transfer', label: 'Transfers', fixed: '0.00', bps: '0' },
    ],
    demoRate: async () => ({ rate: 1.0825, source: 'ecb', at: '' }),
    keep: (changed) => {
      kept = JSON.stringify(changed);
    },
  };
  book = newBook(bank, true);
});

const ask = (path: string, method = 'GET', body?: object): Promise<BankAnswer> =>
  demoRequest(bank, book, path, { method, body }) as Promise<BankAnswer>;
const [EURO, DOLLAR] = ['demo-1', 'demo-2'];

test('a visitor begins with two accounts and six bookings, somebody signed in with none', async () => {
  const { accounts, statements } = await ask('');
  expect(accounts.map(({ number, balanceText }) => `${number} ${balanceText}`)).toEqual([
    '07-900001-08 EUR 12,450.00',
    '07-900002-05 USD 48,200.00',
  ]);
  expect(statements![EURO!]!.map(({ booking, date, amount, balance }) => [booking, date, amount, balance])).toEqual([
    [1, '2026-03-01', '10,000.00', '10,000.00'],
    [2, '2026-03-17', '3,200.00', '13,200.00'],
    [3, '2026-03-22', '-84.90', '13,115.10'],
    [4, '2026-03-28', '-665.10', '12,450.00'],
  ]);
  expect(newBook(bank, false)).toMatchObject({ accounts: [], entries: [] });
});

test('what changes is kept, and a kept book is read again', async () => {
  const { account } = await ask('/accounts', 'POST', { type: 'private', currency: 'EUR' });
  expect(account).toBe('demo-3');
  expect(readBook(kept)).toEqual(book);
  expect([readBook('{"accounts":[]}'), readBook('null'), readBook(null)]).toEqual([undefined, undefined, undefined]);
  await ask('/transfers', 'POST', { from: EURO, to: ' 07-900003-02 ', amount: '1,000' });
  expect([demoBalance(book, EURO!), demoBalance(book, 'demo-3')]).toEqual([1_145_000, 100_000]);
});

test('an exchange books both currencies and its commission', async () => {
  const input = { from: EURO, to: DOLLAR, amount: '1,000.00' };
  const quote = (await ask(`/exchange/quote?${new URLSearchParams(input as Record<string, string>)}`)) as unknown as Quote;
  expect(quote).toMatchObject({
    from: 'EUR',
    to: 'USD',
    rate: '1.0825',
    converted: 'USD 1,082.50',
    fee: 'EUR 1.50',
    total: 'EUR 1,001.50',
  });
  expect(book.entries).toHaveLength(6);
  expect((await ask('/exchange', 'POST', input)).booking).toBe(7);
  expect([demoBalance(book, EURO!), demoBalance(book, DOLLAR!)]).toEqual([1_144_850, 4_928_250]);
});

test('a transfer takes its fee, which must be covered too', async () => {
  bank.fees = [{ kind: 'transfer', label: 'Transfers', fixed: '0.10', bps: '0' }];
  const { account: to } = await ask('/accounts', 'POST', { type: 'private', currency: 'EUR' });
  await expect(ask('/transfers', 'POST', { from: EURO, to, amount: '12,450.00' })).rejects.toThrow('Not covered by the balance');
  await ask('/transfers', 'POST', { from: EURO, to, amount: '12,449.90' });
  expect([demoBalance(book, EURO!), demoBalance(book, to!)]).toEqual([0, 1_244_990]);
});

const card = { account: EURO, kind: 'gold', name: ' Anna  Berg ', daily: '100', monthly: '500' };

test.each([
  ['/accounts', { type: 'trust', currency: 'EUR' }, 'Choose an account type'],
  ['/accounts', { type: 'private', currency: 'XXX' }, 'Choose a currency'],
  ['/transfers', { from: EURO, to: EURO, amount: '1' }, 'Choose two different accounts'],
  ['/transfers', { from: EURO, to: DOLLAR, amount: '1' }, 'Both accounts need the same currency'],
  ['/exchange', { from: EURO, to: DOLLAR, amount: '12,450.00' }, 'Not covered by the balance'],
  ['/exchange', { from: EURO, to: EURO, amount: '1' }, 'Choose an account in another currency'],
  ['/sponsor', { name: 'Jo', email: 'jo@home', currency: 'EUR' }, "Enter the user's email address"],
  ['/cards', { ...card, name: '   ' }, 'The name on the card has up to 26 letters'],
  ['/cards', { ...card, kind: 'toString' }, 'Choose the card'],
  ['/cards', { ...card, daily: '501' }, 'The daily limit is at most the monthly limit'],
  ['/cards/demo-card-1/load', {}, 'This operation is unavailable in the public preview'],
])('%s refuses %j: %s', async (path, body, words) => {
  const before = JSON.stringify(book);
  await expect(ask(path, 'POST', body)).rejects.toThrow(words);
  expect([JSON.stringify(book), kept]).toEqual([before, null]);
});

test('cards are there at once, at most ten, and change one by one', async () => {
  const { card: id, cards } = await ask('/cards', 'POST', card);
  expect(cards![0]).toMatchObject({ last4: '0001', name: 'Anna Berg', daily: '100.00', accountNumber: '07-900001-08' });
  expect(await ask(`/cards/${id}/details`)).toMatchObject({ number: '0000 0799 0000 0001', validThru: '03/30', cvv: '123' });
  expect((await ask(`/cards/${id}`, 'PUT', { blocked: true })).cards![0]).toMatchObject({ blocked: 'member', monthly: '500.00' });
  await expect(ask(`/cards/${id}`, 'PUT', { daily: '600' })).rejects.toThrow('at most the monthly limit');
  for (let more = 0; more < 9; more++) await ask('/cards', 'POST', card);
  await expect(ask('/cards', 'POST', card)).rejects.toThrow('A member keeps at most 10 cards');
});
