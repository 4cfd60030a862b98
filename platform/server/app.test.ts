import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createApp } from './app.ts';
import { readSettings } from './settings.ts';
import type { Site } from './site.ts';
import { openPlatform } from './start.ts';

const site: Site = {
  markup: async () => '<title>{{title}}</title>',
  fixed: async (_, kind) => `/assets/window.${kind}`,
  file: async () => undefined,
};
const app = createApp(openPlatform(readSettings({ DATA_DIR: mkdtempSync(join(tmpdir(), 'zunt-')) }), site));
const ORIGIN = 'http://localhost:8080';

const post = (path: string, body: unknown, headers: Record<string, string> = { Origin: ORIGIN }) =>
  app.request(`${ORIGIN}${path}`, { method: 'POST', body: JSON.stringify(body), headers: { Host: 'localhost:8080', ...headers } });
const signIn = async (email: string) =>
  (await post('/auth/sign-in', { email, password: 'lantern harbour 7' })).headers
    .getSetCookie()
    .map((cookie) => cookie.split(';')[0])
    .join('; ');

test.each([
  ['another site', { Origin: 'https://elsewhere.example' }],
  ['nobody', {}],
])('a write from %s is refused before it does anything', async (_, headers) => {
  expect(
    (await post('/auth/sign-in', { email: 'member@zunt.example', password: 'lantern harbour 7' }, headers as Record<string, string>))
      .status,
  ).toBe(403);
});

test('answers are for those who are signed in, and each session for its own routes', async () => {
  const get = (path: string, Cookie = '', more = {}) => app.request(`${ORIGIN}${path}`, { headers: { Cookie, ...more } });
  const member = await signIn('member@zunt.example');
  const admin = await signIn('admin@zunt.example');
  const statuses = await Promise.all([
    get('/api/mailboxes'),
    get('/api/mailboxes', member),
    get('/api/mail?profile=second', member),
    get('/admin/api/client-errors', member),
    get('/admin/api/client-errors', admin),
    get('/api/mailboxes', member, { 'X-Zunt-Session': 'admin' }),
  ]);
  expect(statuses.map(({ status }) => status)).toEqual([401, 200, 403, 401, 200, 401]);
});

test('one address serves a script and a sheet, told apart by what the browser accepts', async () => {
  const ask = async (Accept: string) => (await app.request(`${ORIGIN}/public-app-window`, { headers: { Accept } })).headers.get('Location');
  expect([await ask('*/*'), await ask('text/css,*/*;q=0.1')]).toEqual(['/assets/window.script', '/assets/window.sheet']);
});

test('an unknown path and a broken body are told in JSON, and people get a page', async () => {
  const page = await app.request(`${ORIGIN}/nothing`, { headers: { Accept: 'text/html,*/*;q=0.8' } });
  expect([page.status, await page.text()]).toEqual([404, '<title>Nothing here</title>']);
  const unknown = await app.request(`${ORIGIN}/nothing`);
  const broken = await app.request(`${ORIGIN}/auth/sign-in`, {
    method: 'POST',
    body: '{',
    headers: { Host: 'localhost:8080', Origin: ORIGIN },
  });
  expect([unknown.status, await unknown.json(), broken.status]).toEqual([404, { error: 'There is nothing at this address.' }, 400]);
});
