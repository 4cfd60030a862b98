// A company with 20,000 owners beside the example's with three: in the panel of the address book, and on the register's page.
import type { Page } from 'playwright';
import { openDatabase } from '../platform/server/base/data/database.ts';
import { seedManyOwners } from '../platform/server/companies/examples/seed.ts';
import { type Comparison, middle } from './timing.ts';

const RUNS = 5;

/** From the press until the company is drawn for the first time. */
async function firstOpening(page: Page, name: string, begin: () => Promise<void>): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    await begin();
    times.push(
      await page.evaluate(async (company) => {
        const choice = document.querySelector<HTMLSelectElement>('#companyChoice');
        const began = performance.now();
        if (choice) {
          choice.value = [...choice.options].find(({ text }) => text.includes(company))!.value;
          choice.dispatchEvent(new Event('change', { bubbles: true }));
        } else document.querySelector<HTMLElement>(`[aria-label="Open ${company}"]`)!.click();
        while (!document.querySelector('#companyName, .xr-box > header > h2')!.textContent.includes(company))
          await new Promise((resolve) => setTimeout(resolve));
        void document.body.offsetHeight;
        return performance.now() - began;
      }, name),
    );
  }
  return middle(times);
}

export async function openOwners(page: Page, dataFolder: string): Promise<Comparison[]> {
  const database = openDatabase(dataFolder);
  seedManyOwners({ database });
  database.close();
  const places: Record<string, () => Promise<void>> = {
    async panel() {
      await page.goto('/?embed=contacts&window=1');
      await page.getByRole('button', { name: 'Company', exact: true }).click();
      await page.locator('.company-form').waitFor();
    },
    async register() {
      await page.goto('/exchange/register?tab=plc&record=new');
      await page.locator('.xr-records').waitFor();
    },
  };
  const comparisons: Comparison[] = [];
  for (const [place, begin] of Object.entries(places)) {
    const yardstick = await firstOpening(page, 'Ostrelund Robotics', begin);
    const ours = await firstOpening(page, 'Many Hands', begin);
    comparisons.push({ name: `opening 20,000 owners in the ${place}`, ours, yardstick, against: 'of 3' });
  }
  return comparisons;
}
