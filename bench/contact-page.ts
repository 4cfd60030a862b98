// Going from one contact to the next in the address book's own window, beside the same without the assistant's sheet: what its selectors
// name is styled anew at each change.
import type { Page } from 'playwright';
import { busyClock, type Comparison } from './timing.ts';

const OPENED = 40;

async function openings(page: Page): Promise<number> {
  const clock = await busyClock(page);
  const before = await clock();
  await page.evaluate(async (count) => {
    for (let opened = 0; opened < count; opened += 1) {
      const rows = document.querySelectorAll<HTMLElement>('#contactList button');
      rows[opened % rows.length]!.click();
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    }
  }, OPENED);
  return ((await clock()) - before) / OPENED;
}

export async function contactPage(page: Page): Promise<Comparison> {
  await page.goto('/?embed=contacts&window=1');
  await page.locator('#contactList button').first().waitFor();
  await openings(page);
  const ours = await openings(page);
  await page.evaluate(() => {
    for (const sheet of document.styleSheets)
      for (let at = sheet.cssRules.length - 1; at >= 0; at -= 1)
        if (/contact-ixo|contact-column\[hidden\]/.test(sheet.cssRules[at]!.cssText)) sheet.deleteRule(at);
  });
  const yardstick = await openings(page);
  return { name: 'opening a contact', ours, yardstick, against: 'without the assistant’s sheet' };
}
