import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import type { BankView } from '#bank/rules/records.ts';
import { run } from '../../base/data/database.ts';
import { addMember } from '../../identity/member-passwords.ts';
import { decide } from '../../identity-check/store.ts';
import { PASSWORD, testPlatform, type Visitor } from '../../platform.fixture.ts';
import { shutUnidentified } from '../sponsorships.ts';

const { platform, signedIn, visitor } = testPlatform();
const { database } = platform;
const ME = '/marketplace/api/bank/holvant/me';
const view = async (who: Visitor): Promise<BankView> => (await who.get(ME)).body;
let anna: Visitor;
beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
});
const gift = { type: 'private', name: 'Lena Berg', manage: 'invite', email: 'Lena@zunt.example', relation: 'family', currency: 'EUR' };

test('an account waits for its owner, whom the sponsor cannot stand in for, and is blocked until they identify themselves', async () => {
  const { account } = (await anna.post(`${ME}/sponsor`, { ...gift, requestId: 'gift' })).body;
  expect((await anna.post(`${ME}/sponsor`, { ...gift, requestId: 'gift' })).body).toMatchObject({ account, repeated: true });
  const { accounts, sponsoring, cards } = await view(anna);
  expect(sponsoring).toMatchObject([{ id: account, registered: false, identified: false, cards: [{ id: expect.any(String) }] }]);
  expect([accounts.length, cards!.some(({ accountId }) => accountId === account)]).toEqual([3, false]);
  const own = accounts[0]!.id;
  expect((await anna.post(`${ME}/transfers`, { from: own, to: sponsoring![0]!.number, amount: '50.00' })).status).toBe(200);
  expect((await anna.post(`${ME}/transfers`, { from: account, to: accounts[0]!.number, amount: '1.00' })).status).toBe(404);

  addMember(database, { id: 'lena', name: 'Lena', email: 'lena@zunt.example', password: PASSWORD });
  run(database, "update people set password_state = 'own' where id = 'lena'");
  const lena = visitor();
  await lena.signIn('lena@zunt.example');
  const hers = await view(lena);
  expect(hers.accounts).toMatchObject([{ id: account, balance: '50.00', identified: false, sponsoredBy: { name: 'Anna Berg' } }]);
  expect([hers.unidentified, (await lena.post(`${ME}/accounts`, { type: 'private', currency: 'EUR' })).status]).toEqual([true, 403]);
  const managed = { ...gift, manage: 'manage', email: 'lena@zunt.example' };
  const collected = { card: '9410750000000000', code: '123456', amount: '1.00', to: hers.accounts[0]!.number };
  expect([(await lena.post(`${ME}/sponsor`, managed)).status, (await lena.post(`${ME}/offline/collect`, collected)).status]).toEqual([
    403, 403,
  ]);

  const state = async () => (await view(lena)).accounts[0]!.status;
  shutUnidentified(database, Date.now() + 30.9 * 86_400_000);
  expect(await state()).toBe('active');
  shutUnidentified(database, Date.now() + 32 * 86_400_000);
  expect(await state()).toBe('blocked');
  decide(database, 'lena', { decision: 'approve' } as Parameters<typeof decide>[2]);
  shutUnidentified(database);
  expect(await state()).toBe('active');
  expect((await view(anna)).sponsoring).toMatchObject([{ registered: true, identified: true }]);
});

test('money that nobody came for goes back to those who sent it', async () => {
  const jonas = await signedIn('second@zunt.example');
  const own = async (who: Visitor) => (await view(who)).accounts.find(({ currency }) => currency === 'EUR')!;
  const before = [(await own(anna)).balance, (await own(jonas)).balance];
  const { account } = (await anna.post(`${ME}/sponsor`, { ...gift, email: 'nobody@elsewhere.example' })).body;
  const given = async () => (await view(anna)).sponsoring!.find(({ id }) => id === account)!;
  for (const [who, amount] of [
    [anna, '50.00'],
    [jonas, '7.00'],
  ] as const)
    expect((await who.post(`${ME}/transfers`, { from: (await own(who)).id, to: (await given()).number, amount })).status).toBe(200);
  for (let time = 0; time < 2; time += 1) shutUnidentified(database, Date.now() + 32 * 86_400_000);
  expect([(await own(anna)).balance, (await own(jonas)).balance, (await given()).status]).toEqual([...before, 'blocked']);
});

