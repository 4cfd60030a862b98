import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn, visitor } = testPlatform();
const admin = await signedIn('admin@zunt.example');
const config = async () => (await admin.get('/admin/api/config')).body;
const put = async (id: string, profile: object, more: object = {}) =>
  admin.post(`/admin/api/profiles/${id}`, { profile, revision: (await config()).revisions.profiles, ...more }, {}, 'PUT');

test('a colleague gets a mailbox, signs in to it, and loses it again', async () => {
  const id = (await admin.post('/admin/api/organization-codes')).body.code.toLowerCase();
  const password = 'quiet river 42';
  const senderAddress = 'lena.huber@zunt.example';
  const profile = {
    displayName: 'Lena Huber',
    senderAddress,
    enabled: true,
    cloudGB: '5',
    authorizedUsers: [senderAddress, 'second@zunt.example'],
  };
  expect((await put(id, { ...profile, senderAddress: 'member@zunt.example' }, { password })).status).toBe(409);
  expect((await put(id, { ...profile, authorizedUsers: ['stranger@elsewhere.example'] }, { password })).status).toBe(400);
  expect((await put(id, { ...profile, recoveryEmail: senderAddress }, { password })).body.field).toBe('profile.recoveryEmail');
  const { body } = await put(id, profile, { password });
  expect(body.profiles[id]).toMatchObject({ cloudGB: 5, authorizedUsers: [senderAddress, 'second@zunt.example'] });
  expect(JSON.stringify(body)).not.toContain(password);
  // The answer was lost, and the page sends the same again.
  expect((await put(id, profile, { password, revision: body.revisions.profiles - 1 })).status).toBe(200);
  expect((await put(id, { ...profile, displayName: 'Late' }, { revision: body.revisions.profiles - 1 })).status).toBe(409);
  expect((await visitor().signIn(senderAddress, password)).status).toBe(200);
  const jonas = await signedIn('second@zunt.example');
  const ids = async () => (await jonas.get('/api/mailboxes')).body.mailboxes.map((one: { id: string }) => one.id);
  expect(await ids()).toContain(id);
  // The room that it was given is the room that its folders have.
  expect((await jonas.get(`/api/mailboxes/${id}/cloud`)).body.limitBytes).toBe(5_000_000_000);
  const film = { 'Content-Type': 'video/quicktime', 'Content-Length': '5000000001' };
  expect((await jonas.post(`/api/mailboxes/${id}/cloud/files?name=Film.mov`, new Blob(['x']), film, 'PUT')).status).toBe(507);

  // Blocked, it gets no mail; switched on again, nothing is left of the block.
  const mail = { to: senderAddress, from: { name: 'A', address: 'a@elsewhere.example' }, subject: 'Hello', text: 'Hello' };
  expect((await put(id, { ...profile, enabled: false })).status).toBe(400);
  const blocked = (await put(id, { ...profile, enabled: false, blockedReason: 'Left' })).body.profiles[id];
  expect(blocked).toMatchObject({ enabled: false, blockedReason: 'Left', blockedBy: 'Pavel Novák' });
  expect((await visitor().post('/demo/mail', mail)).body.refused).toEqual([senderAddress]);
  const told = async (to: string) => {
    const written = { profile: 'second', to, subject: 'Hello', body: 'Hello', confirmation_phrase: 'SEND MAIL' };
    return (await jonas.post('/api/mail/send', written)).body.error;
  };
  expect(await told(senderAddress)).toBe(`${senderAddress} takes no mail.`);
  expect(await told('nobody@zunt.example')).toBe('There is no mailbox nobody@zunt.example.');
  expect((await put(id, { ...profile, blockedReason: 'Left' })).body.profiles[id]).toMatchObject({ blockedReason: '', blockedAt: '' });
  expect((await visitor().post('/demo/mail', mail)).body.delivered).toEqual([senderAddress]);

  const contacts = [{ name: 'Boss', teamMemberId: `directory:${id}` }];
  await jonas.post('/api/contacts/import', { profile: 'second', contacts, allowConsent: true, asNew: true, requestId: '' });
  const book = async () => JSON.stringify((await jonas.get('/api/contacts?profile=second')).body);
  expect(await book()).toContain(`"teamMemberId":"directory:${id}"`);
  const { revision = (await config()).revisions.profiles } = {};
  expect((await admin.post('/admin/api/profiles/admin', { revision }, {}, 'DELETE')).status).toBe(403);
  expect((await admin.post(`/admin/api/profiles/${id}`, { revision }, {}, 'DELETE')).status).toBe(200);
  expect(await ids()).not.toContain(id);
  expect(await book()).not.toContain(id);
});

