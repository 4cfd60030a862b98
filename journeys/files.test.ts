import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();

const item = (page: Page, name: string) => page.locator('.cloud-item', { has: page.getByText(name, { exact: true }) });
const menu = async (page: Page, name: string, choice: string): Promise<void> => {
  await item(page, name).click({ button: 'right' });
  await page.locator('#cloudMenu').getByRole('menuitem', { name: choice }).click();
};
const status = (page: Page) => page.locator('#cloudStatus');

async function openFiles(email = 'second@zunt.example', options = {}): Promise<Page> {
  const page = await platform.visit(email, options);
  await page.goto('/?embed=documents');
  await page.locator('#cloudPath button').waitFor();
  return page;
}

/** Drops a folder as the computer's file manager does. Its parts answer as the browser's own do: in batches, and later. */
const dropFolder = (page: Page, files: Record<string, string>) =>
  page.locator('#cloudItems').evaluate((area, given) => {
    type Entry = { isFile: boolean; isDirectory: boolean; name: string; [more: string]: unknown };
    const entryOf = (name: string, within: [string, string][]): Entry => {
      if (within.length === 1 && within[0]![0] === '') {
        return {
          isFile: true,
          isDirectory: false,
          name,
          file: (take: (file: File) => void) => setTimeout(() => take(new File([within[0]![1]], name))),
        };
      }
      const names = [...new Set(within.map(([path]) => path.split('/')[0]!))];
      const children = names.map((child) =>
        entryOf(
          child,
          within.filter(([path]) => path.split('/')[0] === child).map(([path, text]) => [path.split('/').slice(1).join('/'), text]),
        ),
      );
      const createReader = () => ({ readEntries: (take: (entries: Entry[]) => void) => setTimeout(() => take(children.splice(0, 1))) });
      return { isFile: false, isDirectory: true, name, createReader };
    };
    const root = entryOf('', Object.entries(given));
    const event = new Event('drop', { bubbles: true, cancelable: true });
    const top = (root.createReader as () => { readEntries(take: (entries: Entry[]) => void): void })();
    return new Promise<void>((done) =>
      top.readEntries((entries) => {
        const items = entries.map((entry) => ({ kind: 'file', webkitGetAsEntry: () => entry }));
        Object.assign(event, { dataTransfer: { types: ['Files'], items, files: [] } });
        area.dispatchEvent(event);
        done();
      }),
    );
  }, files);

test('a member makes, names, fills, moves and deletes folders', async () => {
  const page = await openFiles();
  // Its name can be typed at once, also while a slow line still makes it.
  await platform.next({ path: '/api/mailboxes/second/cloud/folders', delay: 500 });
  await page.getByRole('button', { name: 'New folder' }).click();
  await page.keyboard.type('Leases');
  const name = page.locator('.cloud-rename');
  await expect.poll(() => name.inputValue()).toBe('Leases');
  await name.fill('Договоры');
  await page.keyboard.press('Enter');
  const file = join(platform.dataFolder, 'report.final.txt');
  writeFileSync(file, 'The report');
  // Files go up into the folder that was opened, also while a slow line still brings it.
  await item(page, 'Договоры').waitFor();
  await platform.next({ path: '/api/mailboxes/second/cloud', method: 'GET', delay: 1000, count: 2 });
  await item(page, 'Договоры').click();
  await page.locator('#cloudUploadFiles').setInputFiles(file);
  await expect.poll(() => status(page).textContent()).toBe('report.final.txt uploaded.');
  // Light words stand on the dark ground of what is open, and in its field dark ones on light.
  await item(page, 'report.final.txt').click();
  await menu(page, 'report.final.txt', 'Rename');
  const selected = () =>
    page.locator('.cloud-rename').evaluate((field: HTMLInputElement) => field.value.slice(field.selectionStart!, field.selectionEnd!));
  expect(await selected()).toBe('report.final');
  const [ink, paper] = await page.locator('.cloud-rename').evaluate((field) => {
    const { color, backgroundColor } = getComputedStyle(field);
    return [color, backgroundColor];
  });
  expect(ink).not.toBe(paper);
  await page.keyboard.type('a/b');
  await page.keyboard.press('Enter');
  await page.getByText('A name cannot hold / or \\.').waitFor();
  await item(page, 'report.final.txt').waitFor();
  await expect.poll(() => page.evaluate(() => document.activeElement!.textContent)).toContain('report.final.txt');

  await item(page, 'report.final.txt').dragTo(page.locator('#cloudPath').getByText('DOROVarez'));
  await page.getByText('Moved to DOROVarez').waitFor();
  await page.locator('#cloudPath').getByText('DOROVarez').click();
  await item(page, 'report.final.txt').waitFor();

  // The next menu opens at the file, and leads back there.
  const openTags = async (): Promise<void> => {
    await item(page, 'report.final.txt').hover();
    await page.getByRole('button', { name: 'More for report.final.txt' }).click();
    await page.getByRole('menuitem', { name: 'Tags…' }).click();
  };
  for (const end of ['Escape', 'Enter']) {
    await openTags();
    await page.keyboard.press(end);
    expect(await page.evaluate(() => document.activeElement!.ariaLabel)).toBe('More for report.final.txt');
  }
  const tags = async (): Promise<string[]> => {
    await openTags();
    const ticked = await page.getByRole('menuitemcheckbox', { checked: true }).allTextContents();
    await page.keyboard.press('Escape');
    return ticked;
  };
  const leave = { Draft: () => page.keyboard.press('Tab'), 'Tower lease': () => page.locator('#cloudFoot').click() };
  for (const [tag, goOn] of Object.entries(leave)) {
    await openTags();
    await page.keyboard.type(tag);
    await goOn();
    await expect.poll(tags).toContain(tag);
  }

  page.on('dialog', (dialog) => void dialog.accept());
  await menu(page, 'Договоры', 'Delete');
  await page.getByText('Договоры deleted').waitFor();
  await expect.poll(() => page.locator('.cloud-item').count()).toBe(1);
});

