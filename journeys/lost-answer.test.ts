import Database from 'libsql';
import { expect, test } from 'vitest';
import { PASSWORD, startPlatform } from './platform.ts';

const platform = await startPlatform();

test('a request whose answer is lost was carried out once, failed for the client, and is answered when it is repeated', async () => {
  const page = await platform.visit();
  await page.goto('/register');
  const send = () =>
    page.evaluate(
      async (password) =>
        fetch('/auth/sign-in', { method: 'POST', body: JSON.stringify({ email: 'member@zunt.example', password }) }).then(
          ({ status }) => status,
          () => 'no answer',
        ),
      PASSWORD,
    );
  const sessions = () => {
    const database = new Database(`${platform.dataFolder}/platform.db`, { readonly: true });
    const { count } = database.prepare('select count(*) as count from sessions').get() as { count: number };
    database.close();
    return count;
  };
  await platform.next({ path: '/auth/sign-in', drop: true });
  expect([await send(), sessions()]).toEqual(['no answer', 1]);
  expect([await send(), sessions()]).toEqual([200, 2]);
});

test('the next requests of a path can be refused, as often as was asked', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/register');
  await platform.next({ path: '/api/mailboxes', count: 2, status: 503, body: { error: 'Busy.' } });
  const ask = () => page.evaluate(async () => (await fetch('/api/mailboxes')).status);
  expect([await ask(), await ask(), await ask()]).toEqual([503, 503, 200]);
});
