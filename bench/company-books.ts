// A company's books with 20,000 lines, beside those of a young company.
import type { Page } from 'playwright';
import type { CorporateState } from '#company/rules/records.ts';
import { openDatabase } from '../platform/server/base/data/database.ts';
import { seedLongBooks } from '../platform/server/companies/examples/seed.ts';
import { type Comparison, middle } from './timing.ts';

const API = '/marketplace/api/corporate';

/** From the question for the books to their whole answer. */
export async function openBooks(page: Page, dataFolder: string): Promise<Comparison> {
  const database = openDatabase(dataFolder);
  seedLongBooks({ database });
  database.close();
  const { companies } = (await (await page.request.get(API)).json()) as CorporateState;
  const time = async (name: string): Promise<number> => {
    const { id } = companies.find((company) => company.name === name)!;
    const times: number[] = [];
    for (let run = 0; run < 40; run += 1) {
      const began = performance.now();
      const answer = await page.request.get(`${API}/${id}/books`);
      await answer.body();
      times.push(performance.now() - began);
    }
    return middle(times);
  };
  const yardstick = await time('Lantern Kitchens');
  return { name: 'opening books of 20,000 lines', ours: await time('Long Ledger'), yardstick, against: 'of 30 lines' };
}
