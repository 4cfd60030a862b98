import { expect, test } from 'vitest';
import { rows, run } from '../base/data/database.ts';
import { PASSWORD, testPlatform, type Visitor } from '../platform.fixture.ts';

const { platform, visitor, signedIn } = testPlatform();

const isIn = async (person: Visitor): Promise<boolean> => (await person.get('/auth/passwords')).status === 200;
const twice = (password: string) => ({ password, passwordRepeat: password });

test('a new password signs out the other devices, and keeps this one, also when the answer was lost', async () => {
  const [here, there] = [await signedIn('member@zunt.example'), await signedIn('member@zunt.example')];
  const change = (currentPassword: string, more = twice('seven quiet boats')) =>
    here.post('/auth/passwords/sign-in', { currentPassword, ...more });
  expect((await change('guess')).status).toBe(403);
  expect((await change(PASSWORD, { password: 'seven quiet boats', passwordRepeat: 'Seven quiet boats' })).status).toBe(400);
  expect((await change(PASSWORD, twice('7 chars'))).status).toBe(400);
  expect(await isIn(there)).toBe(true);
  const copied = new Map(here.cookies);
  expect((await change(PASSWORD)).body.signIn.addresses).toEqual(['member@zunt.example', 'anna.berg@zuvedizuz.example']);
  // The answer never came, and neither did its cookies.
  for (const [name, value] of copied) here.cookies.set(name, value);
  expect([await isIn(here), (await change('guess', twice('eight loud boats'))).status]).toEqual([false, 403]);
  expect((await change(PASSWORD)).status).toBe(200);
  expect([await isIn(here), await isIn(there)]).toEqual([true, false]);
  const copy = visitor();
  for (const [name, value] of copied) copy.cookies.set(name, value);
  const again = copy.post('/auth/passwords/sign-in', { currentPassword: 'seven quiet boats', ...twice('seven quiet boats') });
  expect([await isIn(copy), (await again).status, (await copy.post('/auth/recognised')).status]).toEqual([false, 401, 401]);
  expect((await there.post('/auth/recognised')).status).toBe(401);
  expect((await here.post('/auth/recognised')).status).toBe(200);
  expect((await there.signIn('member@zunt.example')).status).toBe(401);
});

test('the administration stays open beside it, and the browser is told of messages as before', async () => {
  const pavel = await signedIn('admin@zunt.example');
  const subscription = { endpoint: 'https://fcm.googleapis.com/x', keys: { p256dh: 'a', auth: 'b' } };
  await pavel.post('/api/message-alerts/devices', { profile: 'admin', subscription });
  const change = await pavel.post('/auth/passwords/sign-in', { currentPassword: PASSWORD, ...twice('seven quiet boats') });
  expect([change.status, (await pavel.get('/admin/api/passwords')).status, await isIn(pavel)]).toEqual([200, 200, true]);
  expect(rows(platform.database, 'select mailbox from alert_devices')).toEqual([{ mailbox: 'admin' }]);
  // So is a known device that lets its person in by itself, once the session is over.
  run(platform.database, 'update sessions set began_at = 0');
  expect((await pavel.post('/auth/recognised')).status).toBe(200);
  expect(rows(platform.database, 'select person from alert_devices join sessions on token = session and began_at > 0')).toHaveLength(1);
  await pavel.post('/auth/passwords/sign-in', { currentPassword: 'seven quiet boats', ...twice(PASSWORD) });
});

test('a linked address takes a password that opens it, from its own people', async () => {
  const anna = await signedIn('member@zunt.example', 'seven quiet boats');
  const { linked } = (await anna.get('/auth/passwords')).body;
  const [outside] = linked;
  const inHouse = linked.find((address: { inHouse: boolean }) => address.inHouse);
  const change = (person: Visitor, id: string, password: string) => person.post('/auth/passwords/linked', { id, ...twice(password) });
  expect((await change(anna, outside.id, 'wrong')).status).toBe(400);
  expect((await change(anna, outside.id, 'x')).status).toBe(200);
  expect((await change(anna, inHouse.id, 'x')).status).toBe(400);
  expect((await change(await signedIn('second@zunt.example'), outside.id, 'x')).status).toBe(404);
});

