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
])('%s at %i × %i and text size %s is accessible and fits', async (path, width, height, textSize) => {
  const page = await platform.visit(undefined, { viewport: { width, height }, reducedMotion: 'reduce' });
  await page.goto(path);
  await page.evaluate((size) => document.documentElement.style.setProperty('--zunt-text', size), textSize);
  expect(await accessibilityFindings(page)).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(width);
  await page.context().close();
});
