import { beforeAll, expect, test } from 'vitest';
import type { BankView, HistoryRow, ListPart } from '#bank/rules/records.ts';
import { wholeView } from '#bank/rules/whole-view.ts';
import { testPlatform, type Visitor } from '../../platform.fixture.ts';
import { seedManyBookings } from '../seed.ts';
import { remindBlocked } from './blocks.ts';

const { platform, signedIn } = testPlatform();
const STAFF = '/admin/api/bank/holvant';
let pavel: Visitor;
beforeAll(async () => {
  pavel = await signedIn('admin@zunt.example');
});

test('a blocked customer pays nobody until staff free them, and a second press says who was quicker', async () => {
  const anna = await signedIn('member@zunt.example');
  const change = (way: string) => pavel.post(`${STAFF}/customers/${way}?customer=member`, { customer: 'member', note: 'Call us' });
  const statuses = async (): Promise<string[]> =>
    ((await anna.get('/marketplace/api/bank/holvant/me')).body as BankView).accounts.map(({ status }) => status);
  const { customers, customerHistory } = (await change('block')).body as BankView;
  expect(customers!.find(({ key }) => key === 'member')).toMatchObject({ light: 'red', note: 'Call us', canBlock: false, cards: 5 });
  expect(customerHistory!.rows.map(({ booking }) => booking)).toEqual(
    customerHistory!.rows.map(({ booking }) => booking).sort((a, b) => b - a),
  );
  expect(await statuses()).toEqual(['blocked', 'blocked', 'blocked']);
  expect((await change('block')).body.error).toBe('Pavel Novák blocked this user already');
  // Nor does a new account help, whoever opens it.
  const jonas = await signedIn('second@zunt.example');
  const own = { type: 'private', currency: 'EUR' };
  const given = { ...own, name: 'Anna', manage: 'invite', email: 'member@zunt.example', relation: 'friend' };
  await anna.post('/marketplace/api/bank/holvant/me/accounts', { ...own, requestId: 'blocked1' });
  await jonas.post('/marketplace/api/bank/holvant/me/sponsor', { ...given, requestId: 'blocked2' });
  expect(await statuses()).toEqual(Array.from({ length: 5 }, () => 'blocked'));
  expect([(await change('unblock')).status, (await change('unblock')).status]).toEqual([200, 409]);
  expect(await statuses()).toEqual(Array.from({ length: 5 }, () => 'active'));
});

test('a customer’s history can be read whole, in parts', async () => {
  seedManyBookings(platform, 300);
  const read = async (query: string): Promise<ListPart<HistoryRow>> => (await pavel.get(`${STAFF}/customers/member/history?${query}`)).body;
  const { customerHistory } = (await pavel.get(`${STAFF}?customer=member`)).body as BankView;
  const all = await read('from=0&count=2000');
  expect(all.rows).toHaveLength(all.count);
  expect(new Set(all.rows.map(({ account }) => account)).size).toBeGreaterThan(1);
  expect(customerHistory!.rows.toReversed()).toEqual(all.rows.slice(customerHistory!.earlier));
  const parts = [await read('from=0&count=150'), await read('from=150&count=100')];
  expect(parts.flatMap(({ rows }) => rows)).toEqual(all.rows.slice(0, 250));
});

test('whoever is blocked hears it in their chats, reads it in their bank, and is reminded every three days until they are free', async () => {
  const marta = await signedIn('third@zunt.example');
  const change = (way: string) => pavel.post(`${STAFF}/customers/${way}`, { customer: 'third', note: 'Send us your new address.' });
  const told = async (): Promise<string[]> =>
    (await marta.get('/api/messages?profile=third&target=direct:admin')).body.messages.map(({ body }: { body: string }) => body);
  const asked = async (): Promise<string[]> => (await marta.get('/marketplace/api/bank/holvant/me')).body.asked;
  const words = 'Your HOLVANT accounts are blocked. To unblock them: Send us your new address.';
  const announced = async () => (await marta.get('/api/messages/relay-inbox?profile=third')).body.messages;
  const before = (await told()).length;
  await change('block');
  expect(await announced()).toMatchObject([{ sender: 'HOLVANT Bank' }]);
  expect([(await told()).slice(before), await asked()]).toEqual([[words], [words]]);
  const later = (days: number): void => remindBlocked(platform, Date.now() + days * 86_400_000);
  for (const days of [2, 3.1, 4, 6.2]) later(days);
  expect((await told()).slice(before)).toEqual([words, words, words]);
  await change('unblock');
  expect(await announced()).toMatchObject([{ body: expect.stringContaining('free again') }]);
  later(20);
  expect([(await told()).slice(before).length, await asked()]).toEqual([4, []]);
});

