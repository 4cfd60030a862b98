import { beforeAll, expect, test } from 'vitest';
import type { CompanyBooks } from '#company/rules/books.ts';
import type { CompanyPayroll } from '#company/rules/payroll.ts';
import { testPlatform, type Visitor } from '../../platform.fixture.ts';
import { addCompany } from '../store.ts';
import { amountTexts, daysIn, monthlyPay } from './slips.ts';

const RATES = {
  employee: '18.12',
  employer: '21.03',
  deduction: '10',
  deductionCap: '1200.00',
  allowance: '100.00',
  brackets: [
    ['12000.00', '0'],
    ['', '25'],
  ] as [string, string][],
};

test.each([
  ['2024-02', '2024-01-01', '', 29, 29],
  ['2026-04', '2026-04-21', '', 10, 30],
  ['2026-04', '2026-01-01', '2026-04-10', 10, 30],
  ['2026-04', '2026-04-05', '2026-04-05', 1, 30],
  ['2026-04', '2026-05-01', '', 0, 30],
  ['2026-04', '2026-01-01', '2026-03-31', 0, 30],
])('in %s somebody employed from %s to %j is paid %i of %i days', (month, start, end, days, of) =>
  expect(daysIn(month, { start, end })).toEqual({ days, of }),
);

test.each([
  // 12 × (3,000.00 − 543.60) − 1,200.00 − 100.00 = 28,176.80 a year, of which 16,176.80 are taxed.
  ['', { gross: '3000.00', employeeSocial: '543.60', tax: '337.02', net: '2119.38', employerSocial: '630.90', cost: '3630.90' }],
  ['2026-04-10', { gross: '1000.00', employeeSocial: '181.20', tax: '0.00', net: '818.80', employerSocial: '210.30', cost: '1210.30' }],
])('3,000.00 until %j are paid to the cent', (end, amounts) =>
  expect(amountTexts(monthlyPay({ gross: 3000_00, start: '2026-01-01', end }, '2026-04', RATES))).toEqual(amounts),
);

const { platform, signedIn } = testPlatform();
const MONTH = new Date().toISOString().slice(0, 7);
let jonas: Visitor;
beforeAll(async () => {
  jonas = await signedIn('second@zunt.example');
});

function company() {
  const data = { issuer: 'Harbour Tea', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '1.00' };
  const at = `/marketplace/api/corporate/${addCompany(platform.database, 'second', { data })}`;
  const call = (path: string, body: object = {}, method = 'POST') => jonas.post(`${at}/payroll/${path}`, body, {}, method);
  return {
    call,
    books: async (year = ''): Promise<CompanyBooks> => (await jonas.get(`${at}/books?year=${year}`)).body,
    read: async (): Promise<CompanyPayroll> => (await jonas.get(`${at}/payroll`)).body,
    employ: (odd: object = {}) =>
      call('employees', {
        name: 'Elena Rossi',
        email: '',
        position: 'Designer',
        type: 'permanent',
        start: '2020-01-01',
        end: '',
        hours: '40',
        gross: '4,200.00',
        ...odd,
      }),
  };
}

test('a month is run, booked and paid once each, and then stays as it is', async () => {
  const { call, books, employ } = company();
  await employ();
  const running = { month: MONTH, requestId: 'run' };
  await call('runs', running);
  const { runs, settings } = (await call('runs', running)).body as CompanyPayroll;
  expect([settings.template, runs.length, runs[0]!.entryNo, runs[0]!.totals.employeeSocial]).toEqual(['austria', 1, 1, '761.04']);
  expect((await call('runs', { month: MONTH })).status).toBe(409);
  expect((await call('runs', { month: '11/2026' })).body.error).toBe(`Choose a month, such as ${MONTH}.`);

  const pay = (what: string) => call(`runs/${runs[0]!.id}/pay`, { what });
  const [first, again] = await Promise.all([pay('salaries'), pay('salaries')]);
  expect([first.status, again.status, first.body.runs[0].paid]).toEqual([200, 409, { salaries: { entryNo: 2 } }]);
  expect((await call(`runs/${runs[0]!.id}/reverse`)).status).toBe(409);
  await pay('contributions');
  const { trialBalance, entries } = await books();
  expect(trialBalance.rows.map(({ code, debit, credit }) => [code, debit, credit])).toEqual([
    ['1000', '0.00', '5083.26'],
    ['5000', '5083.26', '0.00'],
  ]);
  expect(new Set(entries.map(({ source }) => source))).toEqual(new Set(['payroll']));
});

test('a run that is not paid can be reversed, and the month run again', async () => {
  const { call, books, employ, read } = company();
  await employ();
  const [run] = (await call('runs', { month: MONTH })).body.runs;
  await call(`runs/${run.id}/reverse`);
  expect((await books()).trialBalance.rows).toEqual([]);
  expect((await call('runs', { month: MONTH })).status).toBe(200);
  expect((await read()).runs.map(({ reversedAt }) => !!reversedAt)).toEqual([false, true]);
});

test('a December that is reversed later leaves no expenses in either year', async () => {
  const { call, books, employ } = company();
  await employ();
  const [run] = (await call('runs', { month: '2020-12' })).body.runs;
  await call(`runs/${run.id}/reverse`);
  const results = [await books('2020'), await books()].map(({ profitAndLoss }) => profitAndLoss.result);
  expect(results).toEqual(['0.00', '0.00']);
});

test('who was entered late gets the month in a run of its own, and what was entered wrongly is taken back', async () => {
  const { call, employ, read } = company();
  await employ();
  await call('runs', { month: MONTH });
  await employ({ name: 'Otto', gross: '42000' });
  const [elena, otto] = (await read()).employees;
  const end = (id: string) => call(`employees/${id}/end`, { end: '2019-12-31' });
  expect([(await end(elena!.id)).status, (await end(otto!.id)).status]).toEqual([400, 200]);
  await employ({ name: 'Otto' });
  const { runs } = (await call('runs', { month: MONTH })).body as CompanyPayroll;
  expect(runs.map(({ slips }) => slips.map(({ name, gross }) => `${name} ${gross}`))).toEqual([['Otto 4200.00'], ['Elena Rossi 4200.00']]);
  expect((await call('runs', { month: MONTH })).status).toBe(409);
});

test.each([
  ['a salary with a decimal comma', { gross: '4200,5' }, 'Write the salary with a point, such as 3200.00. For 4200,5 write 4200.5.'],
  ['an end before the start', { end: '2019-12-31' }, 'The last day lies before the first.'],
  ['odd hours', { hours: '4x' }, 'Write the hours a week as a whole number, such as 40'],
])('%s is refused', async (_, odd, error) => {
  const { employ, read } = company();
  expect(await employ(odd)).toMatchObject({ status: 400, body: { error } });
  expect((await read()).employees).toEqual([]);
});

test.each([
  [
    [
      ['1000', '10'],
      ['', '20'],
      ['', ''],
    ],
    200,
  ],
  [
    [
      ['', '10'],
      ['1000', '20'],
    ],
    400,
  ],
  [
    [
      ['1000', '10'],
      ['900', '20'],
    ],
    400,
  ],
  [[['1000', '101']], 400],
  [[], 400],
])('the tax brackets %j answer %i', async (brackets, status) => {
  const { call } = company();
  expect((await call('settings', { template: 'austria', ...RATES, brackets }, 'PUT')).status).toBe(status);
});
