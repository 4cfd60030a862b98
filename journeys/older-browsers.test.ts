import { expect, test } from 'vitest';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();

/** What the oldest browsers that are supported lack and newer ones have. */
const withoutNews = (): void => {
  // The driver can run it again in the same page, which would take away what the page has put in place since.
  if ('withoutNews' in globalThis) return;
  Object.assign(globalThis, { withoutNews: true });
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([][Symbol.iterator]())) as object;
  const missing: [object, string[]][] = [
    [
      globalThis,
      ['Iterator', 'Temporal', 'navigation', 'cookieStore', 'requestIdleCallback', 'cancelIdleCallback', 'scheduler', 'CloseWatcher'],
    ],
    [iterators, ['map', 'filter', 'take', 'drop', 'flatMap', 'reduce', 'toArray', 'forEach', 'some', 'every', 'find']],
    [URL, ['parse']],
    [Promise, ['try']],
    [RegExp, ['escape']],
    [Error, ['isError']],
    [Math, ['sumPrecise', 'f16round']],
    [Map.prototype, ['getOrInsert', 'getOrInsertComputed']],
    [WeakMap.prototype, ['getOrInsert', 'getOrInsertComputed']],
    [Uint8Array, ['fromBase64', 'fromHex']],
    [Uint8Array.prototype, ['toBase64', 'toHex', 'setFromBase64', 'setFromHex']],
    [Response.prototype, ['bytes']],
    [Blob.prototype, ['bytes']],
    [ReadableStream.prototype, ['values', Symbol.asyncIterator as unknown as string]],
    ...(globalThis.Element
      ? ([
          [Element.prototype, ['moveBefore', 'setHTML']],
          [Document.prototype, ['startViewTransition']],
        ] as [object, string[]][])
      : []),
  ];
  for (const [owner, names] of missing) for (const name of names) Reflect.deleteProperty(owner, name);
};

test('the main page and a PDF open in browsers of two and a half years ago', async () => {
  const page = await platform.visit('member@zunt.example');
  const complaints: string[] = [];
  page.on('pageerror', ({ message }) => complaints.push(message));
  await page.addInitScript(withoutNews);
  // The worker that reads PDFs is a page of its own in this.
  await page.route('**/pdf.worker*', async (route) => {
    const answer = await route.fetch();
    await route.fulfill({ response: answer, body: `(${withoutNews})();${await answer.text()}` });
  });
  await page.goto('/');
  await page.locator('.message-card', { hasText: 'Schlüssel' }).first().click();
  await page.getByRole('button', { name: 'Schlüsselübergabe.pdf' }).click();
  const form = page.getByRole('dialog', { name: 'Schlüsselübergabe.pdf' });
  // Drawn, and soon a picture of itself.
  await form.getByRole('img', { name: 'Page 1 of' }).waitFor();
  await form.locator('.textLayer span').first().waitFor();
  expect(complaints).toEqual([]);
});