test('who has paid at a card terminal is shown with its code', async () => {
  const anna = await signedIn('member@zunt.example');
  const codes = async (): Promise<string[]> =>
    ((await pavel.get(STAFF)).body as BankView).customers!.filter(({ key }) => ['member', 'second'].includes(key)).map(({ pos }) => pos);
  const pay = { requestId: 'terminal01', mti: '0100', amount: '1.00', currency: 'EUR', channel: 'web' };
  await pavel.post('/admin/api/gateway/pos', pay);
  expect(await codes()).toEqual(['', '']);
  await anna.post('/marketplace/api/pos', pay);
  expect(await codes()).toEqual(['WEBPOS01', '']);
});

test('two colleagues who look at one account change what each of them touched, and the later one learns of the earlier', async () => {
  const { accounts } = (await pavel.get(STAFF)).body as BankView;
  const { id, holderName, type } = accounts.find(({ holderEmail }) => holderEmail === 'third@zunt.example')!;
  const seen = { holderName, type };
  const save = async (wanted: Partial<typeof seen>) => {
    const { status, body } = await pavel.post(`${STAFF}/accounts/${id}`, { ...seen, ...wanted, seen }, {}, 'PUT');
    const saved = (body as BankView).accounts?.find((one) => one.id === id);
    return [status, saved?.holderName, saved?.type];
  };
  expect(await save({ holderName: 'Marta Keller Ltd' })).toEqual([200, 'Marta Keller Ltd', 'private']);
  expect(await save({ type: 'business' })).toEqual([200, 'Marta Keller Ltd', 'business']);
  expect(await save({ holderName: 'Keller & Co' })).toEqual([409, undefined, undefined]);

  const [fees, other] = [{ exchange: { fixed: '0.50', bps: '10' } }, { exchange: { fixed: '0.50', bps: '20' } }];
  const set = async (wanted: object) => (await pavel.post(`${STAFF}/fees`, { ...wanted, seen: fees }, {}, 'PUT')).status;
  expect([await set(other), await set(fees), await set({ exchange: { fixed: '0.50', bps: '30' } })]).toEqual([200, 200, 409]);
  expect(((await pavel.get(STAFF)).body as BankView).fees![0]).toMatchObject(other.exchange);
});

test('a desk that says what it knows is told what changed since, and shows the same as one that asks for all', async () => {
  const anna = await signedIn('member@zunt.example');
  let shown = (await pavel.get(STAFF)).body as BankView;
  const { id } = shown.accounts.find(({ holderEmail }) => holderEmail === 'third@zunt.example')!;
  const booking = { debit: 'gl:xchg', credit: `acc:${id}`, amount: '5.00', date: '2026-03-02', text: 'Gift', reference: '' };
  const own = { type: 'private', currency: 'USD', requestId: 'a third account' };
  const changes: [change: () => Promise<unknown>, isPart: boolean][] = [
    [async () => {}, true],
    [() => pavel.post(`${STAFF}/bookings`, { ...booking, requestId: 'a gift' }), true],
    [() => pavel.post(`${STAFF}/accounts/${id}`, { holderName: 'Marta Keller Ltd', type: 'business' }, {}, 'PUT'), false],
    [() => anna.post('/marketplace/api/bank/holvant/me/accounts', own), false],
    [() => pavel.post(`${STAFF}/customers/block`, { customer: 'third', note: 'Call us' }), false],
    [() => pavel.post(`${STAFF}/customers/unblock`, { customer: 'third' }), false],
  ];
  for (const [change, isPart] of changes) {
    await change();
    const answer = (await pavel.get(`${STAFF}?known=${shown.state}`)).body as BankView;
    expect([answer.onlyChanges ?? false, answer.accounts.length < shown.accounts.length]).toEqual([isPart, isPart]);
    shown = wholeView(answer, shown);
    const { accounts, customers } = (await pavel.get(STAFF)).body as BankView;
    expect([shown.accounts, shown.customers]).toEqual([accounts, customers]);
  }
});
