import { expect, test } from 'vitest';
import { rows } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import { cardsOf } from '../companies/road/cards.ts';
import { shareholdingsOf } from '../companies/shareholdings.ts';
import { isRegistered } from '../exchange/members.ts';
import { isAddressTaken } from '../mail/linked-addresses.ts';
import { addMailbox, memberBehind, removeMailbox } from '../mail/mailboxes.ts';
import { PASSWORD, testPlatform, type Visitor } from '../platform.fixture.ts';
import { gigabytesOf, profileTables } from './config.ts';

const { platform, signedIn, visitor } = testPlatform();
const { database } = platform;
const admin = await signedIn('admin@zunt.example');
const config = async (who = admin) => (await who.get('/admin/api/config')).body;
const write = async (who: Visitor, id: string, profile: object, more: object = {}) =>
  who.post(`/admin/api/profiles/${id}`, { profile, revision: (await config(who)).revisions.profiles, ...more }, {}, 'PUT');
async function letIn(who: Visitor, id: string, ...people: string[]) {
  const profile = (await config(who)).profiles[id];
  return write(who, id, { ...profile, authorizedUsers: [...profile.authorizedUsers, ...people] });
}
const mailboxesOf = async (who: Visitor) => (await who.get('/api/mailboxes')).body.mailboxes.map(({ id }: { id: string }) => id);

test('who reads along in a mailbox is not its owner', async () => {
  const anna = await signedIn('member@zunt.example');
  const marta = await signedIn('third@zunt.example');
  expect((await letIn(admin, 'member', 'third@zunt.example')).status).toBe(200);
  expect(await mailboxesOf(marta)).toEqual(['third', 'member']);
  expect(memberBehind(database, 'anna.berg@zuvedizuz.example')?.id).toBe('member');
  const held = (id: string) => shareholdingsOf(platform, personById(database, id)!).map(({ shares }) => shares);
  expect([held('member'), held('third')]).toEqual([
    ['600000', '600000'],
    ['500000', '250000'],
  ]);
  expect(cardsOf(platform, personById(database, 'third')!)[0]).toMatchObject({ name: 'Marta Keller' });

  // A letter of Jonas's waits for Anna, not for her assistant, and nobody signs what they asked for themselves.
  const about = {
    categoryCode: 'CA-009',
    country: 'AT',
    projectCode: 'P',
    projectName: 'P',
    reason: 'r',
    requestId: '',
    fileName: 'L.pdf',
  };
  const file = async (who: Visitor, profile: string) =>
    (await who.post('/api/documents', { ...about, profile, contentType: 'application/pdf', contentBase64: 'JVBERg==' })).body.document.id;
  const share = async (who: Visitor, id: string, profile: string, granteeProfileId: string) =>
    (await who.post(`/api/documents/${id}/share`, { profile, granteeProfileId })).status;
  const waiting = async (who: Visitor) => (await who.get('/api/documents?pending=1')).body.pendingCountersignatures.length;
  const sign = async (who: Visitor, id: string) => (await who.post(`/api/documents/${id}/countersign`)).status;
  const jonas = await signedIn('second@zunt.example');
  const letter = await file(jonas, 'second');
  expect(await share(jonas, letter, 'second', 'member')).toBe(200);
  expect([await waiting(marta), await sign(marta, letter), await waiting(anna), await sign(anna, letter)]).toEqual([0, 403, 1, 200]);
  const hers = await file(anna, 'member');
  expect([await share(anna, hers, 'member', 'member-office'), await share(marta, hers, 'member', 'third')]).toEqual([400, 400]);
  // In a team's mailbox whoever did not ask for it signs.
  expect([await share(anna, hers, 'member', 'studio'), await waiting(admin)]).toEqual([200, 1]);
});

test('whoever blocks a member hears from none of their mailboxes', async () => {
  const jonas = await signedIn('second@zunt.example');
  const blocked = async (target: string, action: string) =>
    (await jonas.post('/api/messages/conversation', { profile: 'second', target: `direct:${target}`, action })).body.blocked.sort();
  expect(await blocked('member', 'block')).toEqual(['member', 'member-office']);
  addMailbox(platform, { id: 'annas-third', address: 'annas.third@zunt.example', name: 'Anna', owner: 'member' });
  expect(await blocked('third', 'block')).toEqual(['annas-third', 'member', 'member-office', 'third']);
  expect(await blocked('annas-third', 'unblock')).toEqual(['third']);
});

