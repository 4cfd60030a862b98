import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const STORES = [{ path: '/marketplace/shop/lantern', name: 'Lantern' }];

async function open(options = {}, prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
  const page = await platform.visit('member@zunt.example', options);
  await page.addInitScript((stores) => localStorage.setItem('zuntLastStores', stores), JSON.stringify(STORES));
  await prepare?.(page);
  await page.goto('/');
  await page.locator('#messageTotal', { hasText: /message/ }).waitFor();
  return page;
}

test('the home view shows the marketplace, the last store and the mail; the rail leads on', async () => {
  const page = await open({ reducedMotion: 'no-preference' });
  const pictures = page.getByRole('region', { name: 'Marketplace' }).getByRole('link');
  await expect.poll(() => pictures.count()).toBe(10);
  expect(await pictures.first().getAttribute('href')).toBe('/marketplace');
  await page.getByRole('link', { name: 'Lantern' }).waitFor();
  // The row goes round by itself, until somebody touches it.
  const place = async (index = 0) => (await pictures.nth(index).boundingBox())!.x;
  const first = await place();
  await expect.poll(async () => first - (await place())).toBeGreaterThan(20);
  await pictures.nth(6).focus();
  const motion = () => page.locator('.header-menu-track').evaluate((track) => track.getAnimations()[0]?.playState);
  await expect.poll(motion).toBe('paused');
  // The keyboard brings each picture into sight, also one that showed by a hair.
  await page.keyboard.press('ArrowRight');
  await expect.poll(async () => (await place(7)) + 180).toBeLessThanOrEqual(1440);
  expect(await accessibilityFindings(page)).toEqual([]);

  await page.getByRole('button', { name: 'Sectors' }).click();
  await expect.poll(() => pictures.count()).toBe(0);
  await page.getByRole('button', { name: 'Fashion' }).click();
  await page.getByRole('button', { name: 'Sector intelligence' }).click();
  await page.getByText('Fashion: Sector intelligence selected').waitFor();

  await page.getByRole('button', { name: 'Mail', exact: true }).click();
  expect(await accessibilityFindings(page)).toEqual([]);
});

test.each([{}, { viewport: { width: 820, height: 1180 } }, PHONE])('nothing moves after the first paint (%j)', async (device) => {
  const page = await open(device, async (page) => {
    await page.addInitScript(() => {
      const moved: string[] = [];
      Object.assign(window, { moved });
      new PerformanceObserver((list) => {
        for (const { sources } of list.getEntries() as (PerformanceEntry & { sources: { node: Node | null }[] })[])
          moved.push(...sources.map(({ node }) => (node instanceof Element ? node.outerHTML.slice(0, 100) : String(node?.textContent))));
      }).observe({ type: 'layout-shift', buffered: true });
    });
    await page.route(/\/assets\/main-.*\.js/, async (route) => {
      await page.waitForFunction(() => performance.getEntriesByType('paint').length > 0);
      await route.continue();
    });
  });
  await page.getByRole('region', { name: 'Marketplace' }).getByRole('link').first().waitFor();
  await page.evaluate(() => new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(painted))));
  expect(await page.evaluate(() => (window as unknown as { moved: string[] }).moved)).toEqual([]);
});

test('without a line a press on a page of the city says so, and leaves the office as it is', async () => {
  const page = await open();
  // What still loads would say the same.
  await page.locator('.message-frame').waitFor();
  await page.context().setOffline(true);
  const gone = page.locator('.toast', { hasText: 'The service could not be reached. Check your connection and try again.' });
  const presses = [
    () => page.getByRole('region', { name: 'Marketplace' }).getByRole('link').first().dispatchEvent('click'),
    () => page.getByRole('link', { name: 'Lantern' }).click(),
    () => page.locator('#ownHallLauncher').dispatchEvent('click'),
  ];
  for (const press of presses) {
    await press();
    await gone.first().click();
    await gone.waitFor({ state: 'detached' });
  }
  expect(await page.locator('.message-card').count()).toBeGreaterThan(0);
});

