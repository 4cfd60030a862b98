import { expect, test } from 'vitest';
import { decimal } from '#exchange/rules/decimal.ts';
import { testPlatform } from '../platform.fixture.ts';
import { allocate, defineSecurity, houseBook } from './house.ts';
import { placeOrder } from './orders.ts';
import { addCash } from './wallets.ts';

const { platform } = testPlatform();
const { database } = platform;

test('issued units are in custody or in members’ accounts after every step', () => {
  const ledger = (symbol: string) => houseBook(database).custodyLedger.assets.find((asset) => asset.symbol === symbol)!;
  const sheet = { kind: 'share', name: 'Harbour Ferries', issuer: 'Harbour', currency: 'EUR', units: '1,000', refPrice: '12.50' };
  const symbol = defineSecurity(database, sheet, true);
  expect(() => defineSecurity(database, { ...sheet, symbol }, false)).toThrow('taken');
  const wish = { symbol, email: 'second@zunt.example', qty: '100', back: false };
  // All of it is on offer.
  expect(() => allocate(database, wish)).toThrow('has 0');
  addCash(database, 'third', 'EUR', decimal('10000'));
  placeOrder(database, 'third', { symbol, side: 'buy', type: 'market', price: '', qty: '40' });
  expect(ledger(symbol)).toMatchObject({ issued: '1000', custody: '960', allocated: '40', difference: '0' });

  const held = defineSecurity(database, sheet, false);
  allocate(database, { ...wish, symbol: held });
  expect(() => allocate(database, { ...wish, symbol: held, qty: '101', back: true })).toThrow('100');
  allocate(database, { ...wish, symbol: held, qty: '30', back: true });
  expect(ledger(held)).toMatchObject({ custody: '930', allocated: '70', difference: '0' });
  expect(houseBook(database).custodyLedger.assets.filter(({ difference }) => difference !== '0')).toEqual([]);
});
