import { expect, test } from 'vitest';
import { PASSWORD, testPlatform } from './platform.fixture.ts';

const { visitor, signedIn } = testPlatform();

test.each(['https://elsewhere.example', ''])('a write from %j is refused before it does anything', async (Origin) => {
  const { status, headers } = await visitor().post('/auth/sign-in', { email: 'member@zunt.example', password: PASSWORD }, { Origin });
  expect([status, headers.getSetCookie()]).toEqual([403, []]);
});

test('answers are for those who are signed in, and each session for its own routes', async () => {
  const member = await signedIn('member@zunt.example');
  const admin = await signedIn('admin@zunt.example');
  const answers = await Promise.all([
    visitor().get('/api/mailboxes'),
    member.get('/api/mailboxes'),
    member.get('/api/mail?profile=second'),
    member.get('/admin/api/client-errors'),
    admin.get('/admin/api/client-errors'),
    member.get('/api/mailboxes', { 'X-Zunt-Session': 'admin' }),
  ]);
  expect(answers.map(({ status }) => status)).toEqual([401, 200, 403, 401, 200, 401]);
});

test('only members send much', async () => {
  const much = { password: 'é'.repeat(100_000) };
  const member = await signedIn('member@zunt.example');
  const answers = await Promise.all([visitor().post('/auth/sign-in', much), member.post('/api/mail/blocklist', much)]);
  expect(answers.map(({ status }) => status)).toEqual([413, 403]);
});

test('one address serves a script and a sheet, told apart by what the browser accepts', async () => {
  const ask = async (Accept: string) => (await visitor().get('/public-app-window', { Accept })).headers.get('Location');
  expect([await ask('*/*'), await ask('text/css,*/*;q=0.1')]).toEqual(['/assets/window.script', '/assets/window.sheet']);
});

test('a page is sent again only when it has changed', async () => {
  const first = await visitor().get('/register');
  const again = await visitor().get('/register', { 'If-None-Match': first.headers.get('ETag')! });
  expect([first.status, again.status, again.body]).toEqual([200, 304, '']);
});

test('an unknown path and a broken body are told in JSON, and people get a page', async () => {
  const page = await visitor().get('/nothing', { Accept: 'text/html,*/*;q=0.8' });
  expect([page.status, page.body]).toEqual([404, '<title>Nothing here</title>']);
  expect(await visitor().get('/nothing')).toMatchObject({ status: 404, body: { error: 'There is nothing at this address.' } });
  expect([(await visitor().post('/auth/sign-in', '{')).status, (await visitor().post('/auth/sign-in', null)).status]).toEqual([400, 401]);
});
