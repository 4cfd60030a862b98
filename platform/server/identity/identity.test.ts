import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { run } from '../base/data/database.ts';
import { PASSWORD, testPlatform, type Visitor } from '../platform.fixture.ts';

const DAY = 24 * 3600_000;
const { platform, visitor, signedIn } = testPlatform();

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T09:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const later = (milliseconds: number): void => void vi.setSystemTime(Date.now() + milliseconds);

test('a known device lets its person in without typing, until the password is due', async () => {
  const anna = visitor();
  expect(await anna.signIn(' Member@zunt.example ')).toMatchObject({ status: 200, body: { redirect: '/?app=1', name: 'Anna Berg' } });
  expect((await anna.get('/api/mailboxes')).status).toBe(200);
  later(31 * DAY);
  expect((await anna.get('/api/mailboxes')).status).toBe(401);
  expect(await anna.post('/auth/recognised')).toMatchObject({ status: 200, body: { name: 'Anna Berg' } });
  expect((await anna.get('/api/mailboxes')).status).toBe(200);
  later(60 * DAY);
  expect(await anna.post('/auth/recognised')).toMatchObject({ status: 401, body: { passwordDue: true } });
  expect((await visitor().post('/auth/recognised')).status).toBe(401);
});

test('who signs out after the session ended by itself is forgotten too', async () => {
  const shared = await signedIn('member@zunt.example');
  later(31 * DAY);
  await shared.post('/auth/sign-out');
  expect((await shared.post('/auth/recognised')).status).toBe(401);
});

test('who had a device before, and kept its cookies, is not let in with the next person', async () => {
  const shared = visitor();
  await shared.signIn('second@zunt.example');
  const copy = visitor();
  for (const [name, value] of shared.cookies) copy.cookies.set(name, value);
  await shared.signIn('member@zunt.example');
  expect((await copy.post('/auth/recognised')).status).toBe(401);
  expect((await shared.post('/auth/recognised')).body.name).toBe('Anna Berg');
});

test.each([
  ['signs out', (device: Visitor) => device.post('/auth/sign-out')],
  ['makes way for the next person', (device: Visitor) => device.signIn('member@zunt.example')],
])('an administrator who %s has left the administration too, until the password is typed', async (_, leave) => {
  const device = visitor();
  await device.signIn('admin@zunt.example');
  await leave(device);
  expect((await device.get('/admin/api/client-errors')).status).toBe(401);
  expect((await device.post('/auth/recognised', {}, { 'X-Zunt-Session': 'admin' })).status).toBe(401);
  expect((await device.post('/auth/recognised')).body.name).not.toBe('Pavel Novák');
});

test('an administrator signs in beside the member who is there already', async () => {
  const shared = visitor();
  await shared.signIn('member@zunt.example');
  const admin = { 'X-Zunt-Session': 'admin' };
  const typed = { email: 'admin@zunt.example', password: 'lantern harbour 7' };
  expect((await shared.post('/auth/sign-in', typed, admin)).body.redirect).toBe('/admin');
  expect((await shared.get('/api/mailboxes')).body.identity.id).toBe('member');
  expect((await shared.get('/api/mailboxes', admin)).body.identity.id).toBe('admin');
  await shared.post('/auth/sign-out');
  expect((await shared.get('/admin/api/client-errors')).status).toBe(200);
});

test('wrong passwords from elsewhere lock nobody out of a device of their own, and pass', async () => {
  const own = visitor();
  await own.signIn('third@zunt.example');
  const tries = await Promise.all(Array.from({ length: 12 }, () => visitor().signIn('third@zunt.example', 'guess')));
  expect(tries.map(({ status }) => status).sort()).toEqual([...Array(10).fill(401), 429, 429]);
  expect(await visitor().signIn('third@zunt.example')).toMatchObject({
    status: 429,
    body: { error: 'There were several wrong tries. Please wait 15 minutes, then try again.' },
  });
  expect((await own.signIn('third@zunt.example')).status).toBe(200);
  expect((await visitor().signIn('second@zunt.example')).status).toBe(200);
  later(15 * 60_000);
  expect((await visitor().signIn('third@zunt.example')).status).toBe(200);
});

