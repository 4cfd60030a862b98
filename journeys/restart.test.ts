import { expect, test } from 'vitest';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();

test('a member stays signed in, with everything there, when the server is killed', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/');
  const first = page.getByText('Contract draft for the tower lease').first();
  await first.waitFor();
  await platform.restart();
  await page.reload();
  await first.waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});
