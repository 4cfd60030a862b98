// Whoever has left a house of real members reaches nothing of it any more, and keeps what is their own.
import { expect, test } from 'vitest';
import { accountsOf, openAccount } from '../bank/accounts.ts';
import { book, reverse } from '../bank/book.ts';
import { run } from '../base/data/database.ts';
import { appointAdministrator, personById } from '../base/people/sessions.ts';
import { openFeeAccount } from '../companies/road/fees.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import type { Visitor } from '../platform.fixture.ts';
import { OWN, testHouse } from './house.fixture.ts';
import { closeToFormerMembers } from './leaving.ts';

const { platform, visitor, admin, adminsId, config, write, remove, add, invite, letIn, mailboxes } = await testHouse({
  ORGANISATIONS: 'ZUNT; Atelier Rossi',
});
const { database } = platform;
const adminsPerson = memberBehind(database, 'admin@house.example')!.id;
const read = async (who: Visitor, profile: string) => (await who.get(`/api/mail?profile=${profile}`)).status;

test('whoever leaves reads nobody’s mailbox, whatever organisation it belongs to, and meets nobody in a conference', async () => {
  const lena = await letIn('lena', 'Lena Huber');
  const { profiles } = await config();
  const withLena = { ...profiles[adminsId], authorizedUsers: [...profiles[adminsId].authorizedUsers, 'lena@house.example'] };
  expect((await write(adminsId, withLena)).status).toBe(200);
  const meet = () => lena.post('/api/conferences/MONDAY/join');
  expect([await mailboxes(lena), await read(lena, adminsId), (await meet()).status]).toEqual([['lena', adminsId], 200, 200]);

  expect((await remove('lena')).status).toBe(200);
  expect([await mailboxes(lena), await read(lena, adminsId), (await meet()).status]).toEqual([[], 403, 403]);
  // Somebody’s page still shows her among the readers, and saves it.
  expect((await write(adminsId, withLena)).body).toMatchObject({ field: 'authorizedUsers', error: expect.stringContaining('Lena Huber') });

  // An earlier release let her read on.
  run(database, 'insert into mailbox_people values (?, ?)', adminsId, 'lena');
  closeToFormerMembers(platform);
  expect([await mailboxes(lena), await mailboxes(admin)]).toEqual([[], [adminsId]]);
});

test('the last who can administer the house is protected, and one of several can leave', async () => {
  const isProtected = async (address: string) => (await config()).protectedAliases.includes(address);
  expect((await add('nora', 'Nora Weiss')).status).toBe(200);
  appointAdministrator(database, 'nora');
  // She has not come in yet.
  expect([await isProtected('admin@house.example'), (await remove(adminsId)).status]).toEqual([true, 403]);
  const nora = await invite('nora');
  expect((await nora.signIn('nora@house.example', OWN)).status).toBe(200);
  expect([await isProtected('admin@house.example'), await isProtected('nora@house.example')]).toEqual([false, false]);

  // She held the account into which companies' fees are paid, and it goes to the other administrator.
  openFeeAccount(database, 'nora');
  expect((await remove('nora')).status).toBe(200);
  expect(personById(database, 'nora')!.isAdmin).toBe(false);
  expect([accountsOf(database, 'nora'), accountsOf(database, adminsPerson)]).toMatchObject([[], [{ type: 'business' }]]);
  expect(await isProtected('admin@house.example')).toBe(true);

  // Who signs in with an address from elsewhere has no mailbox of that address.
  run(database, "update people set email = 'me@elsewhere.example' where id = ?", adminsPerson);
  expect([await isProtected('admin@house.example'), (await remove(adminsId)).status]).toEqual([true, 403]);
  closeToFormerMembers(platform);
  expect(personById(database, adminsPerson)!.isAdmin).toBe(true);
});

test('nobody gets the address with which somebody who left still signs in', async () => {
  await letIn('otto', 'Otto Lang');
  expect((await remove('otto')).status).toBe(200);
  for (const organisation of ['zunt', 'atelier-rossi']) {
    const refused = await add('otto-maier', 'Otto Maier', 'otto@house.example', organisation);
    expect([refused.status, refused.body.field]).toEqual([409, 'alias']);
    expect(refused.body.error).toContain('Otto Lang still signs in with otto@house.example');
  }
  // He comes back, and in with the password that he has.
  expect((await add('otto-again', 'otto lang', 'otto@house.example')).status).toBe(200);
  expect((await visitor().signIn('otto@house.example', OWN)).status).toBe(200);

  // Who never came in has nothing here.
  expect((await add('paul', 'Paul Gross')).status).toBe(200);
  expect((await remove('paul')).status).toBe(200);
  // But for the money that the bank keeps for him.
  const account = openAccount(database, { holder: 'paul', type: 'private', currency: 'EUR' });
  const cash = { debit: 'gl:cash', credit: `acc:${account.id}`, amount: 100, currency: 'EUR', text: 'Money' };
  const booking = book(database, cash, { as: 'bank' });
  expect((await add('paula', 'Paula Klein', 'paul@house.example')).status).toBe(409);
  reverse(database, adminsPerson, String(booking));
  expect((await admin.get('/admin/api/address-available?address=paul@house.example')).body).toMatchObject({ available: true, reason: '' });
  expect((await add('paula', 'Paula Klein', 'paul@house.example', 'atelier-rossi')).body.error).toContain('belongs to ZUNT');
  expect((await add('paula', 'Paula Klein', 'paul@house.example')).status).toBe(200);
  expect((await config()).portalAccounts.paula).toMatchObject({ alias: 'paul@house.example', status: 'pending' });
  expect(personById(database, 'paul')!.name).toBe('Paula Klein');
});
