// The corporate register, the exchange and the bank at one company's shares. Every step is sent twice, as after a lost answer.
import { beforeAll, expect, test } from 'vitest';
import type { CorporateState } from '#company/rules/records.ts';
import { decimal } from '#exchange/rules/decimal.ts';
import type { CustodyCorrection, HouseBook } from '#exchange/rules/house-records.ts';
import type { XchgMember } from '#exchange/rules/records.ts';
import { addCash } from '../exchange/wallets.ts';
import { addMember } from '../identity/member-passwords.ts';
import { PASSWORD, testPlatform, type Visitor } from '../platform.fixture.ts';

const { platform, signedIn, visitor } = testPlatform();
const STAFF = '/admin/api/xchg';
const SHARES = 'ORBT';
let staff: Visitor;
let anna: Visitor;
let marta: Visitor;
beforeAll(async () => {
  staff = await signedIn('admin@zunt.example');
  anna = await signedIn('member@zunt.example');
  marta = await signedIn('third@zunt.example');
});

let steps = 0;
async function step(who: Visitor, path: string, body: object = {}) {
  const sent = { ...body, requestId: `step ${++steps}` };
  const key = { 'Idempotency-Key': sent.requestId };
  await who.post(path, sent, key);
  const answer = await who.post(path, sent, key);
  const { assets } = ((await staff.get(STAFF)).body as HouseBook).custodyLedger;
  expect(assets.filter(({ difference }) => difference !== '0')).toEqual([]);
  return answer;
}
const house = async (): Promise<HouseBook> => (await staff.get(STAFF)).body;
const ledger = async (symbol = SHARES) => (await house()).custodyLedger.assets.find((asset) => asset.symbol === symbol);
const member = async (who: Visitor): Promise<XchgMember> => (await who.get('/marketplace/api/xchg/me')).body;
const held = async (who: Visitor) => (await member(who)).wallet!.positions.find(({ symbol }) => symbol === SHARES)?.qty;

