/*
 * Loads the start page five times over an emulated slow connection and reduces four moments of
 * each load to two comparisons. A script registered once puts a mark in each new document when the
 * first list row appears. The loop waits for that mark, then reads it together with the paint,
 * navigation and resource timings. All four count from the start of the same navigation, so they
 * can be set side by side.
 */
import type { Page } from 'playwright';
import { type Comparison, middle } from './timing.ts';

/** What a phone gets in a train. */
const LINE = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 90_000 };

/**
 * A first visit on a slow line: the first words beside the arrival of the markup, and the mail list beside that of the script. Whatever
 * else the page waited for would show here.
 */
export async function slowLine(page: Page): Promise<Comparison[]> {
  const session = await page.context().newCDPSession(page);
  await session.send('Network.enable');
  await page.addInitScript(() =>
    new MutationObserver((_, watching) => {
      // Runs after each batch of added or removed nodes, so the mark falls in the batch that
      // brings the first row.
      if (!document.querySelector('#messageList .row')) return;
      performance.mark('list');
      watching.disconnect();
    }).observe(document, { childList: true, subtree: true }),
  );
  const times: { words: number; markup: number; list: number; script: number }[] = [];
  for (let run = 0; run < 5; run++) {
    // Files kept from the run before would not have to cross the slow line.
    await session.send('Network.clearBrowserCache');
    await page.context().clearCookies({ name: 'zunt-sheet' });
    // Leaving the old page first keeps its open requests from taking a share of the line.
    await page.goto('about:blank');
    await session.send('Network.emulateNetworkConditions', LINE);
    await page.goto('/');
    await page.waitForFunction(() => performance.getEntriesByName('list').length > 0);
    times.push(
      await page.evaluate(() => {
        const [markup] = performance.getEntriesByType('navigation') as PerformanceResourceTiming[];
        const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
        return {
          words: performance.getEntriesByName('first-contentful-paint')[0]!.startTime,
          markup: markup!.responseEnd,
          list: performance.getEntriesByName('list')[0]!.startTime,
          script: files.find(({ name }) => /\/main-[\w-]+\.js/.test(name))!.responseEnd,
        };
      }),
    );
  }
  await session.send('Network.emulateNetworkConditions', { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: -1 });
  // Each key gets its own middle, the third of five, so the four may come from different runs.
  // `map` hands `middle` a new array, which it sorts in place.
  const middleOf = (key: keyof (typeof times)[number]): number => middle(times.map((time) => time[key]));
  return [
    { name: 'first words on a slow line', ours: middleOf('words'), yardstick: middleOf('markup'), against: 'the arrival of the markup' },
    { name: 'mail list on a slow line', ours: middleOf('list'), yardstick: middleOf('script'), against: 'the arrival of the script' },
  ];
}