test('who was given a password chooses an own one before anything else', async () => {
  const admin = await signedIn('admin@zunt.example');
  const jonas = await signedIn('second@zunt.example');
  const { password } = (await admin.post('/admin/api/passwords/generate')).body;
  expect((await jonas.post('/admin/api/passwords', { email: 'second@zunt.example', ...twice(password) })).status).toBe(401);
  const set = await admin.post('/admin/api/passwords', { email: 'second@zunt.example', ...twice(password), mustChange: true });
  expect(set.body).toEqual({ email: 'second@zunt.example', isOwn: false, mustChange: true, secondStepTurnedOff: false });
  expect(await isIn(jonas)).toBe(false);

  const { token } = (await jonas.signIn('second@zunt.example', password)).body.changePassword;
  const thief = visitor();
  const stolen = (await thief.signIn('second@zunt.example', password)).body.changePassword.token;
  expect(await isIn(jonas)).toBe(false);
  const choose = (chosen: string, who = jonas, of = token) => who.post('/auth/sign-in/change-password', { token: of, ...twice(chosen) });
  expect((await choose(password)).status).toBe(400);
  const passwords = ['mountain lake 9', 'another one 1'];
  const answers = await Promise.all([choose(passwords[0]!), choose(passwords[1]!, thief, stolen)]);
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 401]);
  expect([await isIn(jonas), await isIn(thief)].sort()).toEqual([false, true]);
  const kept = passwords[answers.findIndex(({ status }) => status === 200)]!;
  expect((await visitor().signIn('second@zunt.example', kept)).body.redirect).toBe('/?app=1');
});

test('an administrator who sets their own password like a colleague’s goes on where they are, and nowhere else', async () => {
  const [here, there] = [await signedIn('admin@zunt.example'), await signedIn('admin@zunt.example')];
  const set = (password: string) =>
    here.post('/admin/api/passwords', { email: 'admin@zunt.example', ...twice(password), mustChange: true });
  expect((await set('seven quiet boats')).body).toMatchObject({ isOwn: true, mustChange: false });
  expect([await isIn(here), await isIn(there)]).toEqual([true, false]);
  expect((await set(PASSWORD)).status).toBe(200);
});

test('a lost phone is locked, told to clear itself before anybody signs in there, and its password opens nothing', async () => {
  const admin = await signedIn('admin@zunt.example');
  const phone = await signedIn('third@zunt.example');
  const other = await signedIn('seller@zunt.example');
  const lost = await admin.post('/admin/api/passwords/lost-phone', { email: 'third@zunt.example', turnOffSecondStep: true });
  expect(lost.body).toEqual({ email: 'third@zunt.example', devicesLocked: 1, secondStepTurnedOff: false, linkSent: false });
  const cleared = async (device: Visitor) => (await device.post('/auth/locked-out')).body.cleared;
  expect([await cleared(phone), await cleared(phone), await cleared(other)]).toEqual([true, true, false]);
  expect((await phone.signIn('third@zunt.example')).status).toBe(401);
  const visit = async () => /<!-- page (\w+)/.exec((await phone.get('/register', { Accept: 'text/html' })).body)?.[1];
  expect([(await phone.signIn('seller@zunt.example')).status, await visit()]).toEqual([409, 'locked']);
  await phone.post('/auth/device-cleared');
  expect([(await phone.signIn('seller@zunt.example')).status, await cleared(phone), await visit()]).toEqual([200, false, 'register']);
  const { accounts } = (await admin.get('/admin/api/passwords')).body;
  expect(accounts.find(({ email }: { email: string }) => email === 'third@zunt.example').blocked).toBe(true);
});

test('a phone is locked also where the password was blocked before, and a colleague’s computer with an old sign-in of theirs is not', async () => {
  const admin = await signedIn('admin@zunt.example');
  run(platform.database, "update people set is_admin = 1 where id = 'new'");
  const [phone, colleagues] = [await signedIn('new@zunt.example'), await signedIn('new@zunt.example')];
  await colleagues.signIn('seller@zunt.example');
  for (const what of ['compromised', 'lost-phone'])
    await admin.post(`/admin/api/passwords/${what}`, { email: 'new@zunt.example', turnOffSecondStep: false });
  const cleared = async (device: Visitor) => (await device.post('/auth/locked-out')).body.cleared;
  expect([await cleared(phone), await cleared(colleagues)]).toEqual([true, false]);
});
