import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';
import { firstWayIn } from './first-administrator.ts';

test('without example data the first administrator comes in by the newest link, once, and can let others in', async () => {
  const { platform, visitor } = testPlatform({ EXAMPLE_DATA: 'no', ADMINISTRATOR: 'Root@zunt.example' });
  const tokens = [firstWayIn(platform), firstWayIn(platform)].map((link) => link.split('=')[1]);
  const admin = visitor();
  const open = (token?: string) => admin.post('/auth/activation', { token });
  expect((await open(tokens[0])).status).toBe(401);
  const password = 'first garden 1';
  const { token } = (await open(tokens[1])).body.changePassword;
  expect((await admin.post('/auth/sign-in/change-password', { token, password, passwordRepeat: password })).status).toBe(200);
  expect([(await open(tokens[1])).status, firstWayIn(platform)]).toEqual([401, '']);
  expect((await visitor().signIn('root@zunt.example', password)).status).toBe(200);
  const { profiles, revisions } = (await admin.get('/admin/api/config')).body;
  expect(Object.keys(profiles)).toHaveLength(1);
  const profile = { displayName: 'Lena', senderAddress: 'lena@zunt.example', enabled: true, authorizedUsers: [] };
  const write = { profile, revision: revisions.profiles, password: 'quiet river 42' };
  expect((await admin.post('/admin/api/profiles/lena-1', write, {}, 'PUT')).status).toBe(200);
});
