import { createHash } from 'node:crypto';
import { TOTP } from 'otpauth';
import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';
import { inviteWorkstation, takeBankEntry } from './workstations.ts';

const { platform, visitor } = testPlatform();

test('the bank desk opens from the approved device alone, to its administrator, with a code that works once', async () => {
  const token = inviteWorkstation(platform, { label: 'Front desk', deviceName: 'Windows PC', recipient: 'admin' });
  const [desk, other, member] = [visitor(), visitor(), visitor()];
  expect((await desk.post('/bank/workstations/invite/context', { token })).status).toBe(401);
  await member.signIn('member@zunt.example');
  expect((await member.post('/bank/workstations/invite/redeem', { token })).status).toBe(403);
  for (const device of [desk, other]) await device.signIn('admin@zunt.example');

  const codeChallenge = createHash('sha256').update('verifier').digest('base64url');
  const connection = { state: 'kept', codeChallenge };
  expect((await desk.post('/bank/workstations/connect/context', connection)).status).toBe(403);
  expect((await desk.post('/bank/workstations/invite/context', { token })).body).toMatchObject({
    recipient: 'Pavel Novák',
    state: 'invited',
  });
  const redeem = (device: typeof desk) => device.post('/bank/workstations/invite/redeem', { token });
  expect([(await redeem(desk)).body.state, (await redeem(desk)).status, (await redeem(other)).status]).toEqual(['redeemed', 200, 409]);
  expect((await other.post('/bank/workstations/connect/context', connection)).status).toBe(403);

  const { secret } = (await desk.post('/auth/security/authenticator/start')).body;
  const { backupCodes } = (await desk.post('/auth/security/authenticator/confirm', { code: new TOTP({ secret }).generate() })).body;
  expect((await desk.post('/bank/workstations/connect/context', connection)).body).toMatchObject({
    label: 'Front desk',
    authenticator: true,
  });
  expect((await desk.post('/bank/workstations/connect', { ...connection })).status).toBe(403);
  const { redirectUrl } = (await desk.post('/bank/workstations/connect', { ...connection, code: backupCodes[0] })).body;
  const { origin, pathname, searchParams } = new URL(redirectUrl);
  expect([origin, pathname, searchParams.get('state')]).toEqual(['http://bank.localhost:8080', '/access/complete', 'kept']);
  const code = searchParams.get('code')!;
  expect(takeBankEntry(platform, code, 'another challenge')).toBeUndefined();
  expect(takeBankEntry(platform, code, codeChallenge)).toMatchObject({ person: 'admin', label: 'Front desk' });
  expect(takeBankEntry(platform, code, codeChallenge)).toBeUndefined();
});
