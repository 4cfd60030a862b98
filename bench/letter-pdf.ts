import type { Page } from 'playwright';
import { type Comparison, middle } from './timing.ts';

const RUNS = 5;

/** From the press to the finished PDF of a ten-page letter, beside ten such pictures that are only filled and encoded. */
export async function letterPdf(page: Page): Promise<Comparison> {
  await page.goto('/?embed=letter&room=1');
  // An earlier letter may have come back.
  await page.getByRole('button', { name: 'Letters', exact: true }).click();
  await page.getByRole('button', { name: 'New letter' }).click();
  await page.locator('.letter-page-body').first().click();
  for (let paragraph = 0; paragraph < 48; paragraph += 1) {
    await page.keyboard.insertText('We have read the third draft of the lease and are glad to take the 14th floor. '.repeat(12));
    await page.keyboard.press('Enter');
  }
  await page.getByText('Page 10 of 10').waitFor();
  const times: { ours: number; yardstick: number }[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    times.push(
      await page.evaluate(async () => {
        const began = performance.now();
        document.querySelector<HTMLElement>('#letterPrint')!.click();
        await new Promise<void>((done) => {
          const status = document.querySelector('#letterPdfStatus')!;
          const ready = new MutationObserver(() => {
            if (!status.textContent!.startsWith('PDF ready')) return;
            ready.disconnect();
            done();
          });
          ready.observe(status, { childList: true });
        });
        const ours = performance.now() - began;
        const pages = [...document.querySelectorAll<HTMLCanvasElement>('#letterPdfPages canvas')];
        const again = performance.now();
        for (const { width, height } of pages) {
          const canvas = document.createElement('canvas');
          Object.assign(canvas, { width, height });
          canvas.getContext('2d', { alpha: false })!.drawImage(pages[0]!, 0, 0);
          await new Promise((done) => canvas.toBlob(done, 'image/jpeg', 0.96));
        }
        const yardstick = performance.now() - again;
        document.querySelector<HTMLElement>('#letterPdfClose')!.click();
        return { ours, yardstick };
      }),
    );
  }
  return {
    name: 'a ten-page letter as a PDF',
    ours: middle(times.map(({ ours }) => ours)),
    yardstick: middle(times.map(({ yardstick }) => yardstick)),
    against: 'encoding ten such pictures',
  };
}
