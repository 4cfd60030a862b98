import type { Page } from 'playwright';
import type { Comparison } from './timing.ts';

const POLLS = 1000;
const EVERY = 5000;

/** What the chat window holds after a thousand polls of an open chat in which somebody writes now and then. */
export async function chatMemory(page: Page): Promise<Comparison> {
  await page.clock.install();
  await page.goto('/?embed=messages');
  await page.locator('[data-chat-key="direct:second"]').click();
  await page.locator('#teamMessageList > article').last().waitFor();
  const devtools = await page.context().newCDPSession(page);
  const held = async (): Promise<number> => {
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1_000_000;
  };
  const poll = async (): Promise<void> => {
    const answered = page.waitForResponse((response) => response.url().includes('&known='));
    await page.clock.runFor(EVERY);
    await (await answered).finished();
  };
  for (let index = 0; index < 20; index += 1) await poll();
  const yardstick = await held();
  for (let index = 0; index < POLLS; index += 1) {
    if (index % 100 === 0) await write(page, index);
    await poll();
  }
  return {
    name: `chat window after ${POLLS.toLocaleString('en')} polls`,
    ours: await held(),
    yardstick,
    against: 'before them',
    unit: 'MB',
  };
}

const write = (page: Page, index: number): Promise<unknown> =>
  page.request.post('/api/messages', {
    data: { profile: 'member', target: 'direct:second', body: `Message ${index}` },
    headers: { Origin: new URL(page.url()).origin },
  });
