// What a new member meets first, pressed as a person presses it.
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();

const card = (page: Page, subject: string) => page.locator('.message-card', { hasText: subject }).first();
const folders = (page: Page) => page.getByRole('complementary', { name: 'Mail folders' });

async function openMail(address = '/', options?: Parameters<typeof platform.visit>[1]): Promise<Page> {
  const page = await platform.visit('member@zunt.example', options);
  await page.goto(address);
  await page.locator('.message-card').first().waitFor();
  return page;
}

/** What lies under a press in the middle of the element, or beside it. */
const pressedAt = (page: Page, selector: string) =>
  page.locator(selector).evaluate((element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + height / 2) === element;
  });

test.each([
  ['a phone', PHONE],
  ['a tablet', { viewport: { width: 820, height: 1180 }, hasTouch: true }],
])('the second mailbox is within reach in the mail window of %s', async (_, options) => {
  const page = await openMail('/?embed=mail', options);
  await card(page, 'Invoice 2026-118').waitFor();
  expect(await pressedAt(page, '#mailboxSelect')).toBe(true);
  await page.getByRole('combobox', { name: 'Mailbox' }).selectOption({ index: 1 });
  await card(page, 'Invoice 2026-118').waitFor({ state: 'detached' });
  await page.locator('.message-card').first().waitFor();
});

test('a search ends where it led, with its own button, and with another folder', async () => {
  const page = await openMail();
  const field = page.getByRole('searchbox');
  const whole = await page.locator('.message-card').count();
  const search = async (words: string) => {
    await field.click();
    await page.keyboard.type(words);
    await expect.poll(() => page.locator('.message-card').count()).toBeLessThan(whole);
  };
  const isWhole = async () => {
    await expect.poll(() => page.locator('.message-card').count()).toBe(whole);
    expect(await field.inputValue()).toBe('');
  };

  await search('contract draft');
  const details = page.locator('.search-row', { hasText: 'Contract draft for the tower lease' }).locator('small');
  await details.first().waitFor();
  const told = await details.allTextContents();
  expect([new Set(told).size, told.length > 1]).toEqual([told.length, true]);
  await page.locator('.search-row').first().click();
  await isWhole();

  await search('invoice');
  await page.locator('#messageSubject').click();
  await page.getByRole('button', { name: 'End the search' }).click();
  await isWhole();

  await search('invoice');
  await folders(page).getByRole('button', { name: 'Sent' }).click();
  await page.getByRole('heading', { name: 'Sent', exact: true }).waitFor();
  await page.locator('.message-card').first().waitFor();
  expect(await field.inputValue()).toBe('');
});

test('typing a word asks the server once', async () => {
  const page = await openMail();
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('/api/mail/search') && asked.push(new URL(request.url()).searchParams.get('q')!));
  // All at once: on a busy machine keys come so slowly that each would be a word.
  await page.getByRole('searchbox').evaluate((box: HTMLInputElement) => {
    for (const letter of 'tower lease') {
      box.value += letter;
      box.dispatchEvent(new InputEvent('input', { bubbles: true }));
    }
  });
  await page.locator('.search-row').first().waitFor();
  // One for each mailbox.
  expect(asked).toEqual(['tower lease', 'tower lease']);
});

test('the keyboard comes to the mails soon, and from a mail to what can be done with it', async () => {
  const page = await openMail();
  await page.locator('#messageReader').waitFor();
  await page.getByRole('button', { name: /^Unread .*Your listing was reviewed/ }).waitFor();
  const inList = () => page.evaluate(() => !!document.activeElement?.matches('.message-card'));
  let presses = 0;
  while (!(await inList())) {
    await page.keyboard.press('Tab');
    presses += 1;
    expect(presses).toBeLessThan(17);
  }
  await page.keyboard.press('Tab');
  expect(await page.evaluate(() => document.activeElement!.closest('[role="toolbar"]')?.getAttribute('aria-label'))).toBe('Message');

  await page.reload();
  await page.locator('#messageReader').waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  expect(await inList()).toBe(true);
});

test('the folders close and come back by the same grip', async () => {
  const page = await openMail();
  const grip = page.getByRole('separator', { name: 'Resize the folders' });
  const width = async () => (await page.locator('#mailNav').boundingBox())?.width ?? 0;
  const drag = async (by: number) => {
    const { x, y, width, height } = (await grip.boundingBox())!;
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + by, y + height / 2, { steps: 4 });
    await page.mouse.up();
  };
  await drag(-300);
  expect(await width()).toBe(0);
  await page.reload();
  await page.locator('.message-card').first().waitFor();
  await drag(200);
  expect(await width()).toBeGreaterThan(150);
  await folders(page).getByRole('button', { name: 'Sent' }).click();
});

test('Deleted says that it deletes for good, Restore stands beside that, and a tick is easy to press', async () => {
  const page = await openMail();
  await folders(page).getByRole('button', { name: 'Deleted' }).click();
  const message = card(page, 'Last days of our autumn sale');
  await message.click();
  const toolbar = page.getByRole('toolbar', { name: 'Message' });
  await toolbar.getByRole('button', { name: 'Delete for good' }).waitFor();

  await page.getByRole('button', { name: 'Select' }).click();
  const tick = message.getByRole('checkbox');
  const { x, y, width, height } = (await tick.boundingBox())!;
  await page.mouse.click(x + width / 2 - 21, y + height / 2 - 21);
  expect(await tick.isChecked()).toBe(true);
  await page.mouse.click(x + width / 2 + 21, y + height / 2 + 21);
  expect(await tick.isChecked()).toBe(false);

  await toolbar.getByRole('button', { name: 'Restore' }).click();
  await page.getByText('Message restored to Inbox').waitFor();
  await message.waitFor({ state: 'detached' });
});
