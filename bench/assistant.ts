import type { BrowserContext } from 'playwright';
import { type Comparison, middle } from './timing.ts';

const SCRIPT = '**/ixo/widget*';
const RUNS = 7;

/** The time until the mail list is there, and the browser's work in the first seconds, in which the assistant comes. */
async function visit(context: BrowserContext, withHim: boolean): Promise<{ drawn: number; work: number }> {
  const page = await context.newPage();
  if (!withHim) await page.route(SCRIPT, (route) => route.fulfill({ contentType: 'text/javascript', body: '' }));
  const session = await context.newCDPSession(page);
  await session.send('Performance.enable');
  await page.goto('/');
  await page.locator('#messageList .row').first().waitFor();
  const drawn = await page.evaluate(() => performance.now());
  if (withHim) await page.locator('.ixo-character').waitFor();
  await page.waitForFunction(() => performance.now() > 5000);
  const { metrics } = await session.send('Performance.getMetrics');
  await page.close();
  return { drawn, work: 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value };
}

/** What the assistant costs the main page. */
export async function assistantCost(context: BrowserContext): Promise<Comparison[]> {
  const visits = { with: [] as { drawn: number; work: number }[], without: [] as { drawn: number; work: number }[] };
  for (let run = 0; run < RUNS; run++) {
    visits.without.push(await visit(context, false));
    visits.with.push(await visit(context, true));
  }
  return (['drawn', 'work'] as const).map((what) => ({
    name: what === 'drawn' ? 'the mail list on a page with the assistant' : 'the browser’s work in 5 s with the assistant',
    ours: middle(visits.with.map((one) => one[what])),
    yardstick: middle(visits.without.map((one) => one[what])),
    against: 'without him',
  }));
}
