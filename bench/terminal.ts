/*
 * Makes five payments on one open page and times each from the click until the text of the slip
 * changes. The clock runs inside the page, so the way between Playwright and the browser is not
 * counted. The yardstick of a run is the summed duration of the API requests noted since its
 * press.
 */
import type { Page } from 'playwright';
import { type Comparison, middle } from './timing.ts';

const RUNS = 5;

/** From the press to the printed slip, beside what its bookings take at the server. */
export async function terminalPayment(page: Page): Promise<Comparison> {
  await page.goto('/marketplace/hall/holvant/bank');
  await page.locator('[data-tile=pos]').click();
  const pay = page.getByRole('button', { name: 'Pay now' });
  await pay.waitFor();
  const times: { ours: number; yardstick: number }[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    // Without `exact`, a button whose name merely contains a 1 would match as well.
    await page.getByRole('button', { name: '1', exact: true }).click();
    times.push(
      await page.evaluate(async () => {
        const slip = '.pos-paper, .pos-slip, [data-slip]';
        // Undefined while there is no slip, so the first one to appear with text counts as a
        // change too.
        const before = document.querySelector(slip)?.textContent;
        // Otherwise the requests of earlier runs would be added to this yardstick.
        performance.clearResourceTimings();
        const press = [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === 'Pay now')!;
        const began = performance.now();
        press.click();
        // Looks once a frame, so the result is no finer than a frame. After 20 seconds the waiting
        // ends and the time so far is the result.
        while (document.querySelector(slip)?.textContent === before && performance.now() - began < 20_000)
          await new Promise((frame) => requestAnimationFrame(frame));
        const ours = performance.now() - began;
        // The browser notes how long an answer took after the page has it.
        await new Promise((noted) => setTimeout(noted, 200));
        const bookings = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/'));
        // Overlapping requests count in full: two of 40 ms side by side give 80.
        return { ours, yardstick: bookings.reduce((sum, { duration }) => sum + duration, 0) };
      }),
    );
    await page.getByRole('button', { name: 'Clear amount' }).click();
  }
  return {
    name: 'a card payment, from the press to its slip',
    ours: middle(times.map(({ ours }) => ours)),
    yardstick: middle(times.map(({ yardstick }) => yardstick)),
    against: 'its bookings',
  };
}
