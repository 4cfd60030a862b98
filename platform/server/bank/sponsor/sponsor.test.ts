import { beforeAll, expect, test } from 'vitest';
import type { BankView } from '#bank/rules/records.ts';
import { run } from '../../base/database.ts';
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

  const state = async () => (await view(lena)).accounts[0]!.status;
  shutUnidentified(database);
  expect(await state()).toBe('active');
  shutUnidentified(database, Date.now() + 31 * 86_400_000);
  expect(await state()).toBe('blocked');
  decide(database, 'lena', { decision: 'approve' } as Parameters<typeof decide>[2]);
  shutUnidentified(database);
  expect(await state()).toBe('active');
  expect((await view(anna)).sponsoring).toMatchObject([{ registered: true, identified: true }]);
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
});
