import { expect, test } from 'vitest';
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import { run } from '../base/data/database.ts';
import { addMember } from '../identity/member-passwords.ts';
import { PASSWORD, testPlatform } from '../platform.fixture.ts';
import { actionsOf } from './actions.ts';
import { adminView } from './administration.ts';
import { CUSTODY } from './custody.ts';
import { payDebt } from './debt-payments.ts';
import { defineSecurity, houseBook } from './house.ts';
import { newListing } from './listings.ts';
import { placeOrder } from './orders.ts';
import { listSecurity } from './securities.ts';
import { addCash, addUnits, cashOf, keptAtExchange, leaveExchange, unitsOf } from './wallets.ts';

const { platform } = testPlatform();
const { database } = platform;
const on = (day: string): number => Date.parse(`${day}T09:00:00Z`);

test('a bond pays its coupons and its redemption on their days, and waits for its keeper’s money', () => {
  const terms = {
    name: 'x',
    issuer: 'x',
    nominal: '1000',
    couponRate: '4.25',
    couponsPerYear: 2,
    maturity: '2031-06-30',
    issued: '2030-03-31',
  };
  const bond = { symbol: 'DEBT', kind: 'bond', currency: 'NOK', units: '10', keeper: 'member', listing: null, terms };
  listSecurity(database, bond, on('2030-03-31'));
  addUnits(database, 'member', 'DEBT', decimal('7'));
  addUnits(database, 'second', 'DEBT', decimal('3'));
  addCash(database, 'member', 'NOK', decimal('100'));
  const cash = (owner: string): string => decimalText(cashOf(database, owner, 'NOK'));
  const due = () => adminView(database).due.filter(({ symbol }) => symbol === 'DEBT');

  payDebt(database, on('2030-06-29'));
  expect(cash('second')).toBe('0');
  // The first coupon is a quarter's.
  for (let time = 0; time < 2; time += 1) payDebt(database, on('2030-06-30'));
  expect([cash('member'), cash('second'), due()]).toEqual(['68.11', '31.89', []]);

  placeOrder(database, 'second', { symbol: 'DEBT', side: 'sell', type: 'limit', price: '99', qty: '1' }, on('2030-12-30'));
  // The server rested over the next coupon and the maturity.
  const late = on('2031-07-02');
  expect(() => placeOrder(database, 'second', { symbol: 'DEBT', side: 'sell', type: 'market', price: '', qty: '1' }, late)).toThrow(
    'matured',
  );
  payDebt(database, late);
  expect(due()).toMatchObject([
    { kind: 'coupon', date: '2031-06-30', total: '63.75' },
    { kind: 'redemption', total: '3000.00' },
  ]);
  expect([cash('member'), cash('second')]).toEqual(['4.36', '95.64']);
  expect(actionsOf(database, 'second').at(-1)).toMatchObject({ status: 'due', mine: '3000.00' });

  addCash(database, 'member', 'NOK', decimal('3100'));
  payDebt(database, late);
  expect([due(), cash('second'), decimalText(unitsOf(database, 'second', 'DEBT'))]).toEqual([[], '3159.39', '0']);
  expect(houseBook(database).custodyLedger.assets.filter(({ difference }) => difference !== '0')).toEqual([]);
});

test('whoever has paid back all of their debt may go', () => {
  const keeper = { id: 'issuer', name: 'Issuer', email: 'issuer@x.example', isAdmin: false };
  addMember(database, { ...keeper, password: PASSWORD });
  const listing = newListing(database, keeper, { kind: 'note' });
  run(database, `update exchange_listings set status = 'live' where id = ?`, listing);
  const terms = { name: 'x', issuer: 'x', nominal: '100', couponRate: '0', maturity: '2030-06-30', issued: '2030-03-31' };
  const note = { symbol: 'OWED', kind: 'note', currency: 'NOK', units: '10', keeper: keeper.id, listing, terms };
  listSecurity(database, note, on('2030-03-31'));
  addUnits(database, 'second', 'OWED', decimal('10'));
  payDebt(database, on('2030-07-01'));
  expect(keptAtExchange(database, keeper.id)).toBe('a listing at the exchange');
  addCash(database, keeper.id, 'NOK', decimal('1000'));
  payDebt(database, on('2030-07-01'));
  expect(keptAtExchange(database, keeper.id)).toBe('');
  leaveExchange(database, keeper.id, CUSTODY);
  run(database, 'delete from people where id = ?', keeper.id);
  expect(adminView(database).instruments.find(({ symbol }) => symbol === 'OWED')).toMatchObject({ status: 'matured' });
});

test('a house note pays the same from its sale to its end, day by day or after a long standstill', () => {
  const sums = [true, false].map((isDaily) => {
    const { database: own } = isDaily ? platform : testPlatform().platform;
    const sheet = { kind: 'note', name: 'House note', issuer: 'HOLVANT', currency: 'NOK', units: '100', refPrice: '100', nominal: '1000' };
    const interest = { couponRate: '4', couponsPerYear: '2', issueDate: '2040-03-01', maturity: '2041-06-30' };
    expect(() => defineSecurity(own, { ...sheet, ...interest, maturity: '2040-02-01' }, true, on('2040-01-10'))).toThrow('Interest from');
    expect(() =>
      defineSecurity(own, { ...sheet, ...interest, issueDate: '2039-01-01', maturity: '2040-01-10' }, true, on('2040-01-10')),
    ).toThrow('to come');
    const symbol = defineSecurity(own, { ...sheet, ...interest }, true, on('2040-01-10'));
    addCash(own, 'third', 'NOK', decimal('10000'));
    placeOrder(own, 'third', { symbol, side: 'buy', type: 'market', price: '', qty: '10' }, on('2040-01-11'));
    // Before the start there is no interest.
    expect(decimalText(cashOf(own, 'third', 'NOK'))).toBe('0');
    if (isDaily) for (let at = on('2040-01-12'); at < on('2041-07-02'); at += 86_400_000) payDebt(own, at);
    // What its buyers paid is used up, and one payment that fails stops neither the others nor an order.
    else addCash(own, CUSTODY, 'NOK', -cashOf(own, CUSTODY, 'NOK'));
    payDebt(own, on('2041-07-02'));
    expect(houseBook(own).custodyLedger.assets.filter(({ difference }) => difference !== '0')).toEqual([]);
    return [decimalText(cashOf(own, 'third', 'NOK')), decimalText(unitsOf(own, 'third', symbol)), adminView(own).due.length];
  });
  // 13.22 for the four months of the first coupon, and twice 20.00 on each of ten.
  expect(sums).toEqual([
    ['10532.2', '0', 0],
    ['10532.2', '0', 0],
  ]);
});
