import { TOTP } from 'otpauth';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ORIGIN, testPlatform, type Visitor } from '../platform.fixture.ts';
import { testAuthenticator } from './authenticator.fixture.ts';

const { visitor, signedIn } = testPlatform();

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T09:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const later = (milliseconds: number): void => void vi.setSystemTime(Date.now() + milliseconds);
const codeOf = (secret: string): string => new TOTP({ secret }).generate();

async function addPasskey(person: Visitor) {
  const device = testAuthenticator(ORIGIN);
  const { body } = await person.post('/auth/security/biometric/options');
  const passkey = { token: body.token, credential: device.create(body), label: 'Mac' };
  // The client repeats a change whose answer was lost.
  for (const _ of ['sent', 'repeated']) {
    const added = await person.post('/auth/security/biometric', passkey);
    expect(added.status).toBe(200);
    expect(added.body.biometrics.filter(({ id }: { id: string }) => id === passkey.credential.id)).toMatchObject([{ label: 'Mac' }]);
  }
  return device;
}
const stepOf = async (person: Visitor, email: string): Promise<{ token: string }> => (await person.signIn(email)).body.secondStep;

test('each code of the authenticator app, and each backup code, lets in once', async () => {
  const anna = await signedIn('member@zunt.example');
  const { secret } = (await anna.post('/auth/security/authenticator/start')).body;
  expect((await anna.post('/auth/security/authenticator/confirm', { code: '000000' })).status).toBe(403);
  expect((await anna.get('/auth/security')).body.authenticator).toBe(false);
  const { backupCodes } = (await anna.post('/auth/security/authenticator/confirm', { code: codeOf(secret) })).body;
  expect((await anna.post('/auth/security/authenticator/start')).status).toBe(409);

  const elsewhere = visitor();
  const { secondStep } = (await elsewhere.signIn('member@zunt.example')).body;
  expect(secondStep).toMatchObject({ authenticator: true, biometric: false });
  const { token } = secondStep;
  expect((await elsewhere.get('/api/mailboxes')).status).toBe(401);
  const enter = (code: string, step = token) => elsewhere.post('/auth/sign-in/second-step', { token: step, code });
  expect((await enter(codeOf(secret))).body.error).toBe('This code was already used. Please wait for the next one.');
  later(30_000);
  const code = codeOf(secret);
  expect(await enter(`${code.slice(0, 3)} ${code.slice(3)}`)).toMatchObject({ status: 200, body: { redirect: '/?app=1' } });
  expect((await elsewhere.get('/api/mailboxes')).status).toBe(200);

  const again = await stepOf(elsewhere, 'member@zunt.example');
  expect((await enter(code, again.token)).status).toBe(403);
  expect((await enter(backupCodes[3].toUpperCase(), again.token)).status).toBe(200);
  // The browser repeats a request whose answer was lost.
  expect((await enter(backupCodes[3].toUpperCase(), again.token)).status).toBe(200);
  expect((await enter(backupCodes[4], again.token)).status).toBe(401);
  expect((await enter(backupCodes[3], (await stepOf(elsewhere, 'member@zunt.example')).token)).status).toBe(403);
  expect((await anna.get('/auth/security')).body.backupCodesLeft).toBe(9);

  // Once the session is over, the known device asks for it too.
  const session = [...anna.cookies].find(([name]) => name.endsWith('-member'))!;
  expect((await anna.post('/auth/recognised')).body.redirect).toBe('/?app=1');
  anna.cookies.delete(session[0]);
  expect((await anna.post('/auth/recognised')).body.secondStep.authenticator).toBe(true);
  anna.cookies.set(...session);
  expect((await anna.post('/auth/security/authenticator/remove', { code: 'abcde-fghjk' })).status).toBe(403);
  expect((await anna.post('/auth/security/authenticator/remove', { code: backupCodes[0] })).body.authenticator).toBe(false);
});

test('a used second step lets nobody else in, and nobody again once its session is in use or was left', async () => {
  const anna = await signedIn('member@zunt.example');
  const { secret } = (await anna.post('/auth/security/authenticator/start')).body;
  const { backupCodes } = (await anna.post('/auth/security/authenticator/confirm', { code: codeOf(secret) })).body;
  const device = visitor();
  async function enter(code: string) {
    const step = { token: (await stepOf(device, 'member@zunt.example')).token, code };
    const use = async (who = device) => (await who.post('/auth/sign-in/second-step', step)).status;
    expect([await use(visitor()), await use()]).toEqual([401, 200]);
    return use;
  }
  const first = await enter(backupCodes[0]);
  expect([await first(visitor()), await first()]).toEqual([401, 200]);
  expect((await device.get('/api/mailboxes')).status).toBe(200);
  expect(await first()).toBe(401);

  const second = await enter(backupCodes[1]);
  await device.post('/auth/sign-out');
  expect(await second()).toBe(401);
  await anna.post('/auth/security/authenticator/remove', { code: backupCodes[2] });
});

