import type { Page } from 'playwright';
import { type Comparison, middle } from './timing.ts';

/** From the press on a message to its text on screen, beside the answer that it waits for. */
export async function openMessage(page: Page): Promise<Comparison> {
  await page.goto('/');
  const rows = page.locator('#messageList .row');
  await rows.nth(9).waitFor();
  const shown: number[] = [];
  const waited: number[] = [];
  // The newest stands open from the start, and the first press also loads the reader.
  for (let index = 1; index <= 9; index += 1) {
    const [time, answer] = await rows.nth(index).evaluate(async (row: HTMLElement) => {
      performance.clearResourceTimings();
      const body = document.querySelector('#messageBodyWrap')!;
      const before = body.firstElementChild;
      const began = performance.now();
      row.click();
      while (body.firstElementChild === before || !body.firstElementChild) await new Promise(requestAnimationFrame);
      const took = performance.now() - began;
      const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      return [took, entries.find(({ name }) => /\/api\/mail\/(?!thread)[^/]+\?/.test(name))?.duration ?? 0] as const;
    });
    if (index > 1) {
      shown.push(time);
      waited.push(answer);
    }
  }
  return { name: 'opening a message', ours: middle(shown), yardstick: middle(waited), against: 'the answer it waits for' };
}
