import { expect, test, vi } from 'vitest';
import { decimal } from '#exchange/rules/decimal.ts';
import { blockCustomer, unblockCustomer } from '../bank/customers/blocks.ts';
import { testPlatform } from '../platform.fixture.ts';
import { quoteTransfer, sendTransfer, transferOf, workChain } from './chain.ts';
import { isAddress, keccak256, withChecksum } from './keccak.ts';
import { accountCode, accountOf, addCoins, assignAddress, balanceOf, hasCoins, receivingAddress } from './wallets.ts';

const { platform, signedIn } = testPlatform();
const { database } = platform;

test('an address with one wrong letter is noticed', () => {
  expect(keccak256(new Uint8Array())).toBe('c5d2460186f7233c927e7db2dcc703c0e500b653ca82273b7bfad8045d85a470');
  const address = '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed';
  expect(withChecksum(address.toLowerCase())).toBe(address);
  expect([address, address.toLowerCase(), address.replace('5aA', '5aB'), address.slice(0, -1)].map(isAddress)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('what is sent leaves once, as it was priced, and arrives once; what the chain refuses comes back', () => {
  const now = Date.now();
  addCoins(database, 'third', 'USDC', 'Polygon', decimal('100'));
  const at = (owner: string) => balanceOf(database, owner, 'USDC', 'Polygon');
  const before = at('second');
  const recipient = receivingAddress(database, 'second', 'Polygon');
  const wish = { symbol: 'USDC', network: 'Polygon', recipient, amount: '60' };
  const quote = quoteTransfer(database, 'third', wish, now);
  const other = quoteTransfer(database, 'third', wish, now);
  expect(at('third')).toBe(decimal('100'));
  sendTransfer(database, 'third', quote.id, now);
  sendTransfer(database, 'third', quote.id, now + 1000);
  expect(at('third')).toBe(decimal('40'));

  // What leaves takes its part of the book value along, and brings it back when it was refused.
  const worth = () => accountOf(database, 'member').coins.find(({ symbol }) => symbol === 'LINK')!.value;
  const toNobody = { ...wish, symbol: 'LINK', network: 'Ethereum', recipient: '0x000000000000000000000000000000000000dead', amount: '120' };
  const all = quoteTransfer(database, 'member', toNobody, now);
  sendTransfer(database, 'member', all.id, now);
  expect(worth()).toBe('');
  workChain(database, now + 9000);
  expect(transferOf(database, 'third', quote.id).status).toBe('submitted');
  expect(() => sendTransfer(database, 'third', other.id, now)).toThrow('not enough');
  workChain(database, now + 60_000);
  workChain(database, now + 70_000);
  expect([transferOf(database, 'third', quote.id).status, at('second') - before]).toEqual(['confirmed', decimal('60')]);
  expect(worth()).toBe('2210.00');

  const refused = quoteTransfer(database, 'third', { ...wish, recipient: '0x000000000000000000000000000000000000dead', amount: '40' }, now);
  // A price past its time ends the transfer, which frees the form for a new one.
  const late = { status: 'failed', error: 'This price is too old. Review the transfer again.' };
  expect(sendTransfer(database, 'third', refused.id, now + 200_000)).toMatchObject(late);
  expect(transferOf(database, 'third', refused.id, now + 200_000)).toMatchObject(late);
  sendTransfer(database, 'third', refused.id, now);
  // Coins under way are somebody's too: their account stays until it is known whose.
  expect([at('third'), hasCoins(database, 'third')]).toEqual([0n, true]);
  workChain(database, now + 60_000);
  expect(transferOf(database, 'third', refused.id).status).toBe('failed');
  expect(at('third')).toBe(decimal('40'));
});

test('what came to an address before it was its member’s is registered by them, once', async () => {
  const now = Date.now() - 60_000;
  const address = '0x52908400098527886E0F7030069857D2E4169EE7';
  addCoins(database, 'third', 'LINK', 'Ethereum', decimal('5'));
  const wish = { symbol: 'LINK', network: 'Ethereum', recipient: address, amount: '5' };
  const { id } = sendTransfer(database, 'third', quoteTransfer(database, 'third', wish, now).id, now);
  // The chain goes on by itself.
  await vi.waitFor(() => expect(transferOf(database, 'third', id).status).toBe('confirmed'));
  const { transactionHash } = transferOf(database, 'third', id);
  const jonas = await signedIn('second@zunt.example');
  const register = async (symbol = 'LINK') =>
    (await jonas.post('/marketplace/api/xchg/me/crypto/confirm-chain-transfer', { symbol, transactionHash })).status;
  expect([await register('ETH'), await register()]).toEqual([404, 409]);
  expect(balanceOf(database, 'second', 'LINK', 'Ethereum')).toBe(0n);
  assignAddress(database, { accountCode: accountCode(database, 'second'), network: 'Ethereum', address });
  expect([await register(), await register()]).toEqual([200, 200]);
  expect(balanceOf(database, 'second', 'LINK', 'Ethereum')).toBe(decimal('5'));
});

test('what staff halt can be neither added nor sent until they activate it, and stays where it is held', async () => {
  const staff = await signedIn('admin@zunt.example');
  const member = await signedIn('member@zunt.example');
  const [own, desk] = ['/marketplace/api/xchg/me/crypto', '/admin/api/xchg/crypto'];
  const wish = {
    symbol: 'LINK',
    network: 'Ethereum',
    amount: '1',
    recipient: receivingAddress(database, 'second', 'Ethereum'),
  };
  const price = () => member.post(`${own}/send-quote`, wish);
  const add = () => member.post(`${own}/select-asset`, { assetId: 'coinapi:LINK', network: 'Polygon' });
  const early = (await price()).body;
  const held = balanceOf(database, 'member', 'LINK', 'Ethereum');

  expect((await member.post(`${desk}/active`, { id: 'coinapi:LINK', on: false })).status).toBe(401);
  expect((await member.post(`${desk}/send-quote?owner=second`, wish)).status).toBe(401);
  expect((await staff.post(`${desk}/active`, { id: 'coinapi:LINK', on: false })).body).toEqual({ active: false });
  const refused = [await price(), await add(), await member.post(`${own}/send`, { quoteId: early.id })];
  expect(refused.map(({ status }) => status)).toEqual([409, 409, 409]);
  expect(balanceOf(database, 'member', 'LINK', 'Ethereum')).toBe(held);

  await staff.post(`${desk}/active`, { id: 'coinapi:LINK', on: true });
  expect([(await price()).status, (await add()).status]).toEqual([200, 200]);

  // One that they only take from the list can still be sent.
  await staff.post(`${desk}/asset-acceptance`, { assetId: 'coinapi:LINK', accepted: false });
  expect([(await price()).status, (await add()).status]).toEqual([200, 400]);
  expect((await member.get(`${own}/asset-selector?q=chainlink`)).body.total).toBe(0);
});

test('whom staff have blocked sends no coins away; staff still may', async () => {
  const staff = await signedIn('admin@zunt.example');
  const member = await signedIn('member@zunt.example');
  const [own, desk] = ['/marketplace/api/xchg/me/crypto', '/admin/api/xchg/crypto'];
  const wish = { symbol: 'LINK', network: 'Ethereum', amount: '1', recipient: receivingAddress(database, 'second', 'Ethereum') };
  const priced = (await member.post(`${own}/send-quote`, wish)).body;
  blockCustomer(platform, 'admin', 'member', 'Bring your passport');
  const refused = { status: 409, body: { error: 'Your HOLVANT accounts are blocked. To unblock them: Bring your passport' } };
  expect(await member.post(`${own}/send`, { quoteId: priced.id })).toMatchObject(refused);
  expect(await member.post(`${own}/send-quote`, wish)).toMatchObject(refused);
  const { id } = (await staff.post(`${desk}/send-quote?owner=member`, wish)).body;
  expect((await staff.post(`${desk}/send?owner=member`, { quoteId: id })).body.status).toBe('authorized');
  unblockCustomer(platform, 'admin', 'member');
});

test('staff see and use the account of whom they chose', async () => {
  const staff = await signedIn('admin@zunt.example');
  const desk = '/admin/api/xchg/crypto';
  const { accounts, selected } = (await staff.get(`${desk}/accounts?owner=second`)).body;
  expect(accounts).toContainEqual({ owner: 'second', name: selected.name });
  expect((await staff.get(`${desk}/accounts?owner=member`)).body.selected.purchases).toEqual([
    { symbol: 'LINK', currency: 'EUR', fiatSpent: '2210.00', purchases: 1 },
  ]);
  const { address, qr } = (await staff.post(`${desk}/wallet-address?owner=second`, { network: 'Base' })).body;
  expect([address, (await staff.get(qr)).status]).toEqual([receivingAddress(database, 'second', 'Base'), 200]);
  expect((await staff.post(`${desk}/wallet-address`, { network: 'Base' })).status).toBe(404);
  const route = { accountCode: selected.account.code, network: 'Avalanche', address: '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed' };
  expect((await staff.post(`${desk}/account-routing`, route)).status).toBe(200);
  expect((await staff.post(`${desk}/account-routing`, route)).status).toBe(409);
});
