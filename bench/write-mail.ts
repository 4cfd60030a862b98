// Writing with a very long quote below, and sending a very large message: in a real composer, with real keys.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { longQuote } from './long-quote.ts';
import { busyClock, type Comparison } from './timing.ts';

const KEYS = 60;

/** How long the page is busy with one letter. A frame has 16 ms. */
export async function typing(page: Page): Promise<Comparison> {
  const headers = { Origin: new URL(page.url()).origin };
  const mail = { profile: 'member', to: 'member@zunt.example', subject: 'Long', body: 'See below', confirmation_phrase: 'SEND MAIL' };
  await page.request.post('/api/mail/send', { data: { ...mail, forwardedHtml: longQuote(3_500_000) }, headers });
  const { messages } = await (await page.request.get('/api/mail?profile=member&folder=inbox&top=1')).json();
  const busy = await busyClock(page);
  const time = async (address: string): Promise<number> => {
    await page.goto(address);
    await page.locator('#composeDialog[open]').waitFor();
    await page.locator('#composeBodyEditor').click({ position: { x: 5, y: 5 } });
    await page.keyboard.type('Dear Anna, ', { delay: 30 });
    const began = await busy();
    await page.keyboard.type('the plan is good as it stands. '.repeat(3).slice(0, KEYS), { delay: 30 });
    return ((await busy()) - began) / KEYS;
  };
  const yardstick = await time('/?embed=compose&profile=member');
  const ours = await time(`/?embed=compose&profile=member&compose=reply&message=${messages[0].id}`);
  return { name: 'a letter typed above a quote of 3.5 MB', ours, yardstick, against: 'without a quote' };
}

const MEGABYTE = 1_000_000;
const PAYLOAD = 150;

/** What the page holds at most while such a message is prepared and sent, beside the size of the message. */
export async function sendingMemory(page: Page): Promise<Comparison> {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-bench-files-'));
  const files = Array.from({ length: 3 }, (_, index) => {
    const file = join(folder, `part-${index}.bin`);
    // Three quarters of what they weigh as text.
    writeFileSync(file, Buffer.alloc((PAYLOAD / 4) * MEGABYTE, `${index}abcdefg`));
    return file;
  });
  await page.goto('/?embed=compose&profile=member');
  await page.locator('#composeDialog[open]').waitFor();
  const browser = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => String(id));
  const held = (): number => {
    const sizes = execFileSync('ps', ['-o', 'rss=', '-p', pages.join()], { encoding: 'utf8' }).trim().split(/\s+/);
    return (sizes.reduce((sum, size) => sum + Number(size), 0) * 1024) / MEGABYTE;
  };
  const before = held();
  let most = before;
  const watching = setInterval(() => {
    most = Math.max(most, held());
  }, 50);
  await page.locator('#composeAttachments').setInputFiles(files);
  await page.locator('#composeAttachmentList > :nth-child(3)').waitFor();
  await page.locator('#composeTo').fill('second@zunt.example');
  await page.locator('#composeSubject').fill('Large');
  const sent = page.waitForResponse((response) => response.url().endsWith('/api/mail/send'), { timeout: 300_000 });
  await page.locator('#sendButton').click();
  await sent;
  // Closed with the message still in hand, the page can take the browser along.
  await page.locator('#composeDialog[open]').waitFor({ state: 'hidden' });
  clearInterval(watching);
  rmSync(folder, { recursive: true });
  return { name: 'sending a message of 150 MB', ours: most - before, yardstick: PAYLOAD, against: 'the message', unit: 'MB' };
}
