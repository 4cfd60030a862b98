// What stands beside a seller's page: the repository, the properties, the shop's pages and the ways out.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();
const EDITOR = '/marketplace/shop-editor/elena-rossi';
const API = '/marketplace/api/shop-editor/elena-rossi';

async function openEditor(address = EDITOR, prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
  const page = await platform.visit('seller@zunt.example');
  await prepare?.(page);
  await page.goto(address);
  await page.locator('.pe-block').first().waitFor();
  return page;
}

const status = (page: Page): Locator => page.locator('#peStatus');
const button = (page: Page, name: string): Locator => page.getByRole('button', { name, exact: true });
const chosen = (page: Page): Locator => page.locator('.pe-block.is-on');
const file = (name: string, bytes: Buffer | string, mimeType = 'text/plain') => ({ name, mimeType, buffer: Buffer.from(bytes) });

/** A repository of a hundred pictures, of which some come late. */
async function manyPictures(page: Page, late: (address: URL) => boolean): Promise<{ most(): number; addresses: string[] }> {
  const addresses: string[] = [];
  let now = 0;
  let most = 0;
  await page.route(`${API}`, async (route) => {
    if (route.request().method() !== 'GET') return route.fallback();
    const answer = await (await route.fetch()).json();
    const pictures = Array.from({ length: 100 }, (_, index) => ({ path: `/many/${index}`, name: `Picture ${index}`, folders: [] }));
    return route.fulfill({ json: { ...answer, pictures } });
  });
  await page.route('/many/*', async (route) => {
    const address = new URL(route.request().url());
    addresses.push(address.pathname + address.search);
    now += 1;
    most = Math.max(most, now);
    await new Promise((resolve) => setTimeout(resolve, 40));
    now -= 1;
    if (late(address)) return route.fulfill({ status: 503 });
    return route.fulfill({ contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>' });
  });
  return { most: () => most, addresses };
}

test('a hundred pictures come a few at a time, and one that is late comes again', async () => {
  let pictures: Awaited<ReturnType<typeof manyPictures>> | undefined;
  const page = await openEditor(EDITOR, async (opened) => {
    pictures = await manyPictures(opened, ({ pathname, search }) => pathname === '/many/0' && !search.includes('again=2'));
  });
  await expect.poll(() => page.locator('.pe-picture').count()).toBe(48);
  await button(page, 'More (52)').waitFor();
  // Until then it shows nothing in place of the sign of a broken one.
  const first = page.locator('.pe-picture img').first();
  await expect.poll(() => first.evaluate((picture) => picture.getAttribute('src') ?? getComputedStyle(picture).content)).toContain('svg');
  await expect
    .poll(() => pictures!.addresses.filter((address) => address.startsWith('/many/0?')))
    .toEqual(['/many/0?w=160&browse=1', '/many/0?w=160&browse=1&again=1', '/many/0?w=160&browse=1&again=2']);
  await expect.poll(() => first.getAttribute('data-pe-loading')).toBe(null);
  expect(pictures!.most()).toBeLessThanOrEqual(3);
  // Down among them the tile that uploads is out of sight.
  await button(page, 'More (52)').scrollIntoViewIfNeeded();
  const chooser = page.waitForEvent('filechooser');
  await page.locator('#peUpload').click();
  await chooser;
});

test('a name that is being written stays when another window brings news', async () => {
  const page = await openEditor();
  await button(page, 'New folder').click();
  await page.getByPlaceholder('Folder').pressSequentially('Spring ');
  const read = page.waitForResponse((answer) => answer.url().endsWith(API));
  await page.evaluate(() => new BroadcastChannel('zunt-shop-builder').postMessage({ type: 'repository' }));
  await read;
  await page.keyboard.type('sale');
  await page.keyboard.press('Enter');
  await page.locator('#peFolders').getByRole('button', { name: 'Spring sale · 0' }).waitFor();
});

const onDisk = (name: string, bytes: Buffer | string): string => {
  const path = join(platform.dataFolder, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, bytes);
  return path;
};

test('what was refused is said, and the rest goes in: once, also where all are chosen again', async () => {
  const page = await openEditor();
  const ways: string[] = [];
  page.on('request', (request) => request.method() !== 'GET' && ways.push(new URL(request.url()).pathname.slice(API.length)));
  await platform.next({ path: `${API}/documents`, method: 'POST', status: 415, body: { error: 'This file is empty' } });
  const names = ['a.txt', 'b.txt', 'c.txt'];
  const paths = names.map((name) => onDisk(name, name));
  await page.locator('#peFiles').setInputFiles(paths);
  await expect.poll(() => status(page).textContent()).toBe('2 of 3 files copied in · This file is empty');
  expect(await status(page).getAttribute('class')).toContain('pe-error');
  await page.locator('#peFiles').setInputFiles(paths);
  await expect.poll(() => status(page).textContent()).toBe('3 of 3 files copied in');
  const { documents } = await (await page.request.get(API)).json();
  expect(documents.map(({ name }: { name: string }) => name).filter((name: string) => names.includes(name))).toHaveLength(3);

  ways.length = 0;
  const large = [onDisk('Poster.psd', Buffer.alloc(1_000_000, '8BPS')), onDisk('Catalogue.pdf', Buffer.alloc(20_000_000, '%PDF-1.4\n'))];
  await page.locator('#peFiles').setInputFiles(large);
  await expect
    .poll(() => status(page).textContent())
    .toBe('1 of 2 files copied in · This picture could not be read. Save it as PNG or JPEG.');
  expect(ways.filter((way) => way === '/documents')).toHaveLength(1);
  expect(ways.some((way) => way.startsWith('/pictures/large/'))).toBe(true);
});

test('a folder that is dropped on the page brings its files, and a file dropped beside the page opens nowhere', async () => {
  const page = await openEditor();
  const devtools = await page.context().newCDPSession(page);
  const drop = async (path: string, onto: Locator): Promise<void> => {
    const { x, y, width } = (await onto.boundingBox())!;
    const data = { items: [], files: [path], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await devtools.send('Input.dispatchDragEvent', { type, x: x + width / 2, y: y + 20, data });
  };
  for (const name of ['Glazes/Honey.txt', 'Glazes/Older/Moss.txt', 'Glazes/.DS_Store']) onDisk(name, name);
  await drop(join(platform.dataFolder, 'Glazes'), page.locator('#peCanvas'));
  await expect.poll(() => status(page).textContent()).toBe('2 of 2 files copied in');
  await drop(onDisk('Beside.txt', 'Beside'), page.locator('.pe-foot'));
  await expect.poll(() => status(page).textContent()).toBe('1 of 1 files copied in');
});

test('Refresh waits until all chosen files are in', async () => {
  const page = await openEditor();
  await platform.next({ path: `${API}/documents`, method: 'POST', count: 6, delay: 400 });
  const files = Array.from({ length: 6 }, (_, index) => file(`List ${index}.txt`, `list ${index}`));
  await page.locator('#peFiles').setInputFiles(files);
  const loaded = page.waitForEvent('load');
  await button(page, 'Refresh').click();
  await loaded;
  const { documents } = await (await page.request.get(API)).json();
  expect(documents.filter(({ name }: { name: string }) => name.startsWith('List '))).toHaveLength(6);
});

test('a drawing goes in as the picture that it shows, and nothing in it runs', async () => {
  const page = await openEditor();
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('/from-drawing') && asked.push(request.url()));
  const parts = `<script>fetch('/from-drawing')</script><image href="/from-drawing.png"/><rect width="9" height="9"/>`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10">${parts}</svg>`;
  await page.locator('#peFiles').setInputFiles({ name: 'Logo.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(drawing) });
  await expect.poll(() => status(page).textContent()).toBe('1 of 1 files copied in');
  const { pictures } = await (await page.request.get(API)).json();
  expect(pictures[0].name).toBe('Logo.svg');
  expect([(await page.request.get(pictures[0].path)).headers()['content-type'], asked]).toEqual(['image/webp', []]);
  // The assistant can study it at once.
  await expect.poll(() => page.locator('#peStudy').textContent()).toContain(`/ ${pictures.length} images`);
});

test('a page is made, named, and taken away with a second press', async () => {
  const page = await openEditor();
  await button(page, 'New page').dblclick();
  await page.keyboard.type('Glazes');
  await page.keyboard.press('Enter');
  await expect.poll(() => page.url()).toContain('page=glazes');
  await page.clock.install();
  await button(page, 'Take Glazes away').click();
  await button(page, 'Take this page away?').waitFor();
  await page.clock.runFor(6000);
  await button(page, 'Take Glazes away').click();
  await button(page, 'Take this page away?').click();
  await expect.poll(() => page.url()).not.toContain('page=');
  await expect.poll(() => button(page, 'Glazes').count()).toBe(0);
});

test('the preview keeps the shop’s pages in its frame', async () => {
  const page = await openEditor();
  await button(page, 'Tablet').click();
  await button(page, 'Preview').click();
  // Whoever reads on stays in it.
  await page.keyboard.press('Space');
  const frame = page.frameLocator('#peDeviceFrame');
  await frame.getByRole('link', { name: 'See the whole table' }).click();
  await frame.getByText('Made for soup').waitFor();
  await frame.locator('body').press('Escape');
  await expect.poll(() => page.locator('#peDevice').isVisible()).toBe(false);
  await button(page, 'Preview').click();
  await frame.getByRole('link', { name: 'See the whole table' }).click();
  await button(page, 'Turn').click();
  await expect.poll(() => page.locator('#peDeviceName').textContent()).toBe('Tablet on its side · 1180 × 820');
  await frame.getByRole('link', { name: 'Add to basket' }).click();
  await page.locator('[data-embed="own-shop-preview-link"]').waitFor();
});

test('the storefront shows the newest draft each time, and nothing unsaved goes live', async () => {
  const page = await openEditor();
  const shown = page.frameLocator('[data-embed^="own-storefront"] iframe');
  const write = async (words: string): Promise<void> => {
    await page
      .locator('.pe-block')
      .filter({ hasText: /^(Winter|Spring|Summer) table$/ })
      .dispatchEvent('pointerdown', { button: 0, isPrimary: true });
    await page.keyboard.up('Shift');
    await page.getByLabel('Text', { exact: true }).fill(words);
    await page.getByLabel('Text', { exact: true }).blur();
  };
  for (const words of ['Spring table', 'Summer table']) {
    await write(words);
    await button(page, 'Storefront').dispatchEvent('click');
    await shown.getByText(words).waitFor();
    // Whoever walks on in it comes back to the page that is being edited.
    await shown.getByRole('link', { name: 'See the whole table' }).click();
    await shown.getByText('The table').waitFor();
  }

  let live = 0;
  page.on('request', (request) => {
    if (request.url().includes('/live')) live += 1;
  });
  await page.route(API, (route) => (route.request().method() === 'PUT' ? route.fulfill({ status: 503, json: {} }) : route.fallback()));
  await write('Winter table');
  await button(page, 'Go live').dispatchEvent('click');
  await expect.poll(() => status(page).textContent()).toBe('The page is not available');
  expect(live).toBe(0);
});

test('keys move the chosen block, and are the field’s own where somebody writes', async () => {
  const page = await openEditor();
  await page.locator('.pe-block').filter({ hasText: 'Thrown by hand' }).click();
  const left = page.getByLabel('Left', { exact: true });
  const before = Number(await left.inputValue());
  await page.keyboard.press('Shift+ArrowRight');
  await page.keyboard.press('ArrowRight');
  await expect.poll(async () => Number(await left.inputValue())).toBe(before + 11);

  const count = await page.locator('.pe-block').count();
  await page.getByLabel('Text', { exact: true }).press('Backspace');
  await button(page, 'Open the repository large').click();
  await page.keyboard.type('Bowl');
  await button(page, 'Pictures').click();
  await page.keyboard.type('Jar');
  expect(await page.locator('#peSearch').inputValue()).toBe('Jar');
  await page.keyboard.press('Escape');
  await button(page, 'Open the repository large').waitFor();
  expect([await page.locator('.pe-block').count(), await chosen(page).count()]).toEqual([count, 1]);
  await page.locator('#peLarge').press('Delete');
  await expect.poll(() => page.locator('.pe-block').count()).toBe(count - 1);

  // From one tick to the next.
  await page.locator('#peTools').getByRole('button', { name: 'Scroller' }).click();
  const product = (name: string): Locator => page.locator('#peProps').getByLabel(name, { exact: true });
  await product('Moon jar').focus();
  for (const key of ['Space', 'Tab', 'Space']) await page.keyboard.press(key);
  await expect.poll(() => product('Jug, dusk blue').isChecked()).toBe(true);
  expect(await product('Moon jar').isChecked()).toBe(true);
});

test('what is written in the panel belongs to the block, and on a phone to its place there', async () => {
  const page = await openEditor();
  const words = page.locator('.pe-block').filter({ hasText: 'One wheel' });
  const kept = async () => {
    const { draft } = await (await page.request.get(API)).json();
    return draft.blocks.find(({ text }: { text?: string }) => text?.startsWith('One wheel'));
  };
  const before = await kept();
  await words.click();
  await page.getByLabel('Left', { exact: true }).fill('200');
  await page.keyboard.press('Tab');
  await page.keyboard.type('1400');
  // Pressed while the field still holds the focus.
  await button(page, 'In front').click();
  await expect.poll(kept).toMatchObject({ x: 200, y: 1400 });
  const { z } = await kept();
  expect(z).toBeGreaterThan(before.z);

  await button(page, 'Phone').click();
  await page.getByLabel('Size', { exact: true }).fill('38');
  await page.keyboard.press('Tab');
  await expect.poll(async () => (await kept()).phone?.size).toBe(38);
  await page.getByLabel('Shown on the phone').click();
  await expect.poll(async () => (await kept()).phone?.hidden).toBe(true);
  await button(page, 'To the scratchpad').click();
  await button(page, 'Automatic again').click();
  await button(page, 'Computer').click();
  await page.locator('#peScratch').getByText('Text · One wheel').click();
  await expect.poll(kept).toMatchObject({ z: z + 1, w: 440 });
  expect(await kept()).not.toHaveProperty('phone');
});

test.each(['/marketplace/shop/elena-rossi', '/marketplace/shop/elena-rossi/page/table'])('%s is for everybody', async (path) => {
  const page = await platform.visit(undefined, PHONE);
  await page.goto(path);
  // The cards of the press say "Read" before the headline that they show.
  const rules = { 'label-content-name-mismatch': { enabled: false } };
  expect(await accessibilityFindings(page, { iframes: false, rules })).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(390);
});

// These leave blocks in the middle of the page, over what stood there: whoever comes after them presses those.
test('a wall fills from a folder of its own, in other windows too', async () => {
  const page = await openEditor();
  const other = await page.context().newPage();
  await other.goto(EDITOR);
  await other.locator('.pe-block').first().waitFor();
  await button(page, 'Wall').click();
  const folder = (name: string): Locator => page.locator('#peFolders').getByRole('button', { name });
  await folder('Document wall · 0').waitFor();
  await button(page, 'Wall').press('Enter');
  await folder('Document wall 2 · 0').waitFor();

  await page.locator('#peFiles').setInputFiles(file('Opening hours.txt', 'Open on Sundays from ten to four.'));
  await expect.poll(() => status(page).textContent()).toMatch(/files copied in|Draft saved/);
  await folder('Document wall 2 · 1').waitFor();
  const hung = chosen(page).locator('.sp-field', { hasText: 'Opening hours.txt' });
  await hung.locator('img').waitFor();
  await other.locator('.pe-block .sp-field', { hasText: 'Opening hours.txt' }).waitFor();

  await page.getByLabel('Download: No').check();
  const top = async (part: string): Promise<number> => (await hung.locator(part).boundingBox())!.y;
  await expect.poll(async () => Math.abs((await top('.sp-download')) - (await top('img')))).toBeLessThan(10);

  await page.locator('#peProps').getByRole('button', { name: 'Rename Opening hours.txt' }).click();
  await page.keyboard.type('When we are open');
  await page.keyboard.press('Enter');
  const renamed = page.locator('.pe-document').getByText('When we are open');
  await renamed.waitFor();

  // Where the repository is put away, the wall's folder brings it.
  await page.setViewportSize({ width: 1000, height: 800 });
  await renamed.waitFor({ state: 'hidden' });
  await button(page, 'Open').click();
  await renamed.waitFor();
  // It makes room for the document.
  await button(page, 'Preview').click();
  await page.locator('[data-embed^="own-repository-document"]').waitFor();
  expect(await renamed.isVisible()).toBe(false);
  // Once it comes back, it shows which folder is open: that of the newest wall is empty.
  await button(page, 'Wall').press('Enter');
  const open = page.locator('#peFolders .is-on', { hasText: 'Document wall 3' });
  await open.waitFor({ state: 'attached' });
  await button(page, 'Repository').press('Enter');
  const edge = (part: Element): number => part.getBoundingClientRect().right;
  await expect.poll(async () => (await open.evaluate(edge)) - (await page.locator('#peFolders').evaluate(edge))).toBeLessThan(0);
});

test('documents reach their wall though another page was opened before they were up', async () => {
  const page = await openEditor();
  await button(page, 'Wall').click();
  await page
    .locator('#peFolders')
    .getByRole('button', { name: /^Document wall.* · 0$/ })
    .first()
    .waitFor();
  await platform.next({ path: `${API}/documents`, method: 'POST', delay: 1500 });
  await page.locator('#peFiles').setInputFiles(file('Late menu.txt', 'Soup of the day.'));
  const hung = page.locator('.pe-block .sp-field', { hasText: 'Late menu.txt' });
  await button(page, 'New page').click();
  await page.getByRole('textbox', { name: 'New page' }).fill('Menus');
  await page.keyboard.press('Enter');
  await page.getByText('/menus').waitFor();
  await expect.poll(() => status(page).textContent()).toContain('copied in');
  expect(await hung.count()).toBe(0);
  await page.locator('#pePages').getByRole('button').first().click();
  await hung.waitFor();
});

test('an upload whose answer was lost goes in once, and the ticks follow the reader that is chosen', async () => {
  const page = await openEditor();
  await button(page, 'Documents').first().click();
  const box = page.getByLabel('Place copy of Once.txt');
  await platform.next({ path: `${API}/documents`, method: 'POST', drop: true });
  await page.locator('#peFiles').setInputFiles(file('Once.txt', 'Once only'));
  await expect.poll(() => status(page).textContent()).toBe('1 of 1 files copied in');
  expect(await box.count()).toBe(1);

  expect(await box.isDisabled()).toBe(true);
  await page.locator('#peTools').getByRole('button', { name: 'Documents' }).click();
  await box.check();
  await chosen(page).getByText('Once.txt').waitFor();
  await box.blur();
  await page.keyboard.press('Escape');
  await expect.poll(() => box.isDisabled()).toBe(true);
});
