import type { BrowserContext } from 'playwright';
import { type Comparison, middle } from './timing.ts';

const HELPER = '**/assets/chat-ixo*.js';
const RUNS = 7;

async function firstRows(context: BrowserContext, withHelper: boolean): Promise<number> {
  const page = await context.newPage();
  if (!withHelper) await page.route(HELPER, (route) => route.fulfill({ contentType: 'text/javascript', body: '' }));
  await page.goto('/?embed=messages');
  await page.locator('#chatContactList .chat-contact .title').first().waitFor();
  const drawn = await page.evaluate(() => performance.now());
  if (withHelper) await page.locator('#chatIxoPanel').waitFor({ state: 'attached' });
  await page.close();
  return drawn;
}

/** What the assistant in the writing box costs the chats. */
export async function chatHelper(context: BrowserContext): Promise<Comparison> {
  const drawn = { with: [] as number[], without: [] as number[] };
  for (let run = 0; run < RUNS; run += 1) {
    drawn.without.push(await firstRows(context, false));
    drawn.with.push(await firstRows(context, true));
  }
  return {
    name: 'the first chats with the writing box’s helper',
    ours: middle(drawn.with),
    yardstick: middle(drawn.without),
    against: 'without it',
  };
}
