import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { PHONE, startPlatform, wholeAnswer } from './platform.ts';

const platform = await startPlatform();

const card = (page: Page, subject: string) => page.locator('.message-card', { hasText: subject }).first();
const subject = (page: Page) => page.locator('#messageSubject');
const text = (page: Page) => page.frameLocator('.message-frame').locator('body');

/** One page serves the tests that only read. */
const mail = await platform.visit('member@zunt.example');
await mail.goto('/');

async function openMail(): Promise<Page> {
  // The newest opens by itself.
  await subject(mail).waitFor();
  return mail;
}

test('a newsletter looks as its shop made it, and counts as read from then on', async () => {
  const page = await openMail();
  const newsletter = card(page, 'Les petits cadeaux');
  expect(await newsletter.getAttribute('class')).toContain('unread');
  await newsletter.click();
  await text(page).getByRole('heading', { name: 'Les petits cadeaux' }).waitFor();
  await expect
    .poll(() =>
      text(page)
        .locator('img')
        .evaluateAll((pictures: HTMLImageElement[]) => pictures.map((one) => one.naturalWidth > 0)),
    )
    .toEqual([true, true, true, true]);
  // All of it is to be seen without scrolling inside the frame.
  const room = () =>
    page.locator('.message-frame').evaluate((frame: HTMLIFrameElement) => frame.clientHeight - frame.contentDocument!.body.scrollHeight);
  await expect.poll(room).toBeGreaterThanOrEqual(0);
  await page.reload();
  await newsletter.waitFor();
  expect(await newsletter.getAttribute('class')).not.toContain('unread');
});

test('a thread is read from one message to the next', async () => {
  const page = await openMail();
  await card(page, 'Contract draft for the tower lease').click();
  const strip = page.locator('#threadStrip');
  await strip.getByRole('heading', { name: 'Thread · 3 messages' }).waitFor();
  await page.getByRole('button', { name: 'Details' }).click();
  expect(await accessibilityFindings(page, { iframes: false })).toEqual([]);
  await strip.getByRole('button', { name: /Anna Berg/ }).click();
  await text(page).getByText('The second draft reads well.').waitFor();
  await strip
    .getByRole('button', { name: /Marta Keller/ })
    .first()
    .waitFor();
});

test('a form is filled in a window of its own while other mail is read', async () => {
  const page = await openMail();
  await card(page, 'Baustellenfotos Turm 02').click();
  await page.getByRole('button', { name: 'Schlüsselübergabe.pdf' }).click();
  const form = page.getByRole('dialog', { name: 'Schlüsselübergabe.pdf' });
  const field = form.getByRole('textbox', { name: 'Firma' });
  await field.fill('Berg & Partner');
  expect(await accessibilityFindings(page, { iframes: false })).toEqual([]);
  // The keyboard gets there also where the form lies over the list.
  await card(page, 'Baustellenfotos Turm 02').press('ArrowDown');
  await page.keyboard.press('Enter');
  await subject(page).filter({ hasNotText: 'Baustellenfotos' }).waitFor();
  expect(await field.inputValue()).toBe('Berg & Partner');
  const close = form.getByRole('button', { name: 'Close attachment' });
  const [question] = await Promise.all([
    page.waitForEvent('dialog').then(async (dialog) => {
      await dialog.dismiss();
      return dialog.message();
    }),
    close.click(),
  ]);
  expect([question, await field.inputValue()]).toEqual(['What you filled in is not saved. Close all the same?', 'Berg & Partner']);
  const [saved] = await Promise.all([page.waitForEvent('download'), form.getByRole('link', { name: 'Download' }).click()]);
  expect(saved.suggestedFilename()).toBe('Schlüsselübergabe.pdf');
  expect(await readFile(await saved.path(), 'latin1')).toContain('/V (Berg & Partner)');
  await close.click();
  await form.waitFor({ state: 'detached' });
});

test('a slow message that comes after a newer click stays away', async () => {
  const page = await openMail();
  await card(page, 'Sunday at the lake?').click();
  const slow = card(page, 'Invoice 2026-118');
  const path = `/api/mail/${await slow.getAttribute('data-message-id')}`;
  await platform.next({ path, delay: 1500 });
  const late = page.waitForResponse((response) => new URL(response.url()).pathname === path);
  await slow.click();
  await page.getByText('Opening message…').waitFor();
  await card(page, 'Reference letter').click();
  await text(page).getByText('Would you write two sentences').waitFor();
  await wholeAnswer(late);
  await expect.poll(() => slow.getAttribute('class')).not.toContain('selected');
  expect(await subject(page).textContent()).toBe('Reference letter');
});

test('a message that the search found opens from any folder', async () => {
  const page = await openMail();
  await page.locator('#globalSearch').click();
  await page.keyboard.type('stairway');
  await page.locator('.search-row', { hasText: 'Lift maintenance on Thursday' }).click();
  await text(page).getByText('Stairway A stays open.').waitFor();
  expect(await page.locator('.message-card.selected').count()).toBe(0);
});

test('a message has a window of its own, and a gone one says so', async () => {
  const page = await openMail();
  const id = await card(page, 'Sunday at the lake?').getAttribute('data-message-id');
  await page.goto(`/?embed=message&window=1&profile=member&folder=inbox&message=${id}`);
  await text(page).getByText('Soup at one?').waitFor();
  expect([await page.title(), await page.locator('.message-list-panel').isVisible()]).toEqual(['Sunday at the lake?', false]);
  await page.goto('/?embed=message&window=1&profile=member&message=gone');
  await page.getByRole('heading', { name: 'Message unavailable' }).waitFor();
});

test('on a phone there is the list or the message', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/');
  const message = card(page, 'Friday in Vienna');
  await message.tap();
  await text(page).getByText('The 14:20 train suits me.').waitFor();
  expect(await message.isVisible()).toBe(false);
  await page.getByRole('button', { name: 'Back to the list' }).tap();
  await message.waitFor();
  expect(await subject(page).isVisible()).toBe(false);
  // So does the mail's button in the bar below.
  await card(page, 'Sunday at the lake?').tap();
  await message.waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: 'Mail', exact: true }).tap();
  await message.waitFor();
});

test('on a phone Back ends what was begun in the list, then leads to the inbox', async () => {
  const page = await platform.visit('member@zunt.example', PHONE);
  await page.goto('/');
  await page.getByRole('button', { name: 'Mail folders' }).tap();
  await page.getByRole('button', { name: 'Sent', exact: true }).tap();
  await page.getByRole('heading', { name: 'Sent', exact: true }).waitFor();
  await page.getByRole('button', { name: 'Select', exact: true }).tap();
  await page.goBack();
  await page.getByRole('button', { name: 'Select', exact: true }).waitFor();
  expect(await page.getByRole('heading', { name: 'Sent', exact: true }).isVisible()).toBe(true);
  await page.goBack();
  await page.getByRole('heading', { name: 'Inbox', exact: true }).waitFor();
});