test('who makes a mailbox of their own gets what waits for its address', async () => {
  const { account } = (await anna.post(`${ME}/sponsor`, { ...gift, email: 'Aiko@zuvedizuz.example' })).body;
  const aiko = await signedIn('new@zunt.example');
  const typed = { firstName: 'Aiko', lastName: 'Tanaka', divisionCategory: 'fashion', alias: 'aiko' };
  const password = 'garden window 9';
  expect((await aiko.post('/api/zuvedizuz/activate', { ...typed, password, passwordRepeat: password })).status).toBe(200);
  const { accounts } = await view(aiko);
  expect(accounts.map(({ id }) => id)).toContain(account);
  // Money sent to that address reaches them too.
  const { id: from } = (await view(anna)).accounts.find(({ currency }) => currency === 'EUR')!;
  expect((await anna.post(`${ME}/transfers`, { from, to: 'aiko@zuvedizuz.example', amount: '1.00' })).status).toBe(200);
});

test('nobody fills somebody’s wallet with presents', async () => {
  const jonas = await signedIn('second@zunt.example');
  const present = { ...gift, name: 'YOU OWE ME', email: 'third@zunt.example' };
  const statuses = [];
  for (let time = 0; time < 4; time += 1) statuses.push((await jonas.post(`${ME}/sponsor`, present)).status);
  expect(statuses).toEqual([200, 200, 200, 409]);
  const marta = await signedIn('third@zunt.example');
  const { accounts, cards } = await view(marta);
  const order = { kind: 'virtual', name: 'Marta', daily: '10', monthly: '10', account: accounts[0]!.id };
  for (let more = cards!.length - 3; more < 10; more += 1) expect((await marta.post(`${ME}/cards`, order)).status).toBe(200);
  expect((await marta.post(`${ME}/cards`, order)).body.error).toBe('A member keeps at most 10 cards');
});

test('an account that its sponsor runs is theirs at once', async () => {
  const { account } = (await anna.post(`${ME}/sponsor`, { ...gift, name: 'Club', manage: 'manage', email: 'member@zunt.example' })).body;
  expect((await view(anna)).accounts.find(({ id }) => id === account)).toMatchObject({
    holderName: 'Club',
    managed: true,
    identified: true,
  });
});

test('only those who gave or hold a card see how it looks', async () => {
  const [{ cards }] = (await view(anna)).sponsoring as [NonNullable<BankView['sponsoring']>[number]];
  const path = `${ME}/cards/${cards![0]!.id}/turning`;
  const jonas = await signedIn('second@zunt.example');
  expect([
    (await jonas.post(path, { frames: [], delays: [] })).status,
    (await anna.post(path, { frames: ['x', 'y'], delays: [1, 1] })).status,
  ]).toEqual([404, 400]);
  // They choose its look too, and the page that shows it follows.
  const design = (who: Visitor, look: string) => who.post(path.replace('turning', 'design'), { design: look }, {}, 'PUT');
  expect([(await design(jonas, 'dusk')).status, (await design(anna, 'plaid')).status, (await design(anna, 'dusk')).status]).toEqual([
    404, 400, 200,
  ]);
  expect((await view(anna)).sponsoring![0]!.cards![0]!.designedAt > cards![0]!.designedAt).toBe(true);
  const huge = await sharp({ create: { width: 6300, height: 6300, channels: 3, background: 'white' } })
    .png()
    .toBuffer();
  const frame = `data:image/png;base64,${huge.toString('base64')}`;
  expect((await anna.post(path, { frames: [frame, frame], delays: [1, 1] })).status).toBe(400);
});
