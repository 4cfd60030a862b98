// The assistant lays a seller's page out, and one press brings the old page back.
import { expect, test } from 'vitest';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const API = '/marketplace/api/shop-editor/elena-rossi';

test('a page is laid out of the pictures in the field, also when the answer is lost, and Undo brings the old one back', async () => {
  const page = await platform.visit('seller@zunt.example');
  await page.goto('/marketplace/shop-editor/elena-rossi');
  const blocks = page.locator('.pe-block');
  await blocks.first().waitFor();
  const before = await blocks.count();
  const draft = async () => (await (await page.request.get(API)).json()).draft;
  const old = await draft();

  // The device is busy: whatever is put off comes after the first words.
  await page.evaluate(() => {
    const later = window.setTimeout;
    Object.assign(window, { setTimeout: (work: () => void, wait?: number) => later(work, wait || 1000) });
  });
  const field = (await page.locator('#peAi').boundingBox())!;
  for (const name of ['Three bottles', 'Bowl teal', 'Three bottles']) {
    const tile = (await page.locator('.pe-picture').and(page.getByTitle(name)).boundingBox())!;
    await page.mouse.move(tile.x + 30, tile.y + 40);
    await page.mouse.down();
    await page.mouse.move(field.x + 60, field.y + 60, { steps: 4 });
    await page.mouse.up();
  }
  expect(await page.locator('.pe-chip > span').allTextContents()).toEqual(['Three bottles', 'Bowl teal']);

  await page.keyboard.type('“Only two” in white');
  await platform.next({ path: `${API}/compose`, drop: true });
  await page.getByRole('button', { name: 'Lay out' }).click();
  const undo = page.getByRole('button', { name: 'Undo', exact: true });
  await undo.waitFor();
  expect(await page.locator('.sp-say').allTextContents()).toEqual(['Only two']);
  expect((await draft()).blocks).toHaveLength(3);

  expect(await page.locator('.pe-chip').count()).toBe(2);
  await page.locator('#peCompose:focus').waitFor();
  await page.keyboard.type('and small');
  expect(await page.locator('#peAiText').inputValue()).toBe('“Only two” in white and small');

  await page.reload();
  await undo.click();
  await expect.poll(() => blocks.count()).toBe(before);
  await expect.poll(async () => (await draft()).blocks).toEqual(old.blocks);

  // What was written since a layout is there again with the next presses, and so is a block that one key took away.
  await blocks.nth(1).click();
  await page.keyboard.press('Delete');
  await expect.poll(() => blocks.count()).toBe(before - 1);
  const counts: number[] = [];
  for (let press = 0; press < 4; press += 1) {
    const last = await blocks.count();
    await undo.click();
    await expect.poll(() => blocks.count()).not.toBe(last);
    counts.push(await blocks.count());
  }
  expect(counts).toEqual([before, 3, before - 1, before]);
  await expect.poll(async () => (await draft()).blocks).toEqual(old.blocks);
});

test('a picture reaches the assistant’s field also in a small window, where that is put away', async () => {
  const page = await platform.visit('seller@zunt.example', { viewport: { width: 850, height: 900 } });
  await page.goto('/marketplace/shop-editor/elena-rossi');
  const blocks = page.locator('.pe-block');
  await blocks.first().waitFor();
  const before = await blocks.count();
  await page.getByRole('button', { name: 'Properties', exact: true }).click();
  await page.locator('#peAiText:focus').waitFor();
  await page.getByRole('button', { name: 'What Z.U.N.T knows and has read' }).click();
  await page.locator('#peReadLink:focus').waitFor();
  await page.getByRole('button', { name: 'Repository', exact: true }).click();
  const tile = (await page.locator('.pe-picture').and(page.getByTitle('Bowl teal')).boundingBox())!;
  await page.mouse.move(tile.x + 30, tile.y + 40);
  await page.mouse.down();
  await page.mouse.move(tile.x + 60, tile.y + 60);
  await page.locator('#peAi').waitFor();
  const field = (await page.locator('#peAi').boundingBox())!;
  await page.mouse.move(field.x + 60, field.y + 60);
  await page.mouse.up();
  await page.locator('.pe-chip', { hasText: 'Bowl teal' }).waitFor();
  expect(await blocks.count()).toBe(before);
});

test('why a press report could not be read can be seen on a phone', async () => {
  const page = await platform.visit('seller@zunt.example', PHONE);
  await page.goto('/marketplace/shop-editor/elena-rossi');
  await page.locator('.pe-block').first().waitFor();
  await page.getByRole('button', { name: 'Properties', exact: true }).tap();
  await page.getByRole('button', { name: 'What Z.U.N.T knows and has read' }).tap();
  await page.getByLabel('Link to a press report').fill('/press/article/nowhere');
  await page.keyboard.press('Enter');
  // Nothing lies over it.
  await page.getByText('ZUNT Press has no report at this address').first().click({ trial: true });
});
