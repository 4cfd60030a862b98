import { expect, test } from 'vitest';
import { rows } from '../base/data/database.ts';
import { testPlatform } from '../platform.fixture.ts';
import { writeFromHouse } from './house-addresses.ts';
import { setReaders } from './mailboxes.ts';

const { platform, signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const admin = await signedIn('admin@zunt.example');
const LINKS = '/api/mailboxes/member/external-accounts';
const link = (email: string, more: object = { password: 'right' }) => anna.post(LINKS, { email, ...more });
const linked = async () => (await anna.get(LINKS)).body;

test('an address is linked once, with its password or as one of the house, and never somebody else’s', async () => {
  expect((await link('New@Studio.example')).body).toMatchObject({
    code: 'needs_server_settings',
    suggestedServers: { imap: { host: 'imap.studio.example' } },
  });
  const servers = { imap: { host: 'a', port: 993 }, smtp: { host: 'b', port: 587 } };
  expect((await link('New@Studio.example', { password: 'right', servers })).status).toBe(200);
  const statuses = [link('new@studio.example'), link('second@zunt.example'), link('a@far.example', { password: 'wrong' })];
  expect((await Promise.all(statuses)).map(({ status }) => status)).toEqual([409, 409, 400]);
  expect((await link('a@far.example', {})).body.error).toContain('is added by its owner');
  expect((await link('letters@zunt.example', {})).status).toBe(403);
  expect((await admin.post(LINKS, { email: 'letters@zunt.example' })).status).toBe(200);
  expect((await linked()).accounts.slice(-2)).toMatchObject([
    { email: 'new@studio.example', active: true, inHouse: false },
    { email: 'letters@zunt.example', inHouse: true },
  ]);
  expect(JSON.stringify(rows(platform.database, 'select * from linked_addresses'))).not.toContain('right');
  expect((await anna.post('/api/mailboxes/second/external-accounts', { email: 'x@far.example', password: 'x' })).status).toBe(403);
});

test('nobody gets an address from which the platform writes, however it is spelled', async () => {
  const elena = await signedIn('seller@zunt.example');
  writeFromHouse(platform, 'bank', 'second@zunt.example', 'Your account', 'Hello');
  const jonas = await signedIn('second@zunt.example');
  const bank: string = (await jonas.get('/api/mail?profile=second&folder=inbox')).body.messages[0].from.address;
  expect(bank).toMatch(/^bank@/);
  for (const email of [bank, 'Bank2@zunt.example', 'no-reply@zunt.example']) {
    expect([email, (await elena.post('/api/mailboxes/third/external-accounts', { email })).status]).toEqual([email, 403]);
    expect([email, (await admin.post(LINKS, { email })).status]).toEqual([email, 403]);
    expect([email, (await link(email)).status]).toEqual([email, 403]);
    expect((await admin.get(`/admin/api/address-available?address=${email}`)).body.available).toBe(false);
  }
  // Seen, these are the same: with a Cyrillic a, a sign without width, and quotes.
  for (const name of ['b\u0430nk', 'bank\u200b', '"bank"'])
    expect((await elena.post('/api/mailboxes/third/external-accounts', { email: `${name}@zunt.example` })).status).toBe(400);
});

test('a paused address is no sender, and what is mailed to a linked one arrives', async () => {
  const account = (await linked()).accounts.find(({ email }: { email: string }) => email === 'press@zunt.example');
  const choose = async (address: string) => (await anna.post('/api/mailboxes/member/default-send-address', { address }, {}, 'PUT')).status;
  expect([await choose('press@zunt.example'), await choose('other@far.example')]).toEqual([200, 404]);
  expect((await linked()).defaultSendAddress).toBe('press@zunt.example');
  const mail = { profile: 'member-office', to: 'press@zunt.example', body: 'Hi', confirmation_phrase: 'SEND MAIL' };
  expect((await anna.post('/api/mail/send', { ...mail, subject: 'One' })).body).toMatchObject({ sent: 1 });
  await anna.post(`${LINKS}/${account.id}/active`, { active: false }, {}, 'PUT');
  expect(await choose('press@zunt.example')).toBe(404);
  const { status } = await anna.post('/api/mail/send', {
    ...mail,
    profile: 'member',
    to: 'second@zunt.example',
    fromAddress: 'press@zunt.example',
  });
  expect(status).toBe(403);
});

test('an address of another provider neither gets nor sends mail here, whoever has linked it', async () => {
  const jonas = await signedIn('second@zunt.example');
  const notary = 'notary@far.example';
  expect((await link(notary)).status).toBe(200);
  expect((await link(notary)).status).toBe(409);
  expect((await jonas.post('/api/mailboxes/second/external-accounts', { email: notary, password: 'guessed' })).status).toBe(200);
  const mail = { body: 'Hi', confirmation_phrase: 'SEND MAIL' };
  const answers = [
    await jonas.post('/api/mail/send', { ...mail, profile: 'second', to: notary, subject: 'For the notary' }),
    await anna.post('/api/mail/send', { ...mail, profile: 'member', to: 'second@zunt.example', subject: 'From me', fromAddress: notary }),
  ];
  expect(answers.map(({ body }) => [body.sent, body.waiting])).toEqual([
    [0, 1],
    [0, 1],
  ]);
  const subjects = async (visitor: typeof anna, profile: string) =>
    (await visitor.get(`/api/mail?profile=${profile}&folder=inbox`)).body.messages.map(({ subject }: { subject: string }) => subject);
  expect([await subjects(anna, 'member'), await subjects(jonas, 'second')].flat()).not.toEqual(expect.arrayContaining(['For the notary']));
  expect(await subjects(jonas, 'second')).not.toContain('From me');
});

test('whoever reads a mailbox along has no say in its owner’s addresses', async () => {
  const jonas = await signedIn('second@zunt.example');
  const [{ id }] = (await linked()).accounts;
  setReaders(platform.database, 'member', ['member', 'second']);
  expect((await jonas.get(LINKS)).status).toBe(200);
  const others = (await jonas.get('/auth/passwords')).body.linked.filter((one: { id: string }) => one.id === id);
  const changes = [
    await jonas.post('/auth/passwords/linked', { id, password: 'mine', passwordRepeat: 'mine' }),
    await jonas.post(`${LINKS}/${id}/active`, { active: false }, {}, 'PUT'),
    await jonas.post(`${LINKS}/${id}`, {}, {}, 'DELETE'),
  ];
  expect([others, ...changes.map(({ status }) => status)]).toEqual([[], 404, 403, 403]);
  expect((await anna.post(`${LINKS}/${id}`, {}, {}, 'DELETE')).status).toBe(200);
});
