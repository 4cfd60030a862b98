// A company from its form to its first dividend, with shareholders whom nobody knows here yet.
import { beforeAll, expect, test } from 'vitest';
import { type CompanyRecord, type CorporateState, FILING, RESOLUTION } from '#company/rules/records.ts';
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import type { HouseBook } from '#exchange/rules/house-records.ts';
import { run } from '../base/data/database.ts';
import { CUSTODY } from '../exchange/custody.ts';
import { addCash, cashOf, tellHoldings, unitsOf } from '../exchange/wallets.ts';
import { addMember } from '../identity/member-passwords.ts';
import { PASSWORD, testPlatform, type Visitor } from '../platform.fixture.ts';
import { bringCompaniesOn } from './shareholder-members.ts';
import { changeCompany, changeHolders } from './store.ts';

const { platform, signedIn } = testPlatform();
const { database } = platform;
const REGISTER = '/marketplace/api/corporate';
const LISTINGS = '/marketplace/api/xchg/listings';
const STAFF = '/admin/api/xchg';
let anna: Visitor;
let jonas: Visitor;
let staff: Visitor;
beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
  jonas = await signedIn('second@zunt.example');
  staff = await signedIn('admin@zunt.example');
});

const holder = (id: string, name: string, email: string, shares: string) => ({ id, name, email, address: '', shares });
const companyNow = async (id: string): Promise<CompanyRecord> =>
  ((await anna.get(REGISTER)).body as CorporateState).companies.find((one) => one.id === id)!;
const shares = ({ holders }: CompanyRecord): string[] => holders.map(({ name, shares: held }) => `${name} ${held}`);
const ledger = async (symbol: string) =>
  ((await staff.get(STAFF)).body as HouseBook).custodyLedger.assets.find((asset) => asset.symbol === symbol)!;

/** With both proofs of its conversion. */
async function onItsWay(issuer: string, holders: object[]) {
  const data = { issuer, domicile: 'AT', currency: 'HKD', shares: '1000', nominal: '1.00' };
  const { created: id } = (await anna.post(REGISTER, { data, holders })).body as CorporateState;
  const call = (path: string, body: object = {}, who = anna) => who.post(`${REGISTER}/${id}/${path}`, body);
  await call('split', { shares: '1000000' });
  for (const kind of [FILING, RESOLUTION]) await call('documents', { kind, name: `${kind}.pdf`, contentBase64: btoa('%PDF-1.4') });
  return { id, call };
}

async function listed(id: string): Promise<string> {
  const { listing, symbol } = await companyNow(id);
  const address = `${LISTINGS}/${listing!.id}`;
  await anna.post(`${address}/submit`);
  await jonas.post(`${address}/review`, { action: 'green-light', note: '' });
  expect((await anna.post(`${address}/live`, { gateways: ['zunt'] })).status).toBe(200);
  return symbol;
}

test('a company reaches its first dividend, and what waits for its shareholders is theirs when they come', async () => {
  const holders = [
    holder('a', 'Anna Berg', '', '500'),
    holder('p', 'Petra Maier', 'petra@maier.example', '300'),
    holder('q', 'Quill Paper', 'office@quill.example', '100'),
  ];
  const { id, call } = await onItsWay('Fjord Ferries', holders);
  expect((await call('lawfirm/sent', { reference: '' })).body.error).toContain('100,000 shares have no shareholder yet.');
  // Before that was asked, the papers could be received so: then they come back by themselves.
  changeCompany(database, id, { lawfirm: { sentAt: '2026-01-01T00:00:00Z', receivedAt: '2026-01-02T00:00:00Z' } });
  bringCompaniesOn(database);
  expect((await companyNow(id)).lawfirm).toMatchObject({ returnedAt: expect.any(String), note: expect.stringContaining('100,000') });
  await anna.post(`${REGISTER}/${id}`, { changes: [{ path: ['holders', 'o'], to: holder('o', 'Otto', '', '100000') }] }, {}, 'PUT');
  await call('lawfirm/sent', { reference: '' });
  run(database, "insert or ignore into exchange_counsel values ('second', 0)");
  await call('lawfirm/received', {}, jonas);
  expect((await companyNow(id)).ready).toBe(true);

  // Its capital lies in custody, and the first listing is withdrawn.
  const { snapshot } = ((await staff.get(STAFF)).body as HouseBook).custodyCompanies.find((one) => one.id === id)!;
  await staff.post(`${STAFF}/custody/company/${id}/book`, { snapshot, reference: 'CAP' });
  const { positions } = ((await staff.get(STAFF)).body as HouseBook).custody;
  expect(positions.map(({ shortName }) => shortName)).toContain('Fjord Ferries');
  await call('listing', { refPrice: '2' });
  const first = (await companyNow(id)).listing!;
  expect(first.status).toBe('Draft');
  await anna.post(`${LISTINGS}/${first.id}/withdraw`);
  expect((await companyNow(id)).listing).toBeUndefined();
  await call('listing', { refPrice: '2' });
  const symbol = await listed(id);
  const all = ['Anna Berg 500000', 'Petra Maier 300000', 'Quill Paper 100000', 'Otto 100000'];
  expect([shares(await companyNow(id)), await ledger(symbol)]).toEqual([
    all,
    expect.objectContaining({ issued: '1000000', custody: '500000', allocated: '500000', difference: '0' }),
  ]);

  // A register that once counted them twice is put right at the next start.
  changeHolders(database, id, { put: [holder(CUSTODY, 'Common custodial account', '', '500000')] });
  tellHoldings(database);
  expect(shares(await companyNow(id))).toEqual(all);

  // What waits is neither anybody else's nor passed over.
  const allocate = (email: string, qty: string) => staff.post(`${STAFF}/custody/allocate`, { symbol, email, qty, back: false });
  expect((await allocate('third@zunt.example', '200')).body.error).toContain('Petra Maier (300,000), Quill Paper (100,000) and Otto');
  addCash(database, 'member', 'HKD', decimal('5000'));
  await anna.post(`/marketplace/api/xchg/me/listings/${symbol}/dividend`, { perUnit: '0.01' });
  const cash = (owner: string): string => decimalText(cashOf(database, owner, 'HKD'));
  expect(cash('member')).toBe('0');
  addMember(database, { id: 'petra', name: 'Petra', email: 'Petra@maier.example', password: PASSWORD });
  expect([cash('petra'), decimalText(unitsOf(database, 'petra', symbol))]).toEqual(['3000', '300000']);
  expect((await allocate('third@zunt.example', '100000')).status).toBe(200);
  expect([cash('third'), shares(await companyNow(id))]).toEqual([
    '1000',
    ['Anna Berg 500000', 'Petra Maier 300000', 'Marta Keller 100000', 'Otto 100000'],
  ]);
  // Neither what was handed over nor what the keeper buys is offered back.
  const order = { symbol, type: 'limit', price: '0.01', qty: '100' };
  const marta = await signedIn('third@zunt.example');
  await marta.post('/marketplace/api/xchg/me/orders', { ...order, side: 'sell' });
  addCash(database, 'member', 'HKD', decimal('1'));
  await anna.post('/marketplace/api/xchg/me/orders', { ...order, side: 'buy' });
  expect(await ledger(symbol)).toMatchObject({ allocated: '900000', difference: '0' });
  expect((await ledger(symbol)).correction).toBeUndefined();
});