test('the link into a mailbox lets its owner choose a password, once', async () => {
  const path = '/admin/api/profiles/third/invitation';
  expect((await admin.get(path)).body.activation.status).toBe('active');
  expect((await admin.post(path, {})).status).toBe(409);
  const { activation, portalAccounts } = (await admin.post(path, { reset: true, deliverTo: 'member@zunt.example' })).body;
  expect(activation).toMatchObject({ status: 'invited', emailedTo: ['member@zunt.example'] });
  expect(portalAccounts.third.status).toBe('invited');
  expect((await visitor().signIn('third@zunt.example')).status).toBe(401);
  // Whoever empties the address sends it nowhere; where none is named it goes to the one that is kept.
  const sentTo = async (more: object) => (await admin.post(path, { existing: true, ...more })).body.activation.emailedTo;
  const { profiles } = await config();
  await put('third', { ...profiles.third, recoveryEmail: 'second@zunt.example' });
  expect([await sentTo({ deliverTo: '' }), await sentTo({})]).toEqual([[], ['second@zunt.example']]);
  // Nobody would find it there.
  expect(await sentTo({ deliverTo: 'third@zunt.example' })).toEqual([]);
  // Sent again, it is the same.
  expect((await admin.post(path, { existing: true })).body.activation.activationUrl).toBe(activation.activationUrl);

  const token = activation.activationUrl.split('=')[1];
  const marta = visitor();
  const open = () => marta.post('/auth/activation', { token });
  await open();
  const change = { token: (await open()).body.changePassword.token, password: 'orange kite 5', passwordRepeat: 'orange kite 5' };
  expect((await marta.post('/auth/sign-in/change-password', change)).body.redirect).toBe('/?app=1');
  expect((await open()).status).toBe(401);
  expect((await visitor().post('/auth/activation', { token: 'x' })).status).toBe(401);
});

test('members administer nobody', async () => {
  const jonas = await signedIn('second@zunt.example');
  expect((await jonas.get('/admin/api/config')).status).toBe(401);
  expect((await jonas.post('/admin/api/profiles/member', {}, {}, 'DELETE')).status).toBe(401);
});

test('the administrator of an organisation looks after its mailboxes, and comes to nothing else', async () => {
  // Elena administers the atelier, to which Marta belongs as well. Anna is of another organisation, Pavel administers the platform.
  const elena = await signedIn('seller@zunt.example');
  const own = async () => (await elena.get('/admin/api/config')).body;
  const { profiles, organizations, portalAccounts, revisions } = await own();
  expect([profiles, portalAccounts].map((all) => Object.keys(all).sort())).toEqual([
    ['seller', 'third'],
    ['seller', 'third'],
  ]);
  expect(Object.keys(organizations)).toEqual(['atelier']);

  const write = async (id: string, profile: object, more: object = {}) =>
    elena.post(`/admin/api/profiles/${id}`, { profile, revision: (await own()).revisions.profiles, ...more }, {}, 'PUT');
  const link = (id: string) => `/api/mailboxes/${id}/external-accounts`;
  const invitation = (id: string) => `/admin/api/profiles/${id}/invitation`;
  const outside = { ...(await config()).profiles.member, organizationId: 'atelier' };
  const joined = [...profiles.third.authorizedUsers, 'member@zunt.example'];
  const attempts: [what: string, status: number, attempt: () => Promise<{ status: number }>][] = [
    ['take over another organisation’s mailbox', 403, () => write('member', outside)],
    ['block the platform’s administrator', 403, () => write('admin', { ...outside, enabled: false, blockedReason: 'x' })],
    ['delete another organisation’s mailbox', 403, () => elena.post('/admin/api/profiles/second', { revision: 1 }, {}, 'DELETE')],
    ['read the way into another’s mailbox', 403, () => elena.get(invitation('member'))],
    ['make a way into the administrator’s mailbox', 403, () => elena.post(invitation('admin'), { reset: true })],
    ['read another’s linked addresses', 403, () => elena.get(link('member'))],
    ['link an address to another’s mailbox', 403, () => elena.post(link('member'), { email: 'a.b@zunt.example' })],
    ['speak for the house', 403, () => elena.post(link('third'), { email: 'postmaster@zunt.example' })],
    ['take the address of somebody new', 409, () => elena.post(link('third'), { email: 'new@zunt.example' })],
    ['let somebody of outside in', 403, () => write('third', { ...profiles.third, authorizedUsers: joined })],
    ['read everybody’s passwords', 401, () => elena.get('/admin/api/passwords')],
    ['set a password', 401, () => elena.post('/admin/api/passwords', { email: 'third@zunt.example' })],
    ['use the administration’s session', 401, () => elena.get('/admin/api/config', { 'X-Zunt-Session': 'admin' })],
    ['link an address in her organisation', 200, () => elena.post(link('third'), { email: 'marta@zunt.example' })],
    ['read the way into a colleague’s mailbox', 200, () => elena.get(invitation('third'))],
  ];
  for (const [what, status, attempt] of attempts) expect([what, (await attempt()).status]).toEqual([what, status]);
  expect((await config()).revisions).toEqual(revisions);

  // What only the platform's administrators decide stays as it was, whatever is sent.
  const raised = { organizationId: 'zunt', teamIds: ['sales'], productAdmin: true, cloudGB: 900 };
  const { organizationId, teamIds, productAdmin, cloudGB } = profiles.third;
  expect((await write('third', { ...profiles.third, ...raised, phone: '+43 1 2' })).body.profiles.third).toMatchObject({
    ...{ organizationId, teamIds, productAdmin, cloudGB },
    phone: '+43 1 2',
  });
  const made = { ...raised, displayName: 'Nina', senderAddress: 'nina@zunt.example', enabled: true, authorizedUsers: [] };
  expect((await write('nina-1', made, { password: 'quiet river 42' })).body.profiles['nina-1']).toMatchObject({
    ...{ organizationId: 'atelier', teamIds: [], productAdmin: false, cloudGB: 2 },
  });

  // Who makes a way in for a colleague can take it, and stand in their bank account. So it is for people who never signed in alone.
  const sent = (await elena.post(invitation('third'), { existing: true })).body.activation;
  expect([sent.status, sent.activationUrl]).toEqual(['active', expect.not.stringContaining('#')]);
  const ways: [what: string, attempt: () => Promise<{ status: number }>][] = [
    ['a new QR code', () => elena.post(invitation('third'), { reset: true })],
    ['a password', () => write('third', profiles.third, { password: 'quiet river 42' })],
    ['another recovery address', () => write('third', { ...profiles.third, recoveryEmail: 'elena@elsewhere.example' })],
  ];
  const refusedWays = async () => {
    for (const [what, attempt] of ways) expect([what, (await attempt()).status]).toEqual([what, 403]);
  };
  await refusedWays();
  // The platform's administrator resets Marta's password: the code that is out is hers alone.
  expect((await admin.post(invitation('third'), { reset: true })).status).toBe(200);
  await refusedWays();
  expect((await elena.get(invitation('third'))).status).toBe(403);
  expect((await elena.post(invitation('third'), { existing: true })).status).toBe(403);

  const readBy = async (id: string, person: string) => {
    const { profiles: all } = await config();
    await put(id, { ...all[id], authorizedUsers: [...all[id].authorizedUsers, person] });
  };
  expect((await elena.post(invitation('nina-1'), {})).status).toBe(200);
  await readBy('second', 'nina@zunt.example');
  expect((await elena.get(invitation('nina-1'))).status).toBe(403);
});

