import { expect, test } from 'vitest';
import { decimal } from '#exchange/rules/decimal.ts';
import { testPlatform } from '../platform.fixture.ts';
import { quoteTransfer, sendTransfer, transferNow, workChain } from './chain.ts';
import { isAddress, keccak256, withChecksum } from './keccak.ts';
import { addCoins, balanceOf, receivingAddress } from './wallets.ts';

const { platform } = testPlatform();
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
  expect(() => sendTransfer(database, 'third', other.id, now)).toThrow('not enough');
  expect(transferNow(database, 'third', quote.id, now + 9000).status).toBe('submitted');
  workChain(database, now + 60_000);
  workChain(database, now + 70_000);
  expect([transferNow(database, 'third', quote.id, now).status, at('second') - before]).toEqual(['confirmed', decimal('60')]);

  const refused = quoteTransfer(database, 'third', { ...wish, recipient: '0x000000000000000000000000000000000000dead', amount: '40' }, now);
  expect(() => sendTransfer(database, 'third', refused.id, now + 200_000)).toThrow('too old');
  sendTransfer(database, 'third', refused.id, now);
  expect(transferNow(database, 'third', refused.id, now + 60_000).status).toBe('failed');
  expect(at('third')).toBe(decimal('40'));
});
