// Whoever is blocked keeps what is their own, and has no rights over others until they are let in again.
import { expect, test } from 'vitest';
import { ADMIN_SESSION } from '#page/rules/session-header.ts';
import { accountsOf } from '../bank/accounts.ts';
import { run } from '../base/data/database.ts';
import { appointAdministrator, personById } from '../base/people/sessions.ts';
import { openFeeAccount } from '../companies/road/fees.ts';
import { addCounsel } from '../exchange/administration.ts';
import { isCounsel } from '../exchange/listings.ts';
import type { Visitor } from '../platform.fixture.ts';
import { wayIn } from './first-administrator.ts';
import { OWN, testHouse } from './house.fixture.ts';

const { platform, visitor, admin, adminsId, config, write, remove, add, letIn, mailboxes } = await testHouse({
  ORGANISATIONS: 'ZUNT; Atelier Rossi: elena@house.example',
});
const { database, settings } = platform;
const block = async (id: string, enabled = false, by = admin) =>
  (await write(id, { ...(await config()).profiles[id], enabled, blockedReason: enabled ? '' : 'Away' }, by)).status;
const readAlong = async (id: string, address: string) => {
  const profile = (await config()).profiles[id];
  expect((await write(id, { ...profile, authorizedUsers: [...profile.authorizedUsers, address] })).status).toBe(200);
};
const rights = async (who: Visitor) => {
  const { isAdmin, isOrgAdmin, bondTeam } = (await who.get('/api/mailboxes')).body.identity;
  return { isAdmin, isOrgAdmin, bondTeam };
};

test('a blocked administrator administers nothing, on no device, and has it all back once they are let in again', async () => {
  await letIn('nora', 'Nora Weiss');
  await letIn('lena', 'Lena Huber');
  appointAdministrator(database, 'nora');
  run(database, "insert into roles values ('nora', 'bond', '')");
  addCounsel(database, 'nora@house.example');
  await readAlong('lena', 'nora@house.example');
  openFeeAccount(database, 'nora');
  const nora = visitor();
  expect((await nora.signIn('nora@house.example', OWN)).status).toBe(200);
  const reached = async () => ({
    ...(await rights(nora)),
    mailboxes: await mailboxes(nora),
    // Pages compare both, and read the mailboxes again where they differ.
    changes: Object.keys((await nora.get('/api/mail/changes')).body.changes).sort(),
    administration: (await nora.get('/admin/api/config')).status,
    bank: (await nora.get('/admin/api/passwords')).status,
    recognised: (await nora.post('/auth/recognised', {}, ADMIN_SESSION)).status,
    counsel: isCounsel(database, personById(database, 'nora')!),
  });
  const all = {
    isAdmin: true,
    isOrgAdmin: false,
    bondTeam: true,
    mailboxes: ['nora', 'lena'],
    changes: ['lena', 'nora'],
    administration: 200,
  };
  expect(await reached()).toEqual({ ...all, bank: 200, recognised: 200, counsel: true });

  expect(await block('nora')).toBe(200);
  const none = { isAdmin: false, isOrgAdmin: false, bondTeam: false, mailboxes: ['nora'], changes: ['nora'], administration: 403 };
  expect(await reached()).toEqual({ ...none, bank: 403, recognised: 403, counsel: false });
  expect([await block('nora', true, nora), (await remove('lena', nora)).status]).toEqual([403, 403]);
  // Companies pay their fees to somebody who works.
  expect(accountsOf(database, 'nora')).toEqual([]);

  // Nobody else could let anybody in now.
  expect((await config()).protectedAliases).toEqual(['admin@house.example']);
  expect([await block(adminsId), (await remove(adminsId)).status]).toEqual([403, 403]);
  for (const way of ['compromised', 'lost-phone'])
    expect((await admin.post(`/admin/api/passwords/${way}`, { email: 'admin@house.example', turnOffSecondStep: true })).status).toBe(409);

  expect(await block('nora', true)).toBe(200);
  expect(await reached()).toEqual({ ...all, bank: 200, recognised: 200, counsel: true });
  // Nobody blocks themselves: with that go the rights to un-block.
  expect([await block(adminsId), (await config()).profiles[adminsId].enabled]).toEqual([403, true]);
});

test('a start lets in a blocked administrator only where it names them anew', async () => {
  expect(await block('nora')).toBe(200);
  expect(wayIn(platform)).toBeUndefined();
  settings.administrator = 'nora@house.example';
  expect(wayIn(platform)?.address).toBe('nora@house.example');
  expect((await config()).profiles.nora).toMatchObject({ enabled: true, blockedReason: '' });
  expect(personById(database, 'nora')!.isAdmin).toBe(true);
  expect([await block('nora'), wayIn(platform)]).toEqual([200, undefined]);
  // Nor does it let in somebody who has left before they came.
  settings.administrator = 'lena@house.example';
  expect(wayIn(platform)?.address).toBe('lena@house.example');
  expect([(await remove('lena')).status, wayIn(platform)]).toEqual([200, undefined]);
});

test('a blocked administrator of an organisation reaches none of its mailboxes, and nobody there comes in as a blocked colleague', async () => {
  const elena = await letIn('elena', 'Elena Rossi', 'atelier');
  expect((await add('marta', 'Marta Keller', undefined, 'atelier')).status).toBe(200);
  run(database, "insert into roles values ('marta', 'bond', '')");
  const invitation = async () =>
    (await elena.post('/admin/api/profiles/marta/invitation', { reset: false, existing: false, requestId: '' })).status;
  expect([await rights(elena), await block('marta', false, elena), await invitation()]).toMatchObject([{ isOrgAdmin: true }, 200, 403]);
  expect(await block('elena')).toBe(200);
  expect([await rights(elena), await block('marta', true, elena)]).toMatchObject([{ isOrgAdmin: false }, 401]);
});