test('an address stays with its organisation and with whoever signs in with it, also when its mailbox is gone', async () => {
  const elena = await signedIn('seller@zunt.example');
  const revision = async () => (await elena.get('/admin/api/config')).body.revisions.profiles;
  const write = async (who: typeof elena, id: string, address: string, organizationId: string) => {
    const profile = { displayName: 'Lena Huber', senderAddress: address, enabled: true, organizationId, authorizedUsers: [] };
    return who.post(`/admin/api/profiles/${id}`, { profile, revision: await revision(), password: 'quiet river 42' }, {}, 'PUT');
  };
  const lost = ['lena.atelier@zunt.example', 'orders.atelier@zunt.example'] as const;
  expect((await write(elena, 'lena-1', lost[0], 'atelier')).status).toBe(200);
  expect((await elena.post('/api/mailboxes/lena-1/external-accounts', { email: lost[1] })).status).toBe(200);
  const lena = visitor();
  const { token } = (await lena.signIn(lost[0], 'quiet river 42')).body.changePassword;
  const own = { password: 'orange kite 5', passwordRepeat: 'orange kite 5' };
  expect((await lena.post('/auth/sign-in/change-password', { token, ...own })).status).toBe(200);
  expect((await elena.post('/admin/api/profiles/lena-1', { revision: await revision() }, {}, 'DELETE')).status).toBe(200);

  for (const [place, address] of lost.entries()) {
    expect((await write(admin, `other-${place}`, address, 'partner')).status).toBe(409);
    // Anna's mailbox is of another organisation.
    expect((await admin.post('/api/mailboxes/member/external-accounts', { email: address })).status).toBe(409);
  }
  const free = (address: string) => elena.get(`/admin/api/address-available?address=${address}`);
  expect((await free(lost[0])).body).toMatchObject({ available: true, reason: expect.stringContaining('Lena Huber') });
  expect((await elena.post('/api/mailboxes/third/external-accounts', { email: lost[0] })).status).toBe(409);
  expect((await elena.post('/api/mailboxes/third/external-accounts', { email: lost[1] })).status).toBe(200);
  // Lena gets it back, and the password that the administrator typed is not hers.
  expect((await write(elena, 'lena-2', lost[0], 'atelier')).status).toBe(200);
  expect((await visitor().signIn(lost[0], 'quiet river 42')).status).toBe(401);
  expect((await lena.get('/api/mailboxes')).body.mailboxes).toMatchObject([{ id: 'lena-2' }]);
});