test('codes cannot be guessed, and a sign-in does not wait for ever', async () => {
  const marta = await signedIn('third@zunt.example');
  const { secret } = (await marta.post('/auth/security/authenticator/start')).body;
  await marta.post('/auth/security/authenticator/confirm', { code: codeOf(secret) });
  const guesser = visitor();
  const { token } = await stepOf(guesser, 'third@zunt.example');
  const tries = [];
  for (let index = 0; index < 11; index++) tries.push(await guesser.post('/auth/sign-in/second-step', { token, code: `x${index}` }));
  expect(tries.map(({ status }) => status)).toEqual([...Array(10).fill(403), 429]);
  later(15 * 60_000);
  expect((await guesser.post('/auth/sign-in/second-step', { token, code: codeOf(secret) })).status).toBe(401);
});

test('a passkey answers its own challenge, once, for its own person', async () => {
  const jonas = await signedIn('second@zunt.example');
  const device = await addPasskey(jonas);
  const { token } = await stepOf(jonas, 'second@zunt.example');
  const ask = async () => (await jonas.post('/auth/sign-in/biometric/options', { token })).body;
  const enter = (challengeToken: string, credential: unknown) =>
    jonas.post('/auth/sign-in/biometric', { token, challengeToken, credential });

  const challenge = await ask();
  expect((await enter(challenge.token, testAuthenticator(ORIGIN).confirm(challenge))).status).toBe(403);
  expect((await enter(challenge.token, device.confirm(challenge))).status).toBe(403);
  const fresh = await ask();
  expect((await enter(fresh.token, device.confirm(challenge))).status).toBe(403);
  const last = await ask();
  expect(await enter(last.token, device.confirm(last))).toMatchObject({ status: 200, body: { name: 'Jonas Weber' } });
});

test('the last second step goes with a passkey’s word only, any other with the session', async () => {
  const pavel = await signedIn('admin@zunt.example');
  const remove = async (body: object, who = pavel) => {
    const { status, body: answer } = await who.post('/auth/security/biometric/remove', body);
    return [status, answer.biometrics?.length];
  };
  const [device] = [await addPasskey(pavel), await addPasskey(pavel)];
  const [{ id: last }, { id: first }] = (await pavel.get('/auth/security')).body.biometrics;
  await remove({ id: first }, await signedIn('seller@zunt.example'));
  expect(await remove({ id: first })).toEqual([200, 1]);
  expect(await remove({ id: last })).toEqual([403, undefined]);
  const confirmed = async (authenticator: typeof device) => {
    const challenge = (await pavel.post('/auth/security/biometric/remove/options')).body;
    return { id: last, token: challenge.token, credential: authenticator.confirm(challenge) };
  };
  expect(await remove(await confirmed(testAuthenticator(ORIGIN)))).toEqual([403, undefined]);
  const removal = await confirmed(device);
  expect(await remove(removal)).toEqual([200, 0]);
  // The client repeats a change whose answer was lost.
  expect(await remove(removal)).toEqual([200, 0]);
});

test('a phone confirms a sign-in within two minutes, and only the one it was shown', async () => {
  const elena = await signedIn('seller@zunt.example');
  const phone = await addPasskey(elena);
  const desk = visitor();
  const { token } = await stepOf(desk, 'seller@zunt.example');
  const newCode = async () => (await desk.post('/auth/sign-in/phone', { token })).body;
  const status = (id: string) => desk.post('/auth/sign-in/phone/status', { token, id });

  const late = await newCode();
  expect(late.link).toBe(`${ORIGIN}/phone-step#${late.id}`);
  expect((await desk.get(`/auth/sign-in/phone/qr?c=${late.id}`)).body).toContain('<svg');
  const stranger = visitor();
  const asked = (await stranger.post('/auth/phone-step/options', { id: late.id })).body;
  later(2 * 60_000);
  expect((await stranger.post('/auth/phone-step', { id: late.id, token: asked.token, credential: phone.confirm(asked) })).status).toBe(401);
  expect(await status(late.id)).toMatchObject({ status: 401, body: { error: 'This code has expired.' } });

  const { id } = await newCode();
  expect((await status(id)).body).toEqual({ waiting: true });
  const challenge = (await stranger.post('/auth/phone-step/options', { id })).body;
  expect(challenge).toMatchObject({ name: 'Elena Rossi', device: 'another device' });
  const other = (await newCode()).id;
  const credential = phone.confirm(challenge);
  expect((await stranger.post('/auth/phone-step', { id: other, token: challenge.token, credential })).status).toBe(403);
  expect((await stranger.post('/auth/phone-step', { id, token: challenge.token, credential })).status).toBe(200);
  expect((await stranger.get('/api/mailboxes')).status).toBe(401);
  expect((await status(other)).body).toEqual({ waiting: true });
  expect(await status(id)).toMatchObject({ status: 200, body: { redirect: '/?app=1' } });
  expect((await desk.get('/api/mailboxes')).status).toBe(200);
});

test('passkeys made for another address of the site say so', async () => {
  const aiko = await signedIn('new@zunt.example');
  await addPasskey(aiko);
  const { token } = await stepOf(aiko, 'new@zunt.example');
  const from = (origin: string) => aiko.post('/auth/sign-in/biometric/options', { token }, { Origin: origin, Host: new URL(origin).host });
  expect((await from('https://zunt.example')).body.error).toBe('Face ID or fingerprint is not set up for this address.');
  expect((await from('http://127.0.0.1:8080')).body.error).toBe('Face ID or fingerprint is not available on this address.');
});
