import { expect, test } from 'vitest';
import { messageOf, newDraft } from '#bank/rules/pos-terminal.ts';
import { testPlatform } from '../../platform.fixture.ts';

const { signedIn, visitor } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');
const POS = '/marketplace/api/pos';

test('each member’s terminal has a book of its own, and a repeated message books once', async () => {
  const message = messageOf(newDraft(), '0100', '12.50');
  const [first, again] = [await anna.post(POS, message), await anna.post(POS, message)];
  expect([first.body.responseCode, first.body.duplicate, again.body.duplicate]).toEqual(['00', false, true]);
  expect([(await anna.get(POS)).body.customer.heldMinor, (await jonas.get(POS)).body.customer.heldMinor]).toEqual([1250, 0]);
  const refused = await anna.post(POS, { ...message, pin: '1234' });
  expect([refused.status, refused.body.error]).toEqual([400, expect.stringContaining('Do not send card numbers')]);
});

test('the register takes no whole card number, and the checkout is the administrator’s', async () => {
  const card = { kind: 'card', name: 'Anna', currency: 'EUR', token: 'tok_1', last4: '4242' };
  expect((await anna.post(`${POS}/register`, { ...card, token: '4242 4242 4242 4242' })).status).toBe(400);
  for (const requestId of ['mine', 'mine']) await anna.post(`${POS}/register`, { ...card, requestId });
  expect((await anna.get(`${POS}/register`)).body.entries).toEqual([expect.objectContaining({ last4: '4242' })]);
  expect((await jonas.get(`${POS}/register`)).body.entries).toEqual([]);
  expect((await anna.get('/dezezir/checkout/pos')).status).toBe(403);
  const { payments } = (await (await signedIn('admin@zunt.example')).get('/dezezir/checkout/pos', { 'X-Zunt-Session': 'admin' })).body;
  expect(payments).toMatchObject([
    { member: 'Anna Berg', way: 'ZUNT', operation: 'Authorization', amount: '12.50 EUR', result: 'Approved' },
  ]);
  expect((await anna.post('/dezezir/checkout/services', { service: 'crypto', open: true })).status).toBe(403);
});

test('an older page puts no wallet back that a colleague has changed, unless it has seen theirs', async () => {
  const admin = await signedIn('admin@zunt.example');
  const save = async (address: string, seen: string): Promise<number> => {
    const wallet = { symbol: 'EURC', network: 'Ethereum', address, enabled: true, seen };
    return (await admin.post('/dezezir/checkout/crypto/receiving/admin', wallet, { 'X-Zunt-Session': 'admin' })).status;
  };
  expect([await save('0xold', ''), await save('0xnew', '0xold'), await save('0xnew', '0xold')]).toEqual([200, 200, 200]);
  expect([await save('0xold', '0xold'), await save('0xold', '0xnew')]).toEqual([409, 200]);
});

test('whoever was invited tries the terminal without an account, on books of their own', async () => {
  const [guest, other] = [visitor(), visitor()];
  const api = '/pos-demo/api';
  const message = messageOf(newDraft(), '0100', '12.50');
  expect((await guest.post(api, message)).status).toBe(409);
  for (const who of [guest, other]) expect((await who.get('/pos-demo')).status).toBe(200);
  expect([(await guest.post(api, message)).body.responseCode, (await guest.post(api, message)).body.duplicate]).toEqual(['00', true]);
  expect([(await guest.get(api)).body.customer.heldMinor, (await other.get(api)).body.customer.heldMinor]).toEqual([1250, 0]);
  expect((await guest.get('/pos-demo/rates?from=CHF&to=EUR')).body.rate).toBeGreaterThan(1);
});
