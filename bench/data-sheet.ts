// Writing in a data sheet of 200 fields, where each letter is kept: with real keys, in a real window.
import type { Page } from 'playwright';
import { busyClock, type Comparison } from './timing.ts';

const FIELDS = 200;
const SECTIONS = 5;
const SETTINGS = /(<script[^>]*id="xrConfig"[^>]*>)(.*?)(<\/script>)/s;

/** Gives the page a sheet with this many fields in each section, all of them filled in. */
async function openSheet(page: Page, fields: number): Promise<void> {
  await page.route('**/exchange/register?*', async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace(SETTINGS, (_, begin: string, json: string, end: string) => {
      const config = JSON.parse(json);
      const keys = Array.from({ length: fields }, (_, place) => `field${place}`);
      config.sheets.templates.bond = Array.from({ length: SECTIONS }, (_, section) => ({
        title: `Section ${section}`,
        fields: keys.filter((_, place) => place % SECTIONS === section).map((key) => ({ key, label: key, type: 'text' })),
      }));
      config.sheets.standards.bond = Object.fromEntries(keys.map((key) => [key, 'As the standard has it']));
      return begin + JSON.stringify(config).replaceAll('<', '\\u003c') + end;
    });
    await route.fulfill({ response, body });
  });
  await page.goto('/exchange/register?tab=bond&record=new');
  await page.locator('.xr-sheet').first().click();
  // What was measured before stands there again.
  await page.locator('[name=field0]').fill('');
}

/** How long the page is busy with one letter. */
export async function dataSheet(page: Page): Promise<Comparison> {
  const busy = await busyClock(page);
  const letter = async (fields: number): Promise<number> => {
    await openSheet(page, fields);
    await page.keyboard.type('Ostrelund ', { delay: 30 });
    const text = 'The bond is good as it stands, and it pays twice a year in May';
    const began = await busy();
    await page.keyboard.type(text, { delay: 30 });
    return ((await busy()) - began) / text.length;
  };
  await letter(SECTIONS);
  const yardstick = await letter(SECTIONS);
  const ours = await letter(FIELDS);
  await page.unrouteAll();
  return { name: `a letter typed in a data sheet of ${FIELDS} fields`, ours, yardstick, against: `of ${SECTIONS}` };
}
