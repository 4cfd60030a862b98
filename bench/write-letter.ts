// Writing in a letter of a hundred pages: with real keys, in a real window.
import type { Page } from 'playwright';
import { busyClock, type Comparison } from './timing.ts';

const KEYS = 60;
const PAGES = 100;
/** Short paragraphs of which 29 fill a page. */
const TEXT = Array.from({ length: 29 * PAGES }, (_, line) => `${line} Thank you for the third draft of the lease`).join('\n');

/** Looking costs time as well. */
const NOW_AND_THEN = { polling: 250 };

/** What one letter costs on page 50, beside page 1, and what it costs to put all pages in order, beside laying out their text. */
export async function longLetter(page: Page): Promise<Comparison[]> {
  await page.goto('/?embed=letter&room=1');
  const first = page.locator('#letterDocument');
  await first.click();
  await first.evaluate((body, text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, TEXT);
  const bodies = page.locator('.letter-page-body');
  await bodies.nth(PAGES - 1).waitFor({ state: 'attached' });

  const busy = await busyClock(page);
  const typing = async (index: number): Promise<number> => {
    await bodies.nth(index).locator('p').nth(9).click();
    await page.keyboard.press('End');
    await page.keyboard.type(' Dear Anna, ', { delay: 30 });
    const began = await busy();
    await page.keyboard.type('the plan is good as it stands. '.repeat(3).slice(0, KEYS), { delay: 30 });
    return ((await busy()) - began) / KEYS;
  };
  await typing(0);
  const yardstick = await typing(0);
  const ours = await typing(PAGES / 2 - 1);

  // Twice as much room between the lines moves the text of every page.
  const began = await busy();
  await page.locator('#letterLineSpacing').selectOption('2');
  await page.waitForFunction((before) => document.querySelectorAll('.letter-page-body').length > before * 1.2, PAGES, NOW_AND_THEN);
  await page.waitForFunction(
    () => {
      const pages = [...document.querySelectorAll('.letter-page-body')];
      return pages.every(({ lastElementChild, clientHeight }) => {
        const { offsetTop, offsetHeight } = lastElementChild as HTMLElement;
        return offsetTop + offsetHeight <= clientHeight + 1;
      });
    },
    undefined,
    NOW_AND_THEN,
  );
  const pass = (await busy()) - began;
  const layout = await page.evaluate(() => {
    const column = document.createElement('div');
    column.style.cssText = 'position: absolute; width: 609px; font: 11pt / 2 Arial; text-align: justify';
    column.innerHTML = Array.from(document.querySelectorAll('.letter-page-body'), (body) => body.innerHTML).join('');
    const start = performance.now();
    document.body.append(column);
    column.getBoundingClientRect();
    const time = performance.now() - start;
    column.remove();
    return time;
  });
  return [
    { name: `a letter of a word on page ${PAGES / 2} of ${PAGES}`, ours, yardstick, against: 'on page 1' },
    { name: `all ${PAGES} pages put in order`, ours: pass, yardstick: layout, against: 'laying out their text' },
  ];
}
