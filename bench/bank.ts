// The bank: a press with a full account, a long statement as paper, and a transfer beside a bare insert.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Driver from 'libsql';
import type { Page } from 'playwright';
import type { BankView, StatementRow } from '#bank/rules/records.ts';
import { seedManyBookings } from '../platform/server/bank/seed.ts';
import { openDatabase } from '../platform/server/base/data/database.ts';
import { type Comparison, middle } from './timing.ts';

const API = '/marketplace/api/bank/holvant/me';

/** Shows a bank whose account has so many bookings. */
async function openWith(page: Page, bookings: number): Promise<void> {
  const row = { date: '2026-01-02', text: 'Card payment', reference: 'Train tickets', counterpart: 'Card payments', amount: '-84.00' };
  const money = { balance: '12,450.00', currency: 'EUR', reversed: false, reversal: false };
  const rows = Array.from({ length: bookings }, (_, index): StatementRow => ({ id: String(index), booking: index + 1, ...row, ...money }));
  const account = {
    id: 'one',
    number: '07-100001-34',
    holderName: 'Anna Berg',
    type: 'private',
    currency: 'EUR',
    status: 'active' as const,
  };
  const view: BankView = {
    accounts: [{ ...account, openedAt: '2026-01-01T00:00:00Z', balance: '12,450.00', balanceText: 'EUR 12,450.00' }],
    statements: { one: rows },
  };
  await page.unrouteAll();
  await page.route(`**${API}`, (route) => route.fulfill({ json: view }));
  await page.goto('/marketplace/hall/holvant/bank');
  await page.locator('.bk-account').waitFor();
}

/** From the press on "Accounts" until its frame is there. */
export async function bankPress(page: Page): Promise<Comparison> {
  const time = async (bookings: number): Promise<number> => {
    await openWith(page, bookings);
    const press = (tile: string): Promise<number> =>
      page.evaluate(async (name) => {
        const began = performance.now();
        document.querySelector<HTMLElement>(`[data-tile=${name}]`)!.click();
        void document.body.offsetHeight;
        const worked = performance.now() - began;
        await new Promise((resolve) => setTimeout(resolve, 300));
        return worked;
      }, tile);
    const times: number[] = [];
    for (let run = 0; run < 9; run += 1) {
      await press('money');
      times.push(await press('accounts'));
    }
    return middle(times);
  };
  const yardstick = await time(5);
  return { name: 'opening an account with 500 bookings', ours: await time(500), yardstick, against: 'with 5' };
}

const MANY = 100_000;

/** From the address until the newest booking shows, with a busy member's account; and from a press on the End key until the oldest does. */
export async function longAccount(page: Page, dataFolder: string): Promise<Comparison[]> {
  const open = async (): Promise<number> => {
    const times: number[] = [];
    for (let run = 0; run < 7; run += 1) {
      await page.goto('about:blank');
      const began = performance.now();
      await page.goto('/marketplace/hall/holvant/bank', { waitUntil: 'commit' });
      await page.locator('.bk-statement .text').first().waitFor();
      times.push(performance.now() - began);
    }
    return middle(times);
  };
  const yardstick = await open();
  const database = openDatabase(dataFolder);
  seedManyBookings({ database }, MANY);
  database.close();
  const ours = await open();
  await page.locator('.bk-account').last().click();
  await page.locator('.bk-statement', { hasText: `Example booking ${MANY}` }).waitFor();
  const began = performance.now();
  await page.evaluate(() => scrollTo(0, document.body.scrollHeight));
  await page.getByText('Example booking 1', { exact: true }).waitFor();
  return [
    { name: 'a member with 100,000 bookings opens the bank', ours, yardstick, against: 'with nine' },
    { name: 'and goes to the oldest of them', ours: performance.now() - began, yardstick, against: 'opening the bank' },
  ];
}

/** Also tells how many pixels were held: all pages are drawn on one canvas. */
export async function longStatement(page: Page): Promise<Comparison> {
  await page.addInitScript(() => {
    const create = document.createElement.bind(document);
    const made: HTMLCanvasElement[] = [];
    Object.assign(window, { canvasesMade: made });
    Object.assign(document, {
      createElement(tag: string) {
        const element = create(tag);
        if (element instanceof HTMLCanvasElement) made.push(element);
        return element;
      },
    });
  });
  const time = async (bookings: number): Promise<number> => {
    await openWith(page, bookings);
    // Without the window that shows it, the paper is saved at once.
    await page.route('**/pdf-window', (route) => route.abort());
    const began = performance.now();
    await Promise.all([page.waitForEvent('download', { timeout: 120_000 }), page.locator('[data-pdf]').click()]);
    return performance.now() - began;
  };
  const yardstick = await time(40);
  const ours = await time(2000);
  const held = await page.evaluate(() =>
    (window as unknown as { canvasesMade: HTMLCanvasElement[] }).canvasesMade.reduce(
      (sum, { width, height }) => sum + width * height * 4,
      0,
    ),
  );
  return { name: `2,000 bookings as a PDF, ${Math.round(held / 1e6)} MB of pixels`, ours, yardstick, against: 'one page' };
}

/** Each transfer is checked, booked and answered with the whole bank, one after the other. */
export async function transfers(page: Page): Promise<Comparison> {
  const { accounts } = (await (await page.request.get(API)).json()) as BankView;
  const { origin } = new URL(page.url());
  const cookies = await page.context().cookies(origin);
  const headers = {
    Origin: origin,
    Cookie: cookies.map(({ name, value }) => `${name}=${value}`).join('; '),
    'Content-Type': 'application/json',
  };
  const aSecond = async (count: number, work: (run: number) => unknown): Promise<number> => {
    const began = performance.now();
    for (let run = 0; run < count; run += 1) await work(run);
    return (count / (performance.now() - began)) * 1000;
  };
  const ours = await aSecond(200, async (run) => {
    const body = JSON.stringify({ from: accounts[0]!.id, to: 'second@zunt.example', amount: '0.01', requestId: `bench-${run}` });
    const answer = await fetch(`${origin}${API}/transfers`, { method: 'POST', headers, body });
    const said = await answer.text();
    if (!answer.ok) throw new Error(said);
  });
  const folder = mkdtempSync(join(tmpdir(), 'zunt-bench-book-'));
  const database = new Driver(join(folder, 'book.db'));
  database.exec('pragma journal_mode = wal; pragma synchronous = normal; create table bookings (debit text, credit text, amount integer)');
  const insert = database.prepare('insert into bookings values (?, ?, ?)');
  const yardstick = await aSecond(2000, () => insert.run('one', 'other', 1));
  database.close();
  rmSync(folder, { recursive: true });
  return { name: 'transfers, each with request and answer', ours, yardstick, against: 'bare inserts', unit: 'a second' };
}
