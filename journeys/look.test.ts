import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();

test.each([
  ['/demo/parts', 1440, 900, '1'],
  ['/demo/parts', 390, 844, '1.5'],
  ['/register', 1440, 900, '1'],
  ['/register', 820, 1180, '1'],
  ['/register', 390, 844, '1.5'],
  ['/office', 1440, 900, '1', 'member@zunt.example'],
  ['/office', 390, 844, '1', 'member@zunt.example'],
  ['/app', 520, 300, '1', 'member@zunt.example'],
  ['/app', 390, 844, '1.5', 'member@zunt.example'],
  ['/register', 390, 844, '1.5', 'member@zunt.example'],
  ['/exchange/market', 1440, 900, '1', 'member@zunt.example'],
  ['/exchange/market', 390, 844, '1.5', 'member@zunt.example'],
  ['/marketplace', 1440, 900, '1'],
  ['/marketplace', 390, 844, '1.5'],
  ['/marketplace/shop-editor/elena-rossi', 1440, 900, '1', 'seller@zunt.example'],
  ['/marketplace/shop-editor/elena-rossi', 390, 844, '1.5', 'seller@zunt.example'],
])('%s at %i × %i and text size %s is accessible and fits', async (path, width, height, textSize, email?: string) => {
  const page = await platform.visit(email, { viewport: { width, height }, reducedMotion: 'reduce' });
  await page.goto(path);
  await page.evaluate((size) => document.documentElement.style.setProperty('--zunt-text', size), textSize);
  // A frame holds a page of its own.
  await expect.poll(() => accessibilityFindings(page, { iframes: false })).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(width);
  await page.context().close();
});

test('the invitations beside a conference fit in large letters, and somebody with a nickname is found there by either name', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/?embed=conference');
  await page.locator('#conferenceInvitee').waitFor();
  for (const name of [/^Lucia Ferrari$/, /^Nonna/])
    await page.locator('#conferenceInvitee option', { hasText: name }).waitFor({ state: 'attached' });
  await page.evaluate(() => document.documentElement.style.setProperty('--zunt-text', '1.5'));
  expect(await page.locator('.conference-side').evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
});
