import { expect, test, vi } from 'vitest';
import { OWNER_HEADER } from '#page/rules/page-owner.ts';
import { row, run } from './base/data/database.ts';
import { personById } from './base/people/sessions.ts';
import { addCompany } from './companies/store.ts';
import { newListing } from './exchange/listings.ts';
import { ORIGIN, PASSWORD, testPlatform, type Visitor } from './platform.fixture.ts';

const { app, platform, visitor, signedIn } = testPlatform();

test.each(['https://elsewhere.example', ''])('a write from %j is refused before it does anything', async (Origin) => {
  const { status, headers } = await visitor().post('/auth/sign-in', { email: 'member@zunt.example', password: PASSWORD }, { Origin });
  expect([status, headers.getSetCookie()]).toEqual([403, []]);
});

test('a write over HTTP/2, which names the site in no Host header, is taken', async () => {
  const body = JSON.stringify({ email: 'member@zunt.example', password: PASSWORD });
  expect((await app.request(`${ORIGIN}/auth/sign-in`, { method: 'POST', headers: { Origin: ORIGIN }, body })).status).toBe(200);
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

test.each([
  ['member=second', {}, 412],
  ['member=member', {}, 200],
  ['', {}, 200],
  ['member=second&admin=admin', { 'X-Zunt-Session': 'admin' }, 200],
  ['member=member&admin=second', { 'X-Zunt-Session': 'admin' }, 412],
])('a write from the page of %j with the session %j gets %d', async (owner, session, expected) => {
  const both = await signedIn('member@zunt.example');
  await both.post('/auth/sign-in', { email: 'admin@zunt.example', password: PASSWORD }, { 'X-Zunt-Session': 'admin' });
  const { status, headers } = await both.post('/auth/security/biometric/options', {}, { ...session, [OWNER_HEADER]: owner });
  expect([status, headers.get(OWNER_HEADER)]).toEqual([expected, 'X-Zunt-Session' in session ? 'admin=admin' : 'member=member']);
});

test('only members send much, and nothing is read of what others send them', async () => {
  const much = { password: 'é'.repeat(100_000) };
  const member = await signedIn('member@zunt.example');
  const answers = await Promise.all([visitor().post('/auth/sign-in', much), member.post('/api/mail/blocklist', much)]);
  expect(answers.map(({ status }) => status)).toEqual([413, 403]);

  const pull = vi.fn((body: ReadableStreamDefaultController) => body.enqueue(new Uint8Array(1000)));
  const body = new ReadableStream({ pull }, { highWaterMark: 0 });
  const headers = { Origin: ORIGIN };
  const refused = await app.request(`${ORIGIN}/api/mail/blocklist`, { method: 'POST', body, headers, duplex: 'half' } as RequestInit);
  expect([refused.status, pull.mock.calls.length]).toEqual([401, 0]);
});

test('a page for members leads guests to the sign-in and back, and one for administrators asks who else you are', async () => {
  const member = await signedIn('member@zunt.example');
  const open = async (who: Visitor, path: string) => (await who.get(path, { Accept: 'text/html' })).headers.get('Location');
  expect([await open(visitor(), '/office?a=1'), await open(member, '/office'), await open(member, '/admin')]).toEqual([
    '/register?next=%2Foffice%3Fa%3D1#login',
    null,
    '/register?another=1&next=%2Fadmin#login',
  ]);
  // Sellers have their products there.
  expect(await open(await signedIn('seller@zunt.example'), '/admin?page=products')).toBe(null);
});

test.each([[true], [7], [[]], [[null]], [{ length: 1 }], ['text\0']])('no route fails at a body that holds %j everywhere', async (odd) => {
  const anyField = new Proxy({}, { getOwnPropertyDescriptor: () => ({ value: odd, configurable: true }), get: () => odd });
  const parse = JSON.parse;
  const parsing = vi.spyOn(JSON, 'parse').mockImplementation((text) => (text === 'odd' ? anyField : parse(text)));
  const admin = await signedIn('admin@zunt.example');
  // Their own, so that the request is read and not only its address.
  const { database } = platform;
  const data = { issuer: 'Odd', currency: 'EUR', shares: '100', nominal: '1.00' };
  const own: Record<string, string> = {
    '/corporate/:id': `/corporate/${addCompany(database, 'admin', { data, formation: { zone: '' } })}`,
    '/listings/:id': `/listings/${newListing(database, personById(database, 'admin')!, { kind: 'bond' })}`,
    '/shop-editor/:shop': '/shop-editor/elena-rossi',
  };
  run(database, `insert or ignore into shop_keepers values ('elena-rossi', 'admin')`);
  const addressOf = (path: string): string =>
    Object.entries(own)
      .reduce((address, [named, known]) => address.replace(named, known), path)
      .replace(/:\w+/g, 'member');
  const writes = app.routes.filter(({ method }) => !['ALL', 'GET'].includes(method));
  const failed: string[] = [];
  for (const { method, path } of writes.toSorted((one, other) => Number(one.path.includes('out')) - Number(other.path.includes('out')))) {
    const { status } = await admin.post(addressOf(path), 'odd', {}, method);
    if (status >= 500) failed.push(`${method} ${path}`);
  }
  parsing.mockRestore();
  expect(failed).toEqual([]);
});

test.each(['x%0d%0a', '1e999'])('no address fails with %j in it, also where nothing answers', async (odd) => {
  const admin = await signedIn('admin@zunt.example');
  const failing = vi.spyOn(console, 'error').mockReturnValue();
  for (const path of new Set(app.routes.map((route) => route.path))) {
    const address = path.replace(/:\w+|\*/g, odd);
    // Some answers wait until something happens.
    await Promise.race([admin.get(address), new Promise((resolve) => setTimeout(resolve, 200))]);
    await admin.post(address, {}, {}, 'PATCH');
  }
  const failed = failing.mock.calls.map(([request]) => request);
  failing.mockRestore();
  expect(failed).toEqual([]);
});

test('a value that the database cannot hold is refused before the driver ends the server at it', () => {
  const ask = (value: unknown) => row(platform.database, 'select ? as kept', value as string);
  for (const odd of [true, undefined, Number.NaN, ['a'], {}]) expect(() => ask(odd)).toThrow('The database takes');
  expect(ask('a\0b')).toEqual({ kept: 'a\uFFFDb' });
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
  expect([page.status, page.body]).toEqual([404, expect.stringContaining('<title>Nothing here</title>')]);
  expect(await visitor().get('/nothing')).toMatchObject({ status: 404, body: { error: 'There is nothing at this address.' } });
  expect([(await visitor().post('/auth/sign-in', '{')).status, (await visitor().post('/auth/sign-in', null)).status]).toEqual([400, 401]);
});

test('a foreign page that opened one of ours has no hold of it, but the window of an invitation is found again', async () => {
  const policy = async (path: string) => (await visitor().get(path, { Accept: 'text/html' })).headers.get('Cross-Origin-Opener-Policy');
  expect([await policy('/register'), await policy('/window-loading')]).toEqual(['same-origin-allow-popups', null]);
});
