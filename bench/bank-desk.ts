// The bank with much of everything: saved destinations, customers, and journals of the treasury.
import type { Browser, Page } from 'playwright';
import type { BankAccount, BankView, Customer, ExternalBeneficiary } from '#bank/rules/records.ts';
import { seedManyBookings } from '../platform/server/bank/seed.ts';
import { seedManyJournals } from '../platform/server/bank/treasury/seed.ts';
import { openDatabase, row } from '../platform/server/base/data/database.ts';
import { type Comparison, middle } from './timing.ts';

const account = (place: number): BankAccount => ({
  id: `account-${place}`,
  number: `07-${100_000 + place}-34`,
  holderName: `Example Customer ${place}`,
  holderEmail: `customer-${place}@zunt.example`,
  type: 'private',
  currency: 'EUR',
  status: 'active',
  openedAt: '2026-01-01T00:00:00Z',
  balance: '12,450.00',
  balanceText: 'EUR 12,450.00',
});

/** Writes into a field, key by key, and gives the middle of what each took until the page was laid out. */
const keyTime = (page: Page, field: string, text: string): Promise<number> =>
  page.evaluate(
    ([selector, typed]) => {
      const times: number[] = [];
      for (let length = 1; length <= typed!.length; length += 1) {
        const input = document.querySelector<HTMLInputElement>(selector!)!;
        input.value = typed!.slice(0, length);
        const began = performance.now();
        input.dispatchEvent(new InputEvent('input', { bubbles: true }));
        void document.body.offsetHeight;
        times.push(performance.now() - began);
      }
      return times.sort((one, other) => one - other)[Math.floor(times.length / 2)]!;
    },
    [field, text] as const,
  );

export async function savedDestinations(page: Page): Promise<Comparison> {
  const time = async (count: number): Promise<number> => {
    const beneficiaries = Array.from({ length: count }, (_, place): ExternalBeneficiary => {
      const iban = `AT61 1904 3002 ${String(place).padStart(8, '0')}`;
      return { id: String(place), name: 'Erika Muster', iban, bic: 'EXAMATWW', bankName: 'Example Bank', currency: 'EUR', country: 'AT' };
    });
    const view: BankView = { accounts: [account(1)], statements: {}, beneficiaries };
    await page.unrouteAll();
    await page.route('**/marketplace/api/bank/holvant/me', (route) => route.fulfill({ json: view }));
    await page.goto('/marketplace/hall/holvant/bank');
    await page.locator('[data-tile=money]').click();
    await page.locator('[data-form=sending] [name=to]').waitFor();
    return keyTime(page, '[data-form=sending] [name=to]', 'AT61 1904 3002 00000004');
  };
  const yardstick = await time(5);
  return { name: 'a key in the destination, 500 saved', ours: await time(500), yardstick, against: 'with 5' };
}

async function openDesk(browser: Browser, address: string, password: string): Promise<Page> {
  const context = await browser.newContext({ baseURL: address, viewport: { width: 1440, height: 900 } });
  const headers = { Origin: address, 'X-Zunt-Session': 'admin' };
  await context.request.post('/auth/sign-in', { data: { email: 'admin@zunt.example', password }, headers });
  return context.newPage();
}

export async function manyCustomers(browser: Browser, address: string, password: string): Promise<Comparison> {
  const page = await openDesk(browser, address, password);
  const time = async (count: number): Promise<number> => {
    const accounts = Array.from({ length: count }, (_, place) => account(place));
    const customers = accounts.map(({ id, holderName, holderEmail = '' }): Customer => {
      const state = { light: 'green' as const, note: '', canBlock: true, canUnblock: false, identity: 'not started', kycId: '' };
      return {
        key: id,
        name: holderName,
        email: holderEmail,
        accounts: [id],
        currencies: ['EUR'],
        turnover: ['1.00'],
        cards: 0,
        pos: '',
        ...state,
      };
    });
    await page.unrouteAll();
    await page.route('**/admin/api/bank/holvant', (route) => route.fulfill({ json: { accounts, customers } satisfies BankView }));
    await page.goto('/admin/bank/holvant');
    await page.locator('.bk-customer-list .bk-pick').first().waitFor();
    return keyTime(page, '[aria-label="Search accounts"]', 'customer 4711');
  };
  const yardstick = await time(50);
  const ours = await time(50_000);
  await page.context().close();
  return { name: 'a key in the search over 50,000 customers', ours, yardstick, against: 'over 50' };
}

