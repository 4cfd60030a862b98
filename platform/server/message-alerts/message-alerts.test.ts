import { createECDH, randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn } = testPlatform();

function device(name: string) {
  const keys = createECDH('prime256v1');
  const p256dh = keys.generateKeys('base64url');
  return { endpoint: `https://fcm.googleapis.com/fcm/send/${name}`, keys: { p256dh, auth: randomBytes(16).toString('base64url') } };
}

test('a chat message reaches the devices of those it is for, until they sign out', async () => {
  const told: { address: string; body: Buffer; headers: Record<string, string> }[] = [];
  let status = 201;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, { body, headers } = {}) => {
    told.push({ address: String(address), body: Buffer.from(body as Uint8Array), headers: headers as Record<string, string> });
    return new Response(null, { status });
  });
  const [anna, jonas] = [await signedIn('member@zunt.example'), await signedIn('second@zunt.example')];
  const key = (await jonas.get('/api/message-alerts/key')).body.publicKey;
  expect(Buffer.from(key, 'base64url')).toHaveLength(65);
  expect((await anna.get('/api/message-alerts/key')).body.publicKey).toBe(key);

  const register = (visitor: typeof anna, profile: string, subscription: object) =>
    visitor.post('/api/message-alerts/devices', { profile, subscription });
  expect((await register(jonas, 'second', device('phone'))).status).toBe(200);
  expect((await register(jonas, 'member', device('phone'))).status).toBe(403);
  expect((await register(jonas, 'second', { ...device('x'), endpoint: 'https://localhost/hook' })).status).toBe(400);

  const write = (body: string) => anna.post('/api/messages', { profile: 'member', target: 'direct:second', body });
  await write('At noon?');
  await vi.waitFor(() => expect(told).toHaveLength(1));
  expect(told[0]).toMatchObject({ address: 'https://fcm.googleapis.com/fcm/send/phone' });
  expect(told[0]!.headers['Content-Encoding']).toBe('aes128gcm');
  expect(told[0]!.body.includes('noon')).toBe(false);

  // Whatever comes into a chat: a call, an invitation, something passed on.
  const target = 'direct:second';
  await anna.post('/api/office-calls', { profile: 'member', target });
  const invitee = { profileId: 'second' };
  await anna.post('/api/meeting-invitations', { profile: 'member', invitee, startsAt: '2031-01-01T10:00Z', channel: 'message' });
  const { messages } = (await anna.get('/api/messages?profile=member&target=direct:third')).body;
  const { status: passedOn } = await anna.post(`/api/messages/${messages[0].id}/forward`, {
    profile: 'member',
    target,
    from: 'direct:third',
  });
  expect(passedOn).toBe(200);
  await vi.waitFor(() => expect(told).toHaveLength(4));

  // The push service forgot the device.
  status = 410;
  await write('Or at one?');
  await vi.waitFor(() => expect(told).toHaveLength(5));
  await new Promise((resolve) => setTimeout(resolve, 20));
  await write('Hello?');
  expect(told).toHaveLength(5);

  status = 201;
  await register(jonas, 'second', device('tablet'));
  await jonas.post('/auth/sign-out', {});
  await write('Where are you?');
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(told).toHaveLength(5);
});