test('an organisation’s administrator lets nobody into what a colleague has signed in to, and gets nothing by deleting it', async () => {
  const elena = await signedIn('seller@zunt.example');
  expect((await letIn(elena, 'third', 'seller@zunt.example')).status).toBe(403);
  const { revisions } = await config(elena);
  expect((await elena.post('/admin/api/profiles/third', { revision: revisions.profiles }, {}, 'DELETE')).status).toBe(200);
  const again = { displayName: 'Marta', senderAddress: 'third@zunt.example', enabled: true };
  const password = 'quiet river 42';
  const readers = ['third@zunt.example', 'seller@zunt.example'];
  expect((await write(elena, 'third-2', { ...again, authorizedUsers: readers }, { password })).status).toBe(403);
  expect(memberBehind(database, 'third@zunt.example')?.id).toBe('third');
  // A team's mailbox takes in whoever is of the organisation, also once somebody has signed in to it.
  const team = { displayName: 'Orders', senderAddress: 'orders@zunt.example', enabled: true, authorizedUsers: ['seller@zunt.example'] };
  expect((await write(elena, 'orders-1', team, { password })).status).toBe(200);
  const orders = visitor();
  const { token } = (await orders.signIn('orders@zunt.example', password)).body.changePassword;
  const own = { password: 'orange kite 5', passwordRepeat: 'orange kite 5' };
  expect((await orders.post('/auth/sign-in/change-password', { token, ...own })).status).toBe(200);
  expect((await write(elena, 'third-2', { ...again, authorizedUsers: [] }, { password })).status).toBe(200);
  expect((await letIn(elena, 'orders-1', 'third@zunt.example')).status).toBe(200);
});

test('who reads a team’s mailbox still registers their own, and takes it along when they go', async () => {
  const aiko = await signedIn('new@zunt.example');
  expect((await letIn(admin, 'studio', 'new@zunt.example')).status).toBe(200);
  expect((await aiko.get('/api/mailboxes')).body.code).toBe('ZUVEDIZUZ_SETUP');
  const typed = {
    firstName: 'Aiko',
    lastName: 'Tanaka',
    divisionCategory: 'fashion',
    alias: 'aiko',
    password: PASSWORD,
    passwordRepeat: PASSWORD,
  };
  const { profileId } = (await aiko.post('/api/zuvedizuz/activate', typed)).body;
  expect(await mailboxesOf(aiko)).toEqual([profileId, 'studio']);

  database.exec("delete from bank_accounts where holder = 'new'");
  expect((await letIn(admin, profileId, 'second@zunt.example')).status).toBe(200);
  const end = () => aiko.post('/api/account/delete', { password: PASSWORD });
  const { profiles } = await config();
  await write(admin, profileId, { ...profiles[profileId], organizationId: 'partner' });
  expect((await end()).body.error).toContain('An administrator has to delete this mailbox first.');
  await write(admin, profileId, { ...profiles[profileId], organizationId: '' });
  expect((await end()).status).toBe(200);
  expect(await mailboxesOf(await signedIn('second@zunt.example'))).toEqual(['second']);
  expect(memberBehind(database, 'aiko@zuvedizuz.example')).toBeUndefined();
});

