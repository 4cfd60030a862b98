import type { Page } from 'playwright';
import { type Comparison, middle } from './timing.ts';

/** From the navigation to the drawn mail list, beside the requests that the start must wait for, one after the other. */
export async function startTime(page: Page): Promise<Comparison> {
  const drawn: number[] = [];
  const waited: number[] = [];
  for (let run = 0; run < 7; run++) {
    await page.goto('/');
    await page.locator('#messageList .row').first().waitFor();
    drawn.push(await page.evaluate(() => performance.now()));
    waited.push(
      await page.evaluate(async () => {
        const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
        const asked = entries.filter(({ name }) => /\/api\/(mailboxes|message-directory|mail\?)/.test(name));
        return asked.reduce((sum, { duration }) => sum + duration, 0);
      }),
    );
  }
  return { name: 'from navigation to the mail list', ours: middle(drawn), yardstick: middle(waited), against: 'the requests it waits for' };
}
