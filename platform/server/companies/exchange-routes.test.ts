import { beforeAll, expect, test } from 'vitest';
import type { CompanyFutures } from '#company/rules/futures.ts';
import type { CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { run } from '../base/data/database.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { ZONE } from './board.ts';
import { addCompany, changeCompany } from './store.ts';

const { platform, signedIn } = testPlatform();
const REGISTER = '/marketplace/api/corporate';
const LISTINGS = '/marketplace/api/xchg/listings';
const { database } = platform;
let marta: Visitor;
let jonas: Visitor;
let id: string;
beforeAll(async () => {
  marta = await signedIn('third@zunt.example');
  jonas = await signedIn('second@zunt.example');
  id = addCompany(database, 'third', {
    data: { issuer: 'Quay Tea', domicile: 'AT', currency: 'EUR', shares: '1000000', nominal: '1.5' },
  });
});
const own = ({ companies }: CorporateState): CompanyRecord => companies.find((company) => company.id === id)!;
const send = async (path: string, body: object = {}) => (await marta.post(`${REGISTER}/${id}/${path}`, body)).body;

test('an account is opened with its terms alone, and records the shares anew where they changed', async () => {
  expect((await send('account')).error).toBe('Accept the account terms first');
  expect(own(await send('account', { accept: true })).account).toMatchObject({
    portfolio: { stock: { shares: '1000000', capital: '1500000.00' }, history: [] },
    reconciliation: { state: 'not booked' },
    changed: [],
  });
  changeCompany(database, id, { data: { issuer: 'Quay Tea & Co', domicile: 'AT', currency: 'EUR', shares: '2000000', nominal: '0.75' } });
  const changed = own((await marta.get(REGISTER)).body).account!;
  expect([changed.changed, changed.issueChanged]).toEqual([['company Quay Tea & Co'], ['shares', 'nominal value']]);
  expect(own(await send('account')).account).toMatchObject({ issueChanged: [], portfolio: { history: [{ shares: '1000000' }] } });
});

test('a valuation is approved by somebody else, once, and then posted', async () => {
  run(
    database,
    `insert into company_documents (id, company, kind, kind_label, name, content_type, digest, uploaded_at)
     values ('paper', ?, 'statement', 'Statement', 'Depot.pdf', 'application/pdf', 'x', 0)`,
    id,
  );
  const typed = {
    documentId: 'paper',
    kind: 'bond',
    instrumentId: 'ZZ0001',
    issuer: 'Lantern',
    currency: 'EUR',
    faceValue: '1,000',
    asOf: '2026-11-30',
  };
  expect((await send('assets', { ...typed, carryingValue: '1.234,50' })).field).toBe('carryingValue');
  // Whoever typed 26 for the year meant this one.
  expect((await send('assets', { ...typed, carryingValue: '990.5', asOf: '0026-11-30' })).field).toBe('asOf');
  await send('assets', { ...typed, carryingValue: '990.5' });
  const { assets } = own(await send('assets', { ...typed, carryingValue: '995', asOf: '2026-12-15' }));
  expect(assets.map(({ valuations }) => valuations.length)).toEqual([2]);
  const [asset] = assets;
  const path = `assets/${asset!.id}/valuations/${asset!.valuations[1]!.id}`;
  expect((await marta.post(`${REGISTER}/${id}/${path}/review`, { approve: true })).status).toBe(404);
  expect((await jonas.get(REGISTER)).body.review.map((company: CompanyRecord) => company.id)).toContain(id);
  // An administrator decides on valuations as well, and learns nothing else of the company.
  const pavel = await signedIn('admin@zunt.example');
  const [review] = (await pavel.get(REGISTER)).body.review;
  expect(review).toMatchObject({
    id,
    data: { issuer: 'Quay Tea & Co' },
    holders: [],
    documents: [{ id: 'paper' }],
    assets: [{ id: asset!.id }],
  });
  expect((await pavel.post(`${REGISTER}/${id}/lawfirm/received`)).status).toBe(404);
  expect((await pavel.post(`${REGISTER}/${id}/${path}/review`, { approve: true })).status).toBe(200);
  expect((await jonas.post(`${REGISTER}/${id}/${path}/review`, { approve: false, note: 'No' })).status).toBe(409);
  const posted = own(await send(`${path}/post`));
  expect(posted.assets[0]!.current).toMatchObject({ carryingValue: '995', asOf: '2026-12-15' });
  expect((await send(`${path}/post`)).error).toBeTruthy();
  expect(posted.assetEvents).toHaveLength(1);
});

test('a contract is defined once, trades after another person’s green light, and each month is settled before it expires', async () => {
  const terms = {
    commodity: 'Copper cathode',
    unit: 't',
    size: '25',
    tick: '0.50',
    reference: '8200',
    margin: '10',
    settlement: 'physical',
  };
  const month = new Date(Date.now() + 90 * 86_400_000).toISOString().slice(0, 7);
  const body = { ...terms, months: [month], requestId: 'copper' };
  await send('futures', body);
  // The answer was lost, and its owner has written on since.
  const { contracts } = (await send('futures', { ...body, commodity: 'Zinc' })) as CompanyFutures;
  expect(contracts).toMatchObject([{ root: 'ZNCI', commodity: 'Zinc' }]);
  const [contract] = contracts;
  const call = async (path: string, sent: object = {}) =>
    (await marta.post(`/marketplace/api/xchg/futures/contracts/${contract!.id}/${path}`, sent)).body;
  expect((await call('settle', { month })).error).toBeTruthy();
  expect((await call('submit')).contracts[0].status).toBe('review');
  expect((await jonas.post(`${LISTINGS}/${contract!.id}/review`, { action: 'green-light' })).status).toBe(200);
  expect((await call('expire', { month })).error).toContain('trades until');
  expect((await call('settle', { month })).contracts[0]).toMatchObject({ status: 'live', series: [{ settle: '8200', status: 'open' }] });
});

test('a bond becomes a draft of its company with a prospectus, ready for counsel', async () => {
  const debt = {
    kind: 'bond',
    amount: '1,000,000',
    denomination: '1000',
    coupon: '4.25',
    frequency: '2',
    maturity: '2041-06-30',
    price: '100',
  };
  expect((await send('debt', { ...debt, amount: '1000500' })).field).toBe('amount');
  await send('debt', { ...debt, kind: 'note', coupon: '5', requestId: 'bond' });
  await send('debt', { ...debt, requestId: 'bond' });
  const issued = (await marta.get(LISTINGS)).body.mine.filter(({ debtOf }: { debtOf?: string }) => debtOf === id);
  expect(issued).toMatchObject([
    {
      kind: 'bond',
      status: 'draft',
      data: { symbol: expect.stringMatching(/B41$/), units: '1000', couponRate: '4.25' },
      prospectus: { by: 'Z.U.N.T' },
    },
  ]);
  const call = (path: string, body = {}, who = marta) => who.post(`${LISTINGS}/${issued[0].id}/${path}`, body);
  expect((await call('submit')).body.error).toBeUndefined();
  await call('review', { action: 'green-light' }, jonas);
  // Nobody can write another day into a sheet that counsel has approved.
  run(database, `update exchange_listings set data = json_set(data, '$.maturity', '2020-01-01') where id = ?`, issued[0].id);
  expect((await call('live', { gateways: ['zunt'] })).body.error).toContain('Withdraw this listing');
});

test('the exchange hears of another name once the company’s lawyers have accepted it', async () => {
  const data = { issuer: 'Moon Tea', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '1' };
  const company = addCompany(database, 'third', { data, formation: { zone: ZONE.name, name: 'Fjord Tea' } });
  const call = (path: string, body: object) => marta.post(`${REGISTER}/${company}/${path}`, body);
  const month = new Date(Date.now() + 90 * 86_400_000).toISOString().slice(0, 7);
  const terms = { commodity: 'Tea', unit: 't', size: '25', tick: '', reference: '8200', margin: '', settlement: 'cash', months: [month] };
  const debt = { kind: 'note', amount: '1000', coupon: '4', frequency: '1', maturity: '2041-06-30' };
  for (const [path, body] of [
    ['sheet', { kind: 'share' }],
    ['futures', terms],
    ['debt', debt],
  ] as const)
    expect((await call(path, body)).status).toBe(200);
  const made: { data: { issuer: string } }[] = (await marta.get(LISTINGS)).body.mine.slice(0, 3);
  expect(made.map((listing) => listing.data.issuer)).toEqual(['Fjord Tea', 'Fjord Tea', 'Fjord Tea']);
});