test('each mailbox of an older folder gets its owner, or none', () => {
  // As a folder was that knew readers alone.
  database.exec(`alter table provisioned_profiles add column owner text references people on delete set null;
    insert into people (id, name, email, password, has_chosen) values ('lena', '', 'lena@zunt.example', '', 1), ('team', '', 'team@zunt.example', '', 0)`);
  const stored: [id: string, readers: string[], profile: string | null, owner: string | null, isTeam: boolean][] = [
    ['Lena', ['second', 'lena'], 'second', 'lena', false],
    ['Team', ['second', 'team'], null, 'team', true],
    ['registered', ['second', 'third'], 'third', 'third', false],
    ['unowned', ['second'], '', null, false],
    ['alone', ['second'], null, 'second', false],
    ['shared', ['second', 'third'], null, null, true],
  ];
  for (const [id, readers, profile] of stored) {
    database.exec(`insert into mailboxes (id, address, display_name, domain) values ('${id}', '${id}@zunt.example', '', '');
      ${readers.map((person) => `insert into mailbox_people values ('${id}', '${person}');`).join('')}
      ${profile === null ? '' : `insert into provisioned_profiles (mailbox, owner, record) values ('${id}', nullif('${profile}', ''), '{}');`}`);
  }
  database.exec(profileTables[1]!);
  database.exec(`insert into provisioned_profiles values ('alone', '{"cloudGB":5}')`);
  for (const step of profileTables.slice(2)) database.exec(step);
  expect(['shared', 'registered', 'alone'].map((id) => gigabytesOf(database, id))).toEqual([10, 10, 5]);
  const owners = new Map(
    rows<{ id: string; owner: string; is_team: number }>(database, 'select * from mailboxes').map(({ id, owner, is_team }) => [
      id,
      [owner, is_team === 1],
    ]),
  );
  for (const [id, , , owner, isTeam] of stored) expect([id, owners.get(id)]).toEqual([id, [owner, isTeam]]);
  for (const [address, person] of [
    ['LENA@zunt.example ', 'lena'],
    ['registered@zunt.example', 'third'],
    ['shared@zunt.example', undefined],
    ['', undefined],
  ])
    expect([address, memberBehind(database, address!)?.id]).toEqual([address, person]);
});

test('who moves to another organisation, or leaves, takes no rights and no address of the old one along', async () => {
  const elena = await signedIn('seller@zunt.example');
  database.exec("insert or ignore into exchange_counsel values ('seller', 0)");
  const { profiles } = await config();
  const isOrgAdmin = async () => (await elena.get('/api/mailboxes')).body.identity.isOrgAdmin;
  const move = (change: object) => write(admin, 'seller', { ...profiles.seller, ...change });
  await letIn(admin, 'orders-1', 'seller@zunt.example');
  expect([await isOrgAdmin(), await mailboxesOf(elena)]).toEqual([true, expect.arrayContaining(['orders-1'])]);
  await move({ enabled: false, blockedReason: 'x' });
  expect([await isOrgAdmin(), (await elena.get('/admin/api/config')).status]).toEqual([false, 401]);
  await move({});
  expect(await isOrgAdmin()).toBe(true);
  await move({ organizationId: 'partner' });
  expect([await isOrgAdmin(), await mailboxesOf(elena)]).toEqual([false, ['seller', 'studio']]);
  expect(rows(database, "select person from exchange_counsel where person = 'seller'")).toHaveLength(1);

  // Dismissed, she registers anew: not under the old name, and what she has at the exchange stays in reach.
  const { revisions } = await config();
  expect((await admin.post('/admin/api/profiles/seller', { revision: revisions.profiles }, {}, 'DELETE')).status).toBe(200);
  database.exec("insert into former_addresses values ('elena@zuvedizuz.example', 'partner', 'seller')");
  expect((await elena.post('/api/zuvedizuz/alias', { alias: 'elena' })).body.available).toBe(false);
  expect(isRegistered(platform, personById(database, 'seller')!)).toBe(true);
});

test('a company’s address stays with its owner', () => {
  const own = (id: string) => addMailbox(platform, { id, address: `${id}@zunt.example`, name: 'Founder', owner: 'founder' });
  const readIn = () => rows(database, "select mailbox from linked_addresses where email = 'office@zuvedizuz.example'");
  const [email, status] = [{ address: 'office@zuvedizuz.example' }, 'paid'];
  database.exec(`insert into people (id, name, email, password) values ('founder', '', 'founder@elsewhere.example', '')`);
  database.exec(
    `insert into company_applications values ('founded', 'founder', '${JSON.stringify({ status, email, data: { issuer: 'F' } })}', 0)`,
  );
  for (const id of ['founder-1', 'founder-2']) own(id);
  database.exec(`insert into linked_addresses (id, mailbox, email, is_in_house) values ('founded', 'founder-1', '${email.address}', 1)`);
  removeMailbox(database, 'founder-1');
  expect(readIn()).toEqual([{ mailbox: 'founder-2' }]);
  removeMailbox(database, 'founder-2');
  expect([readIn(), isAddressTaken(database, email.address)]).toEqual([[], true]);
  own('founder-3');
  expect(readIn()).toEqual([{ mailbox: 'founder-3' }]);
});
