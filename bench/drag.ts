import type { Page } from 'playwright';
import type { Comparison } from './timing.ts';

const DRAGGED = 2000;

const longestWithin = (page: Page, time: number): Promise<number> =>
  page.evaluate(async (time) => {
    let longest = 0;
    let last = await new Promise(requestAnimationFrame);
    for (const end = last + time; last < end; ) {
      const now = await new Promise(requestAnimationFrame);
      longest = Math.max(longest, now - last);
      last = now;
    }
    return longest;
  }, time);

/** The longest frame while what has this handle follows the pointer for two seconds. A picture is taken in its middle: its edges size it. */
export async function longestFrame(page: Page, handle: string, { inMiddle = false } = {}): Promise<number> {
  const { x, y, width, height } = (await page.locator(handle).last().boundingBox())!;
  const [left, top] = [x + (inMiddle ? width / 2 : Math.min(16, width / 2)), y + height / 2];
  // Straight to the browser: what the test driver does around each of its own moves would be measured as well.
  const devtools = await page.context().newCDPSession(page);
  const mouse = (type: 'mouseMoved' | 'mousePressed' | 'mouseReleased', x: number, y: number) =>
    devtools.send('Input.dispatchMouseEvent', { type, x, y, button: 'left', buttons: type === 'mouseReleased' ? 0 : 1, clickCount: 1 });
  await mouse('mousePressed', left, top);
  const longest = longestWithin(page, DRAGGED);
  let done = false;
  void longest.then(() => {
    done = true;
  });
  for (let step = 0; !done; step += 1) await mouse('mouseMoved', left - 120 * (1 - Math.cos(step / 12)), top + 90 * Math.sin(step / 12));
  await mouse('mouseReleased', left, top);
  await devtools.detach();
  return longest;
}

/** A box that does nothing but follow the pointer. */
export async function plainBox(page: Page): Promise<number> {
  await page.goto('/demo/parts');
  await page.evaluate(() => {
    const box = document.createElement('div');
    box.id = 'plainBox';
    box.style.cssText = 'position:fixed;left:400px;top:200px;width:920px;height:675px;background:#fff';
    document.body.replaceChildren(box);
    addEventListener('pointermove', ({ clientX, clientY }) => Object.assign(box.style, { left: `${clientX}px`, top: `${clientY}px` }));
  });
  return longestFrame(page, '#plainBox');
}

/** Opens windows that hold the mail, as people leave them open, until there are so many. */
async function openWindows(page: Page, many: number): Promise<void> {
  for (let open = await page.locator('.room-window').count(); open < many; open += 1) {
    // The mail itself is only brought forward where it is open.
    await page.evaluate((name) => window.zuntDesktopWindow?.(`/?embed=mail&asked=${name}`, { name, title: name }), `mail-${open}`);
    await page.frameLocator(`.room-window[data-embed="own-mail-${open}"] iframe`).locator('#messageBodyWrap > *').waitFor();
  }
  // Thumbnails and other late pictures belong to the opening. The wait for calls never ends.
  await page.waitForLoadState('networkidle', { timeout: 5000 }).catch(() => {});
}

export async function dragWindows(page: Page): Promise<Comparison[]> {
  const yardstick = await plainBox(page);
  await page.goto('/office');
  const results: Comparison[] = [];
  for (const many of [1, 10]) {
    await openWindows(page, many);
    const ours = await longestFrame(page, '.room-window-bar');
    results.push({ name: `longest frame of a drag, ${many} open`, ours, yardstick, against: 'of a plain box' });
  }
  return results;
}

/** What runs in each window by itself adds up. It comes every few seconds. */
const LEFT_ALONE = 15_000;

/** Windows lie open while nobody does anything, and while somebody types in one. */
export async function restingWindows(page: Page): Promise<Comparison[]> {
  const longest = async (many: number): Promise<[atRest: number, typed: number]> => {
    await page.goto('/office');
    await openWindows(page, many - 1);
    await page.evaluate(() => window.zuntDesktopWindow?.('/?embed=compose', { name: 'written' }));
    const text = page.frameLocator('.room-window[data-embed="own-written"] iframe').locator('#composeBodyEditor');
    await text.focus();
    const atRest = await longestWithin(page, LEFT_ALONE);
    const typed = longestWithin(page, LEFT_ALONE);
    for (const end = Date.now() + LEFT_ALONE; Date.now() < end; ) await page.keyboard.type('the lease ', { delay: 60 });
    return [atRest, await typed];
  };
  const [one, ten] = [await longest(1), await longest(10)];
  return ['at rest', 'while somebody types'].map((when, at) => ({
    name: `longest frame ${when}, 10 open`,
    ours: ten[at]!,
    yardstick: one[at]!,
    against: 'with 1 open',
  }));
}
