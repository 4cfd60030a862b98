import { expect, test } from 'vitest';
import { demoMember, demoTrade, HOUSE_NOTE, newPortfolio } from './portfolio-demo.ts';
import { unitValue } from './securities.ts';

const now = new Date('2026-12-23T10:00:00Z');
const trade = (side: string, symbol: string, qty: string, price = '') => ({ side, symbol, qty, price });

test('nothing remains of what was sold in parts', () => {
  const start = newPortfolio(true);
  expect(demoMember(start).wallet!.positions.map(({ value }) => value)).toEqual(['500000.00', '228125.00', '2869273.60']);
  const rest = demoTrade(start, trade('sell', 'SDRESERVE', '42.1'), now);
  const sold = demoTrade(rest, trade('sell', 'SDRESERVE', '0,0952'), now);
  expect([sold.positions.SDRESERVE, sold.tickets.map(({ no, qty }) => [no, qty])]).toEqual([
    0,
    [
      ['OT-07-D00002', '0.0952'],
      ['OT-07-D00001', '42.1'],
    ],
  ]);
  expect(demoMember(sold).wallet!.positions.map(({ symbol }) => symbol)).toEqual([HOUSE_NOTE.symbol, 'BLUECHIP']);
});

test.each([
  [trade('buy', 'NONE', '1'), 'Choose a security'],
  [trade('buy', 'BLUECHIP', 'x'), 'Enter the volume'],
  [trade('buy', 'BLUECHIP', '1370'), 'Not enough USD in the trading cash'],
  [trade('sell', 'BLUECHIP', '1250.5'), 'Not enough BLUECHIP to sell'],
  [trade('sell', 'BLUECHIP', '1', '-5'), 'Enter a price such as 101.50'],
])('%j is refused: %s', (wish, why) => {
  expect(() => demoTrade(newPortfolio(true), wish, now)).toThrow(why);
});

test.each([
  [{ kind: 'note', nominal: '1000.00' }, 1015],
  [{ kind: 'share', nominal: '0.00' }, 101.5],
  // It has no nominal, and a price of its own.
  [{ kind: 'fund' }, 101.5],
])('one unit of %j is worth %d at 101.5', (item, value) => expect(unitValue(item, 101.5)).toBe(value));
