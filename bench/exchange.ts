// The exchange: what its page does while nobody sees it, and how many orders it matches.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { decimal } from '#exchange/rules/decimal.ts';
import { run } from '../platform/server/base/data/database.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import { placeOrder } from '../platform/server/exchange/orders.ts';
import { addCash } from '../platform/server/exchange/wallets.ts';
import { openPlatform } from '../platform/server/start.ts';
import { busyClock, type Comparison } from './timing.ts';

const ORDERS = 2000;

/** Two members trade with each other: every second order is filled. */
export function matching(): Comparison {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-bench-exchange-'));
  const site = { markup: async () => '', fixed: async () => undefined, file: async () => undefined };
  const { database } = openPlatform(readSettings({ DATA_DIR: folder }), site);
  addCash(database, 'second', 'EUR', decimal(1_000_000));
  const timeOf = (work: (turn: number) => void): number => {
    const began = performance.now();
    for (let turn = 0; turn < ORDERS; turn += 1) work(turn);
    return (performance.now() - began) / ORDERS;
  };
  const ours = timeOf((turn) => {
    const order = { symbol: 'HLVT', type: 'limit', price: '212.50', qty: '1' } as const;
    placeOrder(database, turn % 2 ? 'second' : 'seller', { ...order, side: turn % 2 ? 'buy' : 'sell' });
  });
  const yardstick = timeOf((turn) => void run(database, 'insert into exchange_cash values (?, ?, ?)', `bench ${turn}`, 'EUR', '1'));
  database.close();
  rmSync(folder, { recursive: true });
  return {
    name: `an order, matched: ${Math.round(1000 / ours).toLocaleString('en-US')} a second`,
    ours,
    yardstick,
    against: 'a bare insert',
  };
}

const MINUTE = 60_000;

/** The page's clock runs an hour ahead while it is hidden, and a minute while it is in sight. */
export async function restingMarket(page: Page): Promise<Comparison> {
  await page.clock.install();
  await page.goto('/exchange/market');
  await page.locator('#summary > div').first().waitFor();
  const worked = await busyClock(page);
  let requests = 0;
  page.on('request', () => {
    requests += 1;
  });
  const workIn = async (minutes: number): Promise<number> => {
    const before = await worked();
    for (let minute = 0; minute < minutes; minute += 1) {
      await page.clock.runFor(MINUTE);
      await page.waitForLoadState('networkidle');
    }
    return ((await worked()) - before) * (60 / minutes);
  };
  const yardstick = await workIn(1);
  await page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  requests = 0;
  const ours = await workIn(60);
  return { name: `an hour of the hidden market, ${requests} requests`, ours, yardstick, against: 'in sight' };
}