test('the keyboard searches from anywhere and opens what it found: a mail, a conversation, a contact', async () => {
  const page = await open();
  await page.keyboard.press('Control+k');
  await page.keyboard.type('tower lease');
  const found = page
    .locator('#globalSearchResults')
    .getByRole('button', { name: /Contract draft for the tower lease/ })
    .first();
  await found.waitFor();
  // The list below is free for whoever goes on there, and the results come back with the field.
  await page.locator('#messageList').getByText('Contract draft for the tower lease').first().click();
  expect([await found.isVisible(), await page.getByText(/^\d+ results$/).isVisible()]).toEqual([false, true]);
  await page.keyboard.press('Control+k');
  await page.keyboard.press('Tab');
  await expect.poll(() => found.evaluate((row) => row === document.activeElement)).toBe(true);
  await page.keyboard.press('Enter');
  await found.waitFor({ state: 'hidden' });
  expect(await page.getByRole('button', { name: 'Mail', exact: true }).getAttribute('aria-current')).toBe('page');

  await page.keyboard.press('Control+k');
  await page.keyboard.type('jonas');
  await page.getByRole('button', { name: /Jonas Weber.*Directory/s }).click();
  await expect.poll(() => page.locator('#messageRecipient option:checked').textContent()).toContain('Jonas Weber');
  await page.getByText('He has the keys').first().waitFor();

  await page.keyboard.press('Control+k');
  await page.keyboard.type('felix');
  await page.getByRole('button', { name: /Felix Brandt.*Contact/s }).click();
  const card = page.getByRole('heading', { name: 'Felix Brandt' });
  await card.waitFor();
  // The address book that is open here comes back, and no second one over it.
  await page.locator('#contactIncubatorMinimize').click();
  await card.waitFor({ state: 'hidden' });
  await page.locator('#contactIncubatorLauncher').click();
  await card.waitFor();
  await page.keyboard.press('Escape');
  await card.waitFor({ state: 'hidden' });
});

test('a text size chosen in the settings window holds in every window', async () => {
  const page = await open({ viewport: { width: 1366, height: 640 } });
  const way = page.getByRole('button', { name: 'Settings' }).last();
  // In sight also on a small laptop.
  expect((await way.boundingBox())!.y).toBeLessThan(600);
  await way.click();
  const settings = page.frameLocator('iframe[src*="embed=settings"]');
  const larger = settings.getByRole('button', { name: 'Larger text' });
  for (let press = 0; press < 5; press += 1) await larger.click();
  expect(await larger.isDisabled()).toBe(true);
  const size = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--zunt-text'));
  await expect.poll(size).toBe('1.5');
  await settings.getByRole('button', { name: '150%' }).click();
  await expect.poll(size).toBe('1');
  expect(await page.evaluate(() => localStorage.getItem('zunt-text-size'))).toBeNull();
  await settings.getByRole('button', { name: 'Close settings' }).click();
  await page.locator('iframe[src*="embed=settings"]').waitFor({ state: 'detached' });
});

test('settings in a tab of their own lead back to the page before', async () => {
  const page = await open();
  await page.goto('/?embed=settings');
  await page.getByRole('heading', { name: 'Authenticator app' }).waitFor();
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.getByRole('button', { name: 'Close settings' }).click();
  await page.waitForURL((address) => address.pathname + address.search === '/');
});

test('on a phone the folders slide in and make way', async () => {
  const page = await open(PHONE);
  const folder = page.locator('[data-folder="sent"]');
  const menu = page.getByRole('button', { name: 'Mail folders' });
  await menu.press('Enter');
  await expect.poll(() => page.locator('[data-folder="inbox"]').evaluate((inbox) => inbox === document.activeElement)).toBe(true);
  await page.keyboard.press('Escape');
  expect(await menu.evaluate((button) => button === document.activeElement)).toBe(true);
  await menu.click();
  await folder.click();
  await expect.poll(() => menu.getAttribute('aria-expanded')).toBe('false');
  await folder.waitFor({ state: 'hidden' });
  expect(await page.locator('#appHeaderMenu').isVisible()).toBe(false);
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.locator('#placesButton').tap();
  await page.locator('#connectToolsToggle').tap();
  await page.getByRole('button', { name: 'Calling code: United Kingdom' }).tap();
  await page.getByRole('option', { name: 'Austria' }).first().tap();
  await page.goBack();
  await page.locator('#connectToolsPanel').waitFor({ state: 'hidden' });
  await menu.tap();
  await page.getByRole('complementary', { name: 'Mail folders' }).getByRole('button', { name: 'New message' }).tap();
  await folder.waitFor({ state: 'hidden' });
});
