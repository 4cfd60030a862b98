// Writing in a long mail while all writing aids follow.
import type { Page } from 'playwright';
import { busyClock, type Comparison } from './timing.ts';

const KEYS = 60;
const LINE = 'The plan for the fourteenth floor is good as it stands, and the movers come on Monday at nine. ';
const SIGNS = 300_000;

async function openLongMail(page: Page): Promise<void> {
  await page.goto('/?embed=compose&profile=member');
  await page.locator('#composeDialog[open]').waitFor();
  await page
    .locator('#composeBodyEditor')
    .evaluate((editor, html) => (editor.innerHTML = html), `<p>${LINE.repeat(4)}</p>`.repeat(SIGNS / LINE.length / 4));
  await page.locator('#composeBodyEditor p').first().click();
  // The aids come with the first words.
  await page.keyboard.type('Dear Anna, ', { delay: 30 });
  await page.waitForTimeout(2500);
}

/** How long the page is busy with one letter, with the aids and without them. */
export async function typingWithAids(page: Page): Promise<Comparison> {
  const busy = await busyClock(page);
  const time = async (): Promise<number> => {
    await openLongMail(page);
    const began = await busy();
    await page.keyboard.type(LINE.slice(0, KEYS), { delay: 30 });
    return ((await busy()) - began) / KEYS;
  };
  // The first page of a browser pays for what the others find ready.
  await openLongMail(page);
  const ours = await time();
  // The page believes that it has its aids already.
  await page.addInitScript(() => Object.assign(window, { __zuntLiquidWriting: true }));
  const yardstick = await time();
  await page.close();
  return { name: 'a letter typed in a mail of 300,000 signs with all writing aids', ours, yardstick, against: 'without them' };
}