test('a stranger who guesses keeps nobody out of a new device elsewhere, nor out of an own one after a reset', async () => {
  const email = 'new@zunt.example';
  const from = (address: string) => ({ 'X-Forwarded-For': address });
  const signIn = async (address: string, password = PASSWORD, who = visitor()) =>
    (await who.post('/auth/sign-in', { email, password }, from(address))).status;
  const own = await signedIn(email);
  // One household can change its address within an IPv6 network as often as it likes.
  for (let index = 1; index <= 10; index++) expect(await signIn(`2001:db8:0:7::${index}`, 'guess')).toBe(401);
  expect(await signIn('2001:db8:0:7:ffff::1', 'guess')).toBe(429);
  expect(await signIn('2001:db8:0:8::1')).toBe(200);

  for (const network of ['192.0.2.1', '192.0.2.2']) for (let index = 0; index < 10; index++) await signIn(network, 'guess');
  expect(await signIn('192.0.2.3')).toBe(429);
  const given = { email, password: 'given by Pavel', passwordRepeat: 'given by Pavel', mustChange: false };
  await (await signedIn('admin@zunt.example')).post('/admin/api/passwords', given);
  expect(await signIn('192.0.2.3', given.password)).toBe(200);
  for (const network of ['192.0.2.1', '192.0.2.2', '192.0.2.3']) for (let index = 0; index < 10; index++) await signIn(network, 'guess');
  expect(await signIn('192.0.2.4', given.password)).toBe(429);
  expect(await signIn('192.0.2.4', given.password, own)).toBe(200);
});

test('a device that tries many addresses has to wait, and so has a network, wherever its cookies are', async () => {
  /** As if everything that was tried once had been tried a hundred times. */
  const goOn = () => run(platform.database, 'update guesses set wrong = 100');
  const guesser = visitor();
  await guesser.signIn('somebody@zunt.example', 'guess');
  goOn();
  expect((await guesser.signIn('second@zunt.example')).status).toBe(429);
  const from = (address: string) => ({ 'X-Forwarded-For': `10.0.0.1, ${address}` });
  await visitor().post('/auth/sign-in', { email: 'other@zunt.example' }, from('198.51.100.7'));
  goOn();
  const typed = { email: 'second@zunt.example', password: 'lantern harbour 7' };
  expect((await visitor().post('/auth/sign-in', typed, from('198.51.100.7'))).status).toBe(429);
  expect((await visitor().post('/auth/sign-in', typed, from('198.51.100.8'))).status).toBe(200);
});

test('another site signs nobody in, and sends nobody away after signing in', async () => {
  const anna = visitor();
  const typed = { email: 'member@zunt.example', password: 'lantern harbour 7' };
  expect((await anna.post('/auth/sign-in', typed, { Origin: 'https://elsewhere.example' })).status).toBe(403);
  expect((await anna.get('/register?only=1&next=%2F%2Felsewhere.example')).status).toBe(302);
  expect((await anna.get('/register?next=%2Foffice')).status).toBe(200);
});

test('a blocked password lets nobody in', async () => {
  run(platform.database, "update people set password_state = 'blocked' where id = 'seller'");
  expect((await visitor().signIn('seller@zunt.example')).status).toBe(401);
});

test('a browser gives back the cookie of its session, or hears that it does not', async () => {
  const [keeps, refuses] = [visitor(), visitor()];
  const ask = async (browser: typeof keeps) => (await browser.post('/auth/cookies')).body.isKept;
  expect([await ask(keeps), await ask(keeps)]).toEqual([false, true]);
  await ask(refuses);
  refuses.cookies.clear();
  expect(await ask(refuses)).toBe(false);
  expect((await keeps.get('/api/mailboxes')).status).toBe(401);
});
