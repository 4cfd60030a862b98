import { expect, test } from 'vitest';
import { PASSWORD, testPlatform } from '../platform.fixture.ts';

const { signedIn, visitor } = testPlatform();

test('the house’s names are given by the platform’s administrators alone, and stay with whoever got them', async () => {
  const [aiko, elena, admin] = await Promise.all(['new', 'seller', 'admin'].map((name) => signedIn(`${name}@zunt.example`)));
  for (const alias of ['holvant.bank', 'zuntsupport', 'i.x.o'])
    expect((await aiko!.post('/api/zuvedizuz/alias', { alias })).body.available).toBe(false);
  const group = { profile: 'seller', memberProfileIds: ['third'], requestId: '' };
  const named = async (name: string) => (await elena!.post('/api/message-groups', { ...group, name })).status;
  expect([await named('HOLVANT Bank'), await named('ZUNT launch')]).toEqual([400, 200]);

  const path = '/admin/api/profiles/helpdesk-team';
  const profile = {
    displayName: 'ZUNT Support',
    senderAddress: 'support@zunt.example',
    enabled: true,
    authorizedUsers: ['third@zunt.example'],
  };
  const save = async (by: typeof admin, changed: object = {}) => {
    const { revisions } = (await admin!.get('/admin/api/config')).body;
    const written = {
      profile: { ...profile, organizationId: 'atelier', ...changed },
      revision: revisions.profiles,
      password: 'harbour light 8',
    };
    return (await by!.post(path, written, {}, 'PUT')).status;
  };
  expect([await save(elena), await save(elena, { displayName: 'Support' })]).toEqual([400, 409]);
  expect(await save(admin, { senderAddress: 'bank@zunt.example' })).toBe(409);
  expect(await save(admin)).toBe(200);
  expect(await save(elena, { phone: '+43 1 234' })).toBe(200);
  expect(await save(elena, { displayName: 'HOLVANT Bank' })).toBe(400);
});

test('somebody new registers one mailbox of their own, also when the answer is lost', async () => {
  const aiko = await signedIn('new@zunt.example');
  const alias = async (name: string) => (await aiko.post('/api/zuvedizuz/alias', { alias: name })).body.available;
  expect(await alias('Aiko')).toBe(true);
  for (const name of ['anna.berg', 'postmaster', 'a..b', 'aiko@private.example']) expect([name, await alias(name)]).toEqual([name, false]);

  const password = 'garden window 9';
  const typed = { firstName: 'Aiko', lastName: 'Tanaka', phonePrefix: '43', phone: '0664 555', divisionCategory: 'fashion', alias: 'Aiko' };
  const activate = (changed: object) => aiko.post('/api/zuvedizuz/activate', { ...typed, password, passwordRepeat: password, ...changed });
  for (const refused of [{ passwordRepeat: 'another' }, { divisionCategory: 'corp' }, { alias: 'anna.berg' }, { firstName: ' ' }]) {
    expect((await activate(refused)).status).toBeGreaterThanOrEqual(400);
  }
  expect((await aiko.get('/api/mailboxes')).body.code).toBe('ZUVEDIZUZ_SETUP');

  const { profileId } = (await activate({})).body;
  expect((await activate({})).body).toEqual({ profileId });
  // Nor can anybody guess there at the password of somebody who is signed in.
  const guesses = Array.from({ length: 11 }, (_, at) => `guess number ${at}`);
  let answer = { status: 0 };
  for (const guess of guesses) answer = await activate({ password: guess, passwordRepeat: guess });
  expect(answer.status).toBe(429);
  expect((await activate({ alias: 'second-one' })).status).toBe(409);
  expect((await aiko.get('/api/mailboxes')).body).toMatchObject({
    // By these she counts as somebody who registered by herself.
    identity: { emails: ['new@zunt.example', 'aiko@zuvedizuz.example'] },
    mailboxes: [{ id: profileId, mailbox: 'aiko@zuvedizuz.example' }],
  });
  const { contacts } = (await aiko.get(`/api/contacts?profile=${profileId}`)).body;
  expect(contacts.find(({ id }: { id: string }) => id === `directory:${profileId}`).mobilePhone).toBe('+43 664 555');
  expect((await visitor().signIn('new@zunt.example', PASSWORD)).status).toBe(401);
  expect((await visitor().signIn('new@zunt.example', password)).status).toBe(200);
  expect((await visitor().signIn('Aiko@zuvedizuz.example', password)).status).toBe(200);
  const offered = (await visitor().get('/auth/examples')).body.people.map(({ id }: { id: string }) => id);
  expect([offered.includes('member'), offered.includes('new')]).toEqual([true, false]);
});
