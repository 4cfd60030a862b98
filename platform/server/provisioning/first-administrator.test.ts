import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';
import { wayIn } from './first-administrator.ts';

test('without example data the first administrator comes in by the newest link, once, and can let others in', async () => {
  const { platform, visitor } = testPlatform({ EXAMPLE_DATA: 'no', MEMBER_DOMAIN: 'zunt.example', ADMINISTRATOR: 'Root@zunt.example' });
  const tokens = [wayIn(platform), wayIn(platform)].map((link) => link?.path.split('=')[1]);
  const admin = visitor();
  const open = (token?: string) => admin.post('/auth/activation', { token });
  expect((await open(tokens[0])).status).toBe(401);
  const password = 'first garden 1';
  const { token } = (await open(tokens[1])).body.changePassword;
  expect((await admin.post('/auth/sign-in/change-password', { token, password, passwordRepeat: password })).status).toBe(200);
  expect([(await open(tokens[1])).status, wayIn(platform)]).toEqual([401, undefined]);
  expect((await visitor().signIn('root@zunt.example', password)).status).toBe(200);
  const { profiles, revisions } = (await admin.get('/admin/api/config')).body;
  expect(Object.keys(profiles)).toHaveLength(1);
  const profile = { displayName: 'Lena', senderAddress: 'lena@zunt.example', enabled: true, authorizedUsers: [] };
  const write = { profile, revision: revisions.profiles, password: 'quiet river 42' };
  expect((await admin.post('/admin/api/profiles/lena-1', write, {}, 'PUT')).status).toBe(200);
});

test('a setting lets somebody in who can no longer come in by themselves, as often as it is given anew', async () => {
  const { platform, visitor } = testPlatform({ EXAMPLE_DATA: 'no' });
  const { settings } = platform;
  const choose = async (path: string | undefined, password: string) => {
    const somebody = visitor();
    const { token } = (await somebody.post('/auth/activation', { token: path!.split('=')[1] })).body.changePassword;
    await somebody.post('/auth/sign-in/change-password', { token, password, passwordRepeat: password });
    return somebody;
  };
  const first = wayIn(platform)!;
  expect(first.address).toBe('admin@zuvedizuz.example');
  const admin = await choose(first.path, 'first garden 1');
  // Nobody could let them in again.
  for (const way of ['compromised', 'lost-phone'])
    expect((await admin.post(`/admin/api/passwords/${way}`, { email: first.address, turnOffSecondStep: true })).status).toBe(409);
  const start = (administrator: string) => {
    settings.administrator = administrator;
    return wayIn(platform);
  };
  expect(start(first.address)?.address).toBe(first.address);
  expect((await visitor().signIn(first.address, 'first garden 1')).status).toBe(401);
  await choose(start(first.address)?.path, 'second garden 2');
  expect([start(first.address), start(first.address), start('')]).toEqual([undefined, undefined, undefined]);
  const other = await choose(start('lena@zuvedizuz.example')?.path, 'third garden 3');
  expect((await other.get('/admin/api/passwords')).status).toBe(200);
  expect((await other.post('/admin/api/passwords/compromised', { email: first.address })).status).toBe(200);
});

test('a house names its organisations and who administers them', async () => {
  const organisations = 'Atelier Rossi: elena@zunt.example; Werkstatt Süd';
  const { platform, visitor } = testPlatform({ EXAMPLE_DATA: 'no', MEMBER_DOMAIN: 'zunt.example', ORGANISATIONS: organisations });
  const admin = visitor();
  const { token } = (await admin.post('/auth/activation', { token: wayIn(platform)!.path.split('=')[1] })).body.changePassword;
  await admin.post('/auth/sign-in/change-password', { token, password: 'first garden 1', passwordRepeat: 'first garden 1' });
  const { organizations, revisions, domains, teams } = (await admin.get('/admin/api/config')).body;
  expect(organizations).toEqual({ atelier: { name: 'Atelier Rossi' }, 'werkstatt-sud': { name: 'Werkstatt Süd' } });
  // Nothing of the examples is offered.
  expect([Object.keys(domains), teams]).toEqual([['zunt.example'], {}]);
  const faces = { profile: (await admin.get('/api/mailboxes')).body.mailboxes[0].id, keys: ['a', 'b', 'c'].map((id) => `contact:${id}`) };
  expect((await admin.post('/api/contact-faces/mount', faces)).body.faces).toEqual({});
  const profile = {
    displayName: 'Elena',
    senderAddress: 'elena@zunt.example',
    enabled: true,
    authorizedUsers: [],
    organizationId: 'atelier',
    signature: { name: 'Elena' },
  };
  await admin.post('/admin/api/profiles/elena-1', { profile, revision: revisions.profiles, password: 'quiet river 42' }, {}, 'PUT');
  const elena = visitor();
  const chosen = (await elena.signIn('elena@zunt.example', 'quiet river 42')).body.changePassword.token;
  await elena.post('/auth/sign-in/change-password', { token: chosen, password: 'my own 12345', passwordRepeat: 'my own 12345' });
  const { identity, mailboxes } = (await elena.get('/api/mailboxes')).body;
  expect([identity.isOrgAdmin, mailboxes[0].signature.websiteLines]).toEqual([true, []]);
  platform.settings.organisations = 'ZUNT';
  expect((await admin.get('/admin/api/config')).body.organizations).toEqual({ atelier: { name: 'Atelier Rossi' }, zunt: { name: 'ZUNT' } });
});
