import { beforeAll, expect, test, vi } from 'vitest';
import type { CompanyBooks } from '#company/rules/books.ts';
import { run } from '../../base/data/database.ts';
import { testPlatform, type Visitor } from '../../platform.fixture.ts';
import { addCompany } from '../store.ts';
import { postEntry } from './journal.ts';

const { platform, signedIn } = testPlatform();
const YEAR = new Date().getUTCFullYear();
const DAY = `${YEAR}-01-01`;
let jonas: Visitor;
beforeAll(async () => {
  jonas = await signedIn('second@zunt.example');
});

const entryLines = (lines: [account: string, debit: string, credit: string][]) =>
  lines.map(([account, debit, credit]) => ({ account, debit, credit }));
const DATA = { issuer: 'Harbour Tea', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '1.00' };
function company() {
  const books = `/marketplace/api/corporate/${addCompany(platform.database, 'second', { data: DATA })}/books`;
  return {
    books,
    id: books.split('/')[4]!,
    read: async (year?: number): Promise<CompanyBooks> => (await jonas.get(`${books}${year ? `?year=${year}` : ''}`)).body,
    post: (lines: [account: string, debit: string, credit: string][], more: object = {}) =>
      jonas.post(`${books}/entries`, {
        date: DAY,
        description: 'Tea',
        lines: entryLines(lines),
        ...more,
      }),
  };
}

test('an entry is booked once, however often its request comes, and its amounts are read to the cent', async () => {
  const { read, post } = company();
  const typed = [
    ['1400', '1,234.56', ''],
    ['1300', '0.10', ''],
    ['2000', '', '1 234.66'],
    ['', '', ''],
  ] as [string, string, string][];
  await post(typed, { requestId: 'tea' });
  expect((await post(typed, { requestId: 'tea' })).body.count).toBe(1);
  expect((await read()).entries).toMatchObject([
    { no: 1, lines: [{ debit: '1234.56', credit: '0.00' }, { debit: '0.10' }, { name: 'Payables', credit: '1234.66' }] },
  ]);
});

test.each([
  [
    [
      ['6000', '100.00', ''],
      ['1000', '', '99.99'],
    ],
    {},
    'The entry does not balance: debits 100.00, credits 99.99.',
  ],
  [
    [
      ['6000', '1,50', ''],
      ['1000', '', '1,50'],
    ],
    {},
    'Line 1: write the amount with a point, such as 1250.00. For 1,50 write 1.50.',
  ],
  [
    [
      ['6000', '-5', ''],
      ['1000', '', '-5'],
    ],
    {},
    'Line 1: write the amount with a point, such as 1250.00',
  ],
  [
    [
      ['6000', '5', '5'],
      ['1000', '5', '5'],
    ],
    {},
    'Line 1: write an amount as debit or as credit.',
  ],
  [
    [
      ['', '', ''],
      ['6000', '5', ''],
      ['toString', '', '5'],
    ],
    {},
    'Line 3: choose an account.',
  ],
  [
    [
      ['6000', '0', ''],
      ['1000', '', '0'],
    ],
    {},
    'Line 1: write an amount as debit or as credit.',
  ],
  [
    [
      ['6000', '5', ''],
      ['1000', '', '5'],
    ],
    { date: `${YEAR}-02-30` },
    'Choose the day of the entry.',
  ],
  [
    [
      ['6000', '5', ''],
      ['1000', '', '5'],
    ],
    { date: `${YEAR + 1}-01-01` },
    'An entry cannot be of a later day than today.',
  ],
  [
    [
      ['6000', '5', ''],
      ['1000', '', '5'],
    ],
    { description: ' ' },
    'Say what the entry is for.',
  ],
])('%j is never booked', async (lines, more, error) => {
  const { read, post } = company();
  expect(await post(lines as [string, string, string][], more)).toMatchObject({ status: 400, body: { error } });
  expect((await read()).count).toBe(0);
});

test('what is booked can be reversed once, by an entry of its own in the same year', async () => {
  const { books, read, post } = company();
  const bill: [string, string, string][] = [
    ['6000', '5', ''],
    ['1000', '', '5'],
  ];
  await post(bill, { date: `${YEAR - 1}-06-01` });
  expect((await jonas.post(`${books}/entries/1/reverse`)).status).toBe(200);
  expect([(await jonas.post(`${books}/entries/1/reverse`)).status, (await jonas.post(`${books}/entries/2/reverse`)).status]).toEqual([
    409, 409,
  ]);
  const { entries, trialBalance } = await read(YEAR - 1);
  expect(entries).toMatchObject([
    {
      no: 2,
      date: `${YEAR - 1}-12-31`,
      reverses: 1,
      lines: [
        { account: '6000', credit: '5.00' },
        { account: '1000', debit: '5.00' },
      ],
    },
    { no: 1, reversedBy: 2 },
  ]);
  expect(trialBalance.rows).toEqual([]);
  expect((await (await signedIn('third@zunt.example')).post(`${books}/entries/1/reverse`)).status).toBe(404);
});

