import { expect, test, vi } from 'vitest';
import { loadPatiently, noteLostLine } from './bring-files.ts';

test('a feature loads at once on a good line, and only with all its files after a loss', async () => {
  const done: string[] = [];
  let isLost = true;
  vi.stubGlobal('fetch', async (address: string) => {
    done.push(address);
    if (isLost) {
      isLost = false;
      throw new TypeError('Failed to fetch');
    }
    return new Response('');
  });
  const open = () => loadPatiently(['assets/feature.js'], async () => done.push('runs'));
  await open();
  expect(done.splice(0)).toEqual(['runs']);
  noteLostLine();
  await open();
  expect(done.splice(0)).toEqual(['/assets/feature.js', '/assets/feature.js', 'runs']);
  // What has come once stays.
  await open();
  expect(done).toEqual(['runs']);
  // The browser runs no script that it has lost before, though the file is there now.
  await expect(loadPatiently(['assets/feature.js'], () => Promise.reject(new TypeError('Failed to fetch')))).rejects.toThrow(
    'Load the page again',
  );
});
