// The account in digital assets through a hundred refreshes: how long a frame takes at most, and how many questions are under way at once.
import type { Page } from 'playwright';
import type { CryptoAccountState, WalletValues } from '#bank/rules/crypto-records.ts';
import type { Comparison } from './timing.ts';

const TICKS = 100;
/** In place of the 15 seconds between two refreshes. */
const TICK_MS = 60;

const networks = ['Ethereum', 'Polygon'];
function account(count: number): CryptoAccountState {
  const assets = Array.from({ length: count }, (_, place) => ({
    id: `coinapi:C${place}`,
    symbol: `C${place}`,
    name: `Currency ${place}`,
    networks: networks.map((network) => ({ network })),
    positions: networks.map((network) => ({ network, balance: '12.5', value: '840.00', currency: 'EUR' })),
  }));
  return { account: { code: 'ZC-07-100001' }, coins: [], wallet: { assets }, bindings: [], activity: [], selectedAssets: [] };
}

async function watch(page: Page, count: number): Promise<{ frame: number; questions: number }> {
  const state = account(count);
  let refreshed = 0;
  await page.unrouteAll();
  await page.route('**/me/crypto/account', (route) => route.fulfill({ json: state }));
  await page.route('**/me/crypto/wallet-values?*', (route) => {
    refreshed += 1;
    const at = new Date().toISOString();
    const positions = networks.map((network) => ({ network, value: (840 + refreshed).toFixed(2) }));
    return route.fulfill({
      json: { assets: state.wallet.assets.map(({ id }) => ({ id, quote: 'USD', at, positions })) } satisfies WalletValues,
    });
  });
  await page.goto('/marketplace/hall/holvant/bank');
  await page.locator('[data-tile=crypto]').click();
  await page
    .locator('.cx-card')
    .nth(count - 1)
    .waitFor();
  return page.evaluate(
    async ({ ticks, tick }) => {
      const wait = window.setTimeout;
      const ask = window.fetch;
      let [seen, underWay, questions] = [0, 0, 0];
      window.setTimeout = ((work: () => void, delay?: number, ...more: unknown[]) => {
        if (delay === 15_000) seen += 1;
        return wait(work, delay === 15_000 ? tick : delay, ...more);
      }) as typeof setTimeout;
      window.fetch = async (...asked) => {
        underWay += 1;
        questions = Math.max(questions, underWay);
        return ask(...asked).finally(() => {
          underWay -= 1;
        });
      };
      // The refresh that waits already does so for the whole 15 seconds: another look at the tile begins at once.
      document.querySelector<HTMLElement>('[data-tile=accounts]')!.click();
      document.querySelector<HTMLElement>('[data-tile=crypto]')!.click();
      // The longest of each ten refreshes: a busy computer holds up some of them.
      const longest: number[] = [];
      let before = performance.now();
      while (seen <= ticks) {
        const now = await new Promise<number>(requestAnimationFrame);
        const ten = Math.floor(seen / 10);
        longest[ten] = Math.max(longest[ten] ?? 0, now - before);
        before = now;
      }
      const frame = longest.slice(1, 10).sort((one, other) => one - other)[4]!;
      return { frame, questions };
    },
    { ticks: TICKS, tick: TICK_MS },
  );
}

export async function cryptoDashboard(page: Page): Promise<Comparison[]> {
  const few = await watch(page, 5);
  const many = await watch(page, 50);
  const against = 'with 5';
  return [
    { name: 'longest frame of 50 currencies, 100 refreshes', ours: many.frame, yardstick: few.frame, against },
    { name: 'questions under way at once meanwhile', ours: many.questions, yardstick: few.questions, against, unit: '' },
  ];
}