test('the statements of two years hang together', async () => {
  const { id, read, post } = company();
  const earlier = (debit: string, credit: string, cents: number) =>
    postEntry(platform.database, id, {
      date: `${YEAR - 1}-06-01`,
      description: 'Earlier',
      lines: [
        { account: debit, debit: cents, credit: 0 },
        { account: credit, debit: 0, credit: cents },
      ],
    });
  earlier('1000', '3000', 1000_00);
  earlier('1000', '4000', 300_00);
  earlier('6000', '1000', 100_00);
  await post([
    ['1000', '50.05', ''],
    ['4000', '', '50.05'],
  ]);

  const before = await read(YEAR - 1);
  expect(before).toMatchObject({ year: YEAR - 1, count: 3, years: [YEAR, YEAR - 1], capital: '1000.00', capitalBooked: true });
  expect(before.profitAndLoss).toMatchObject({ totalIncome: '300.00', totalExpenses: '100.00', result: '200.00', to: `${YEAR - 1}-12-31` });
  const { trialBalance, profitAndLoss, balanceSheet } = await read();
  expect(profitAndLoss).toMatchObject({ income: [{ name: 'Sales', amount: '50.05' }], expenses: [], result: '50.05' });
  expect(balanceSheet).toMatchObject({
    balanced: true,
    totalAssets: '1250.05',
    equity: [{ amount: '1000.00' }, { name: 'Retained earnings', amount: '200.00' }, { name: 'Result of the year', amount: '50.05' }],
    totalLiabilitiesAndEquity: '1250.05',
  });
  expect([trialBalance.debit, trialBalance.credit]).toEqual(['1250.05', '1250.05']);
});

test('a year is audited as it ended, whatever came since', async () => {
  const { books, post } = company();
  const last = { date: `${YEAR - 1}-12-30` };
  const bill: [string, string, string][] = [
    ['6000', '1500', ''],
    ['1000', '', '1500'],
  ];
  const capital: [string, string, string][] = [
    ['1000', '1000', ''],
    ['3000', '', '1000'],
  ];
  await post(capital, last);
  await post(bill);
  const audit = async (year: number) => (await jonas.post(`${books}/audits`, { year })).body.audits[0];
  expect([(await audit(YEAR - 1)).opinion, (await audit(YEAR)).opinion]).toEqual(['unqualified', 'qualified']);
  // An overdraft stays one, though money has come.
  await post(bill, last);
  await post([
    ['1000', '9000', ''],
    ['4000', '', '9000'],
  ]);
  const found = [await audit(YEAR - 1), await audit(YEAR)];
  expect(found.map(({ checks }) => checks.at(-2).ok)).toEqual([false, true]);
});

test('an audit finds what somebody changed behind the books', async () => {
  const { id, books, post } = company();
  await post([
    ['1000', '1000', ''],
    ['3000', '', '1000'],
  ]);
  const audit = async () => (await jonas.post(`${books}/audits`, { year: YEAR })).body.audits[0];
  expect(await audit()).toMatchObject({ opinion: 'unqualified', by: 'Z.U.N.T' });
  run(platform.database, 'update company_lines set debit = 2000 where company = ? and place = 0', id);
  const { opinion, checks } = await audit();
  expect(opinion).toBe('adverse');
  expect(checks.filter(({ ok }: { ok: boolean }) => !ok)).toMatchObject([
    { label: 'Every entry balances', detail: 'Not so: #1' },
    { label: 'The statements agree with the journal', detail: 'Not so: 1000' },
  ]);
});

test('each report is a PDF for its owner, and can be saved once the company is ready', async () => {
  const { books } = company();
  const report = (who: Visitor, kind: string) => who.get(`${books.replace(/books$/, 'reports')}/${kind}`);
  for (const kind of ['corporate', 'management', 'audit']) expect((await report(jonas, kind)).body).toMatch(/^%PDF-[\s\S]+Harbour Tea/);
  const others = await signedIn('third@zunt.example');
  expect([
    (await report(jonas, 'toString')).status,
    (await report(jonas, 'audit?download=1')).status,
    (await report(others, 'audit')).status,
  ]).toEqual([404, 409, 404]);
});

test('books go by the day of whoever writes them', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-31T20:00:00Z'), toFake: ['Date'] });
  const { books, post } = company();
  const tea = [
    ['6000', '5', ''],
    ['1000', '', '5'],
  ] as [string, string, string][];
  const there = async (day: string) => {
    const answer = await jonas.post(
      `${books}/entries`,
      { date: '2027-01-01', description: 'Tea', lines: entryLines(tea) },
      { 'X-Day': day },
    );
    return answer.status;
  };
  // It is the new year in Auckland, and nowhere the day after.
  expect([(await post(tea, { date: '2027-01-01' })).status, await there('2027-01-01'), await there('2027-01-02')]).toEqual([400, 200, 400]);
  vi.setSystemTime(new Date('2027-01-01T02:00:00Z'));
  const inNewYork = { 'X-Day': '2026-12-31' };
  expect((await jonas.get(books, inNewYork)).body).toMatchObject({ year: 2026 });
  const { entries } = (await jonas.post(`${books}/entries/1/reverse`, { year: 2027 }, inNewYork)).body as CompanyBooks;
  expect(entries[0]).toMatchObject({ reverses: 1, date: '2027-01-01' });
  vi.useRealTimers();
});
