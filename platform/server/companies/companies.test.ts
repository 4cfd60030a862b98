import { beforeAll, expect, test } from 'vitest';
import type { CorporateState } from '#company/rules/records.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';

const { signedIn } = testPlatform();
const REGISTER = '/marketplace/api/corporate';
const DATA = { issuer: 'Harbour Tea', domicile: 'AT', currency: 'EUR', shares: '1,000', nominal: '1.00' };
const HOLDER = { id: '', name: 'Jonas Weber', email: '', address: '', shares: '400' };
let jonas: Visitor;
beforeAll(async () => {
  jonas = await signedIn('second@zunt.example');
});

const register = async (who: Visitor): Promise<CorporateState> => (await who.get(REGISTER)).body;
const found = async (body: object = {}, who = jonas): Promise<CorporateState> =>
  (await who.post(REGISTER, { data: DATA, holders: [HOLDER], ...body })).body;

test('a company is founded once, with its numbers read whatever their grouping, and belongs to its member alone', async () => {
  const first = await found({ requestId: 'tea' });
  const again = await found({ requestId: 'tea' });
  expect(again.created).toBe(first.created);
  const [company] = (await register(jonas)).companies.filter(({ name }) => name === 'Harbour Tea');
  expect(company).toMatchObject({ id: first.created, data: { ...DATA, shares: '1000' }, held: '400', ready: false });
  expect(company!.steps.map(({ done }) => done)).toEqual([true, false, false, false, false, false]);

  const marta = await signedIn('third@zunt.example');
  expect((await register(marta)).companies.map(({ id }) => id)).not.toContain(first.created);
  expect((await marta.post(`${REGISTER}/${first.created}`, { data: DATA }, {}, 'PUT')).status).toBe(404);
});

test('a save leaves alone what it does not name', async () => {
  const { created } = await found();
  const holders = [{ ...HOLDER, shares: '1.000' }];
  const { companies } = (await jonas.post(`${REGISTER}/${created}`, { data: { city: 'Vienna' }, holders }, {}, 'PUT'))
    .body as CorporateState;
  expect(companies.find(({ id }) => id === created)).toMatchObject({ held: '1000', data: { city: 'Vienna', issuer: 'Harbour Tea' } });
});

test.each([
  [{ data: { ...DATA, nominal: '1,50' } }, 'Nominal value of a share: write an amount with a point, such as 0.50'],
  [{ data: { ...DATA, shares: '10.5' } }, 'Shares: write a whole number, such as 1000'],
  [{ data: { ...DATA, issuer: ' ' } }, 'Fill in: Name of the company'],
  [{ data: { ...DATA, currency: 'toString' } }, 'Currency: choose one of the list'],
  [{ holders: [{ ...HOLDER, shares: '1001' }] }, 'The shareholders hold more shares than the company has.'],
  [{ holders: [{ ...HOLDER, shares: '1,5' }] }, 'Jonas Weber: write the shares as a whole number, such as 1000'],
])('%j is refused', async (odd, error) => {
  const before = (await register(jonas)).companies.length;
  expect(await jonas.post(REGISTER, { data: DATA, holders: [], ...odd })).toMatchObject({ status: 400, body: { error } });
  expect((await register(jonas)).companies).toHaveLength(before);
});

test('who is not registered may look, and keeps nothing', async () => {
  const aiko = await signedIn('new@zunt.example');
  expect(await register(aiko)).toMatchObject({ registered: false, companies: [] });
  expect((await aiko.post(REGISTER, { data: DATA })).status).toBe(403);
});
