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
});

test.each([
  ['runs once its files are there, where the browser asks again', 1, 'runs'],
  ['says how to go on where it never does', 2, 'Load the page again'],
])('a feature that was lost on a good line %s', async (_, failures, said) => {
  vi.stubGlobal('fetch', async () => new Response(''));
  let left = failures;
  const load = async (): Promise<string> => {
    if (left-- > 0) throw new TypeError('Importing a module script failed.');
    return 'runs';
  };
  expect(await loadPatiently(['assets/lost.js'], load).catch(String)).toContain(said);
});