test('a dropped folder comes whole, over a line that breaks, while another window renames it', async () => {
  const page = await openFiles('third@zunt.example');
  const base = '/api/mailboxes/third/cloud';
  // The answer to the first file is lost: it goes up again, and stays one.
  await platform.next({ path: `${base}/files`, method: 'PUT', drop: true });
  await platform.next({ path: `${base}/files`, method: 'PUT', delay: 1500, count: 2 });
  await dropFolder(page, { 'Photos/2024/a.jpg': 'a', 'Photos/2024/b.jpg': 'b', 'Photos/2024/c.jpg': 'c' });
  await expect.poll(() => status(page).textContent()).toMatch(/^Uploading 2 of 3 · b\.jpg…/);
  const headers = { Origin: platform.address };
  await page.context().request.post(`${base}/moves`, { data: { from: 'Photos', to: 'Pictures' }, headers });
  await expect.poll(() => status(page).textContent(), { timeout: 10_000 }).toBe('3 files uploaded.');
  await item(page, 'Pictures').click();
  await item(page, '2024').click();
  await expect.poll(() => page.locator('.cloud-column').last().locator('.start').allTextContents()).toEqual(['a.jpg', 'b.jpg', 'c.jpg']);

  // Deleted elsewhere, the folder gives way to the one above it.
  await page.context().request.delete(`${base}?path=Pictures%2F2024`, { headers });
  await page.locator('#cloudPath').getByText('2024').click();
  await expect.poll(() => page.locator('#cloudPath [aria-current]').textContent()).toBe('Pictures');
});

test('on a slow line what was renamed or deleted says so, and the next choice is not emptied with the last', async () => {
  const page = await openFiles('third@zunt.example');
  const base = '/api/mailboxes/third/cloud';
  const headers = { Origin: platform.address };
  for (const path of ['One', 'Two', 'Three']) await page.context().request.post(`${base}/folders`, { data: { path }, headers });
  await page.reload();
  await item(page, 'One').waitFor();
  const row = (name: string) => page.locator('.cloud-item', { has: page.locator('.start', { hasText: name }) });

  await platform.next({ path: `${base}/moves`, delay: 1500 });
  await menu(page, 'One', 'Rename');
  await page.keyboard.type('First');
  await page.keyboard.press('Enter');
  await page.locator('.cloud-rename:disabled').waitFor();
  await item(page, 'First').waitFor();
  await expect.poll(() => page.evaluate(() => document.activeElement!.textContent)).toContain('First');

  page.on('dialog', (dialog) => void dialog.accept());
  await platform.next({ path: base, method: 'DELETE', delay: 1500 });
  await page.getByRole('button', { name: 'Select', exact: true }).click();
  await item(page, 'First').click();
  await page.locator('[data-cloud-selection=delete]').click();
  await expect.poll(() => row('First').getAttribute('class')).toContain('is-leaving');
  await page.getByRole('button', { name: 'Select', exact: true }).click();
  await item(page, 'Two').click();
  await row('First').waitFor({ state: 'detached' });
  expect(await page.locator('#cloudSelected').textContent()).toBe('1 selected');
});

test('the second press of a double click opens nothing that has come to its place', async () => {
  const page = await platform.visit('second@zunt.example');
  const headers = { Origin: platform.address };
  for (const path of ['Outer', 'Outer/Inner'])
    await page.context().request.post('/api/mailboxes/second/cloud/folders', { data: { path }, headers });
  await page.addInitScript(() => localStorage.setItem('zunt-cloud-view', '{"view":"list"}'));
  await page.goto('/?embed=documents');
  await item(page, 'Outer').click();
  await item(page, 'Inner').waitFor();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await item(page, 'Inner').click();
  await expect.poll(() => page.locator('#cloudPath').textContent()).toBe('DOROVarezOuterInner');
});

test('on a phone one folder is shown at a time, and Back leads through them', async () => {
  const page = await openFiles('member@zunt.example', PHONE);
  await item(page, 'Harbour Tower').tap();
  await item(page, 'Plans').waitFor();
  expect(await item(page, 'Letters').isVisible()).toBe(false);
  await item(page, 'Photographs').tap();
  await item(page, 'East.jpg').tap();
  await page.locator('.zunt-attachment-viewer img').waitFor();
  await page.goBack();
  await page.locator('.zunt-attachment-viewer').waitFor({ state: 'detached' });
  await page.goBack();
  await item(page, 'Plans').waitFor();
  await page.getByRole('button', { name: 'Select', exact: true }).tap();
  await page.goBack();
  await page.getByRole('button', { name: 'Select', exact: true }).waitFor();
  await page.goBack();
  await item(page, 'Letters').waitFor();

  // In a panel, whose × lies over its page, that of a file has room below.
  await page.goto('/?app=1');
  await page.getByRole('button', { name: 'DOROVarez' }).tap();
  const panel = page.frameLocator('.room-window iframe');
  await panel.getByRole('button', { name: 'Shared' }).tap();
  await panel.locator('.document-picture').first().tap();
  const bar = (await page.locator('.room-window-bar').boundingBox())!;
  const preview = (await panel.locator('#filePreviewDialog').boundingBox())!;
  expect(preview.y).toBeGreaterThan(bar.y + bar.height);
});
