// The motor show and the turntables, in a browser that may have no graphics card: each figure stands beside the same machine's least.
import type { BrowserContext, Page } from 'playwright';
import type { Comparison } from './timing.ts';

const SHOW = '/marketplace/hall/motor-show';
const SIZE = { width: 800, height: 500 };
const COUNTED = 3000;
const COMINGS = 10;

/** Milliseconds from a press on a link until the new page says that it is there. */
async function opening(page: Page, address: string, isThere: () => boolean): Promise<number> {
  await page.goto('/demo/parts');
  await page.evaluate((href) => {
    const link = Object.assign(document.createElement('a'), { href, textContent: 'Open', id: 'open' });
    document.body.prepend(link);
  }, address);
  const began = performance.now();
  await page.locator('#open').click({ noWaitAfter: true });
  await page.waitForURL(`**${address}`, { waitUntil: 'commit' });
  await page.waitForFunction(isThere, undefined, { polling: 'raf', timeout: 120_000 });
  return performance.now() - began;
}

/** Pictures a second. Each frame waits until its picture is drawn. */
const pace = (page: Page): Promise<number> =>
  page.evaluate(async (time) => {
    const began = performance.now();
    let pictures = 0;
    while (performance.now() - began < time) {
      await new Promise(requestAnimationFrame);
      pictures += 1;
    }
    return (pictures * 1000) / (performance.now() - began);
  }, COUNTED);

/** The same for a scene of the same size with nothing in it. */
async function emptyPace(page: Page): Promise<number> {
  await page.goto('/demo/parts');
  return page.evaluate(
    async ({ width, height, time }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      document.body.replaceChildren(canvas);
      const space = canvas.getContext('webgl2')!;
      const began = performance.now();
      let pictures = 0;
      while (performance.now() - began < time) {
        await new Promise(requestAnimationFrame);
        space.clearColor(0, 0, pictures % 2, 1);
        space.clear(space.COLOR_BUFFER_BIT);
        pictures += 1;
      }
      return (pictures * 1000) / (performance.now() - began);
    },
    { ...SIZE, time: COUNTED },
  );
}

export async function vehicle(context: BrowserContext): Promise<Comparison[]> {
  const page = await context.newPage();
  await page.setViewportSize(SIZE);
  const yardstick = await opening(page, '/press', () => document.readyState === 'complete');
  const against = 'a page of words';
  const photograph = await opening(page, SHOW, () => !!document.querySelector<HTMLImageElement>('.zs-stage img')?.complete);
  const itself = await opening(page, SHOW, () => !!document.querySelector('.zs-stage.is-ready'));
  const results: Comparison[] = [
    { name: 'from the press to the car’s photograph', ours: photograph, yardstick, against },
    { name: 'from the press to the car itself', ours: itself, yardstick, against },
  ];
  const modes: [string, number][] = [];
  for (const mode of ['', 'drive', 'fly', 'door']) {
    if (mode) await page.locator(`[data-mode="${mode}"]`).click();
    modes.push([mode || 'standing', await pace(page)]);
  }
  const empty = await emptyPace(page);
  for (const [mode, ours] of modes)
    results.push({ name: `the car, ${mode}`, ours, yardstick: empty, against: 'an empty scene', unit: 'pictures/s' });
  await page.close();
  return results;
}

/** What a page still holds when turntables have come into sight and gone, beside what it held with the first. */
export async function turntableMemory(context: BrowserContext): Promise<Comparison> {
  const page = await context.newPage();
  // Without a graphics card one turntable can keep a busy machine for half a minute.
  page.setDefaultTimeout(300_000);
  await page.setViewportSize({ width: 390, height: 500 });
  await page.goto('/marketplace/shop/elena-rossi/exposition/moon-jar');
  const session = await context.newCDPSession(page);
  const stages = page.locator('[data-model-src]');
  const count = await stages.count();
  const held = async (): Promise<number> => {
    await page.locator('[data-model-src]:first-of-type canvas').first().waitFor();
    await session.send('HeapProfiler.collectGarbage');
    return (await session.send('Runtime.getHeapUsage')).usedSize / 1e6;
  };
  const come = async (index: number): Promise<void> => {
    await stages.nth(index).evaluate((stage) => stage.scrollIntoView({ block: 'center' }));
    await stages.nth(index).and(page.locator('[data-state="ready"]')).locator('canvas').waitFor();
  };
  await come(2);
  await come(0);
  const yardstick = await held();
  for (let coming = 1; coming <= COMINGS; coming += 1) await come(coming % count);
  await come(0);
  const ours = await held();
  await page.close();
  return { name: 'memory after ten more turntables came and went', ours, yardstick, against: 'before them', unit: 'MB' };
}
