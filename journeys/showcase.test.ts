import { expect, test } from 'vitest';
import type {} from '#showcase/bridge.ts';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();
/** Small, since no graphics card helps here. */
const viewport = { width: 360, height: 240 };

test('a visitor opens the car, flies it, and sits in it', async () => {
  const page = await platform.visit(undefined, { viewport });
  await page.goto('/marketplace/hall/motor-show');
  await page.waitForFunction(() => window.zuntstar);
  const car = () => page.evaluate(() => ({ ...window.zuntstar, moving: window.zuntstar!.moving }));

  await page.locator('[data-mode="door"]').click();
  await expect.poll(async () => (await car()).moving).toBe(false);
  expect(await car()).toMatchObject({ mode: 'door', view: 'entrance' });
  expect((await car()).door).toBeGreaterThan(0.98);
  await page.locator('[data-mode="fly"]').click();
  await expect.poll(async () => (await car()).door).toBeLessThan(0.02);
  expect((await car()).view).toBe('entrance');
  await page.evaluate(() => window.zuntstar!.setMode('fly'));
  expect((await car()).mode).toBe('');

  await page.evaluate(() => window.zuntstar!.goTo('nowhere'));
  await page.locator('[data-view="cockpit"]').click();
  await page.locator('[data-screen]').click();
  await expect.poll(async () => (await car()).screen).toBeGreaterThan(0.98);
  expect(await page.locator('[data-view][aria-pressed="true"]').textContent()).toBe('Cockpit');

  // As on a phone that lies on its side.
  await page.setViewportSize({ width: 720, height: 360 });
  await page.locator('#back').click({ trial: true });
});

test('without 3D the car is still seen, and the page says why it stands still', async () => {
  const page = await platform.visit(undefined, { viewport });
  await page.addInitScript(() => {
    HTMLCanvasElement.prototype.getContext = () => null;
  });
  await page.goto('/marketplace/hall/motor-show');
  await page.getByText('The 3D exhibition needs a browser with WebGL.').waitFor();
  expect(
    await page.locator('.zs-stage img').evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth)),
  ).toBeGreaterThan(0);
});

test('products turn where they are seen, give their memory back, and a missing model leaves its picture', async () => {
  const page = await platform.visit(undefined, { viewport: { width: 360, height: 420 } });
  const stages = page.locator('[data-model-src]');
  // Only the first stage's model can be had. Its neighbour's may be asked for before it.
  await page.route('**/models/*.glb', async (asked) => {
    const first = await stages.first().getAttribute('data-model-src');
    return asked.request().url().endsWith(first!) ? asked.continue() : asked.abort();
  });
  await page.goto('/marketplace/shop/elena-rossi/exposition/moon-jar');
  await expect.poll(() => stages.first().getAttribute('data-state')).toBe('ready');
  expect(await stages.last().getAttribute('data-state')).toBeNull();
  await stages.last().scrollIntoViewIfNeeded();
  await expect.poll(() => stages.last().getAttribute('data-state')).toBe('failed');
  await expect.poll(() => stages.first().locator('canvas').count()).toBe(0);
  await stages.first().scrollIntoViewIfNeeded();
  await expect.poll(() => stages.first().locator('canvas').count()).toBe(1);
});
