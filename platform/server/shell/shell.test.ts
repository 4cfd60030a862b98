import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { visitor } = testPlatform();

test('only who may administrate is offered the administration, and it opens by its own session', async () => {
  const role = async (email: string) => {
    const person = visitor();
    if (email) await person.signIn(email);
    return (await person.get('/api/session-switch')).body;
  };
  expect(await role('')).toEqual({ role: '', privateBox: false });
  expect(await role('member@zunt.example')).toEqual({ role: '', privateBox: true });
  expect((await role('admin@zunt.example')).administration).toBe('open');
});

test('the mailboxes say what else a person is', async () => {
  const seller = visitor();
  await seller.signIn('seller@zunt.example');
  const { identity } = (await seller.get('/api/mailboxes')).body;
  expect(identity).toMatchObject({ productSeller: true, productSellerName: 'Atelier Rossi', bondTeam: false });
});

test('reports of failures are cut, whatever they hold, and only administrators read them', async () => {
  const nobody = visitor();
  await nobody.post('/api/client-errors', { message: 'x'.repeat(400), where: { deep: 1 } });
  expect((await nobody.post('/api/client-errors', null)).status).toBe(200);
  const admin = visitor();
  await admin.signIn('admin@zunt.example');
  const { reports } = (await admin.get('/admin/api/client-errors')).body;
  expect(reports[0]).toMatchObject({ message: 'x'.repeat(300), where: '', page: '' });
  expect((await nobody.get('/admin/api/client-errors')).status).toBe(401);
});