test('a company’s capital comes into custody, and from there to its shareholders, every share once', async () => {
  const [company] = (await house()).custodyCompanies.filter(({ name }) => name === 'Ostrelund Robotics');
  expect(company).toMatchObject({ shares: '1000000', currency: 'CHF', nominal: '0.10', shareholderCount: 3 });
  const inRegister = { no: 'CR-000433', name: 'Ostrelund Robotics', shares: '250000', value: '120000.00' };
  expect((await member(marta)).shares).toMatchObject([{ name: 'Harbour Estates' }, { ...inRegister, account: '' }]);

  const book = `${STAFF}/custody/company/${company!.id}/book`;
  const { snapshot } = company!;
  expect((await step(staff, book, { snapshot, reference: ' ' })).body.field).toBe('reference');
  expect((await step(staff, book, { snapshot: 'older', reference: 'CAP-1' })).status).toBe(409);
  expect((await step(marta, book, { snapshot, reference: 'CAP-1' })).status).toBe(401);
  expect((await step(staff, book, { snapshot, reference: 'CAP-1' })).status).toBe(200);
  expect((await step(staff, book, { snapshot, reference: 'CAP-2' })).status).toBe(409);
  expect(await ledger()).toMatchObject({ issued: '1000000', custody: '1000000', allocated: '0' });
  expect((await house()).custodyCompanies.map(({ name }) => name)).not.toContain('Ostrelund Robotics');
  expect((await member(marta)).shares![1]).toMatchObject({ ...inRegister, account: 'S-000001' });

  // Nobody trades it, or gets any of it, before its listing is approved.
  expect((await visitor().get(`/api/xchg/markets/${SHARES}`)).status).toBe(404);
  const allocation = { symbol: SHARES, email: 'third@zunt.example', qty: '5', back: false };
  expect((await step(staff, `${STAFF}/custody/allocate`, allocation)).status).toBe(404);

  await step(anna, `/marketplace/api/corporate/${company!.id}/listing`, { refPrice: '2.50' });
  const { companies }: CorporateState = (await anna.get('/marketplace/api/corporate')).body;
  const listing = `/marketplace/api/xchg/listings/${companies.find(({ id }) => id === company!.id)!.listing!.id}`;
  await step(anna, `${listing}/submit`);
  await step(await signedIn('second@zunt.example'), `${listing}/review`, { action: 'green-light', note: '' });
  await step(anna, `${listing}/live`, { gateways: ['zunt'] });
  expect([await held(anna), await held(marta)]).toEqual(['600000', '250000']);
  expect(await ledger()).toMatchObject({ issued: '1000000', custody: '150000', allocated: '850000' });
  // What a member's holdings show is not among their company shares as well.
  expect((await member(marta)).shares!.map(({ name }) => name)).toEqual(['Harbour Estates']);
  expect((await member(anna)).shares!.find(({ name }) => name === 'Ostrelund Robotics')).toMatchObject({
    shares: '600000',
    value: '1500000.00',
  });

  addMember(platform.database, { id: 'quillmark', name: 'Quillmark Paper', email: 'Office@quillmark.example', password: PASSWORD });
  expect(await ledger()).toMatchObject({ custody: '0', allocated: '1000000' });
  // Her shares are her own, also those that she buys: the registration left nothing behind.
  await step(marta, '/marketplace/api/xchg/me/orders', { symbol: SHARES, side: 'sell', type: 'limit', price: '0.50', qty: '100' });
  await step(anna, '/marketplace/api/xchg/me/orders', { symbol: SHARES, side: 'buy', type: 'limit', price: '0.50', qty: '100' });
  expect(await held(anna)).toBe('600100');
  expect((await ledger())!.correction).toBeUndefined();

  // The register goes by the exchange: who was there keeps their id and the number of their certificate.
  const now = async () =>
    ((await anna.get('/marketplace/api/corporate')).body as CorporateState).companies.find(({ id }) => id === company!.id)!;
  const before = companies.find(({ id }) => id === company!.id)!.holders;
  const shares = ({ holders }: Awaited<ReturnType<typeof now>>) => holders.map(({ name, shares: count }) => `${name} ${count}`);
  expect(shares(await now())).toEqual(['Anna Berg 600100', 'Marta Keller 249900', 'Quillmark Paper 150000']);
  const jonas = await signedIn('second@zunt.example');
  addCash(platform.database, 'second', 'CHF', decimal('10000'));
  const order = { symbol: SHARES, type: 'limit', price: '0.01' };
  await step(marta, '/marketplace/api/xchg/me/orders', { ...order, side: 'sell', qty: '249900' });
  await step(jonas, '/marketplace/api/xchg/me/orders', { ...order, side: 'buy', qty: '249900' });
  const sold = await now();
  expect(shares(sold)).toEqual(['Anna Berg 600100', 'Quillmark Paper 150000', 'Jonas Weber 249900']);
  expect(sold).toMatchObject({ held: '1000000', holderCount: 3, holders: [{ id: before[0]!.id }, { id: before[2]!.id }, {}] });
  const serials = (await anna.get(`/marketplace/api/corporate/${company!.id}/certificates`)).body.certificates;
  expect(serials.map(({ serial }: { serial: string }) => serial.slice(-2))).toEqual(['01', '03', '04']);

  await step(anna, `/marketplace/api/corporate/${company!.id}/account`, { accept: true });
  await step(anna, `/marketplace/api/xchg/me/listings/${SHARES}/issue`, { qty: '1000' });
  const { data, held: all, account, stockValue } = await now();
  expect([data.shares, all, account!.portfolio.stock!.shares, stockValue!.perShare]).toEqual(['1001000', '1001000', '1001000', '0.47952']);
});

test('what a registration left with its keeper is taken into custody as staff saw it, or not at all', async () => {
  const { allocated, correction } = (await ledger('OSTR'))!;
  const { source, snapshot, qty } = correction as CustodyCorrection;
  const wish = { symbol: 'OSTR', source, snapshot, reference: 'COR-1' };
  await step(staff, `${STAFF}/custody/allocate`, { symbol: 'OSTR', email: 'seller@zunt.example', qty: '10', back: true });
  expect((await step(staff, `${STAFF}/custody/reconcile`, wish)).status).toBe(409);
  const now = (await ledger('OSTR'))!.correction!;
  expect(Number(qty) - Number(now.qty)).toBe(10);
  expect((await step(staff, `${STAFF}/custody/reconcile`, { ...wish, snapshot: now.snapshot })).status).toBe(200);
  expect(await ledger('OSTR')).toMatchObject({ custody: qty, allocated: String(Number(allocated) - Number(qty)) });
  expect((await house()).custodyLedger.entries[0]).toMatchObject({ reference: 'COR-1', sourceName: 'Elena Rossi', quantity: now.qty });
});