/** From the press on the treasury until its accounts show. */
export async function manyJournals(browser: Browser, address: string, password: string, dataFolder: string): Promise<Comparison> {
  const page = await openDesk(browser, address, password);
  const time = async (): Promise<number> => {
    const times: number[] = [];
    for (let run = 0; run < 7; run += 1) {
      await page.goto('/admin/bank/holvant');
      await page.locator('.bk-customer-list .bk-pick').first().waitFor();
      const began = performance.now();
      await page.locator('[data-tile=treasury]').click();
      await page.getByText('Audit chain verified').waitFor();
      times.push(performance.now() - began);
    }
    return middle(times);
  };
  const database = openDatabase(dataFolder);
  seedManyJournals({ database }, 100);
  const yardstick = await time();
  seedManyJournals({ database }, 20_000);
  database.close();
  const ours = await time();
  await page.context().close();
  return { name: 'the treasury with 20,000 journals', ours, yardstick, against: 'with one page of them' };
}

const MANY = 100_000;

/** The bank's own book: from the press to its check and first bookings, and its paper with the memory that the page holds meanwhile. */
export async function longLedger(browser: Browser, address: string, password: string, dataFolder: string): Promise<Comparison[]> {
  const database = openDatabase(dataFolder);
  const { count } = row<{ count: number }>(database, 'select count(*) as count from bank_bookings')!;
  if (count < MANY) seedManyBookings({ database }, MANY);
  database.close();
  const page = await openDesk(browser, address, password);
  await page.goto('/admin/bank/holvant');
  await page.locator('.bk-customer-list .bk-pick').first().waitFor();
  const press = async (tile: string, shown: string): Promise<number> => {
    const times: number[] = [];
    for (let run = 0; run < 5; run += 1) {
      await page.locator('[data-tile=accounts]').click();
      await page.locator('.bk-customer-list .bk-pick').first().waitFor();
      const began = performance.now();
      await page.locator(`[data-tile=${tile}]`).click();
      await page.getByText(shown).first().waitFor();
      times.push(performance.now() - began);
    }
    return middle(times);
  };
  const devtools = await page.context().newCDPSession(page);
  const held = async (): Promise<number> => {
    const { usedSize, backingStorageSize } = (await devtools.send('Runtime.getHeapUsage')) as Record<string, number>;
    return (usedSize! + backingStorageSize!) / 1_000_000;
  };
  // Without the window that shows it, the paper is saved at once.
  await page.route('**/pdf-window', (route) => route.abort());
  const print = async (tile: string): Promise<{ time: number; memory: number }> => {
    await page.locator(`[data-tile=${tile}]`).click();
    const before = await held();
    let most = before;
    // The last of these questions may outlive the page.
    const note = (memory: number): void => {
      most = Math.max(most, memory);
    };
    const watching = setInterval(() => void held().then(note, () => {}), 50);
    const began = performance.now();
    await Promise.all([page.waitForEvent('download', { timeout: 120_000 }), page.locator('[data-pdf]').first().click()]);
    clearInterval(watching);
    return { time: performance.now() - began, memory: most - before };
  };

  const yardstick = await press('holdings', 'HOLDINGS');
  const ours = await press('ledger', 'BOOKKEEPING CHECK');
  const short = await print('accounts');
  const long = await print('ledger');
  await page.context().close();
  return [
    { name: 'the general ledger of 100,000 bookings', ours, yardstick, against: 'the holdings' },
    { name: 'the same as a PDF', ours: long.time, yardstick: short.time, against: 'the list of customers' },
    { name: 'and what the page holds meanwhile', ours: long.memory, yardstick: short.memory, against: 'for that list', unit: 'MB' },
  ];
}
