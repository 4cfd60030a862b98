import { expect, test } from 'vitest';
import type { CertificateSet } from '#company-register/rules/certificates.ts';
import { row } from '../../base/data/database.ts';
import { addCompany, changeCompany } from '../../companies/store.ts';
import { testPlatform } from '../../platform.fixture.ts';

const { platform, signedIn } = testPlatform();

test('a company has certificates from the day its lawyers accepted it, and shows them to its owner alone', async () => {
  const jonas = await signedIn('second@zunt.example');
  const marta = await signedIn('third@zunt.example');
  const shareholder = { id: 'a', name: 'Jonas Weber', email: '', address: '', shares: '400' };
  const id = addCompany(platform.database, 'second', {
    data: { issuer: 'Harbour Tea', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '0.5' },
    holders: [shareholder, { ...shareholder, id: 'b', name: 'Marta Keller', shares: '600' }],
  });
  const address = `/marketplace/api/corporate/${id}/certificates`;
  expect((await jonas.get(address)).status).toBe(409);
  const choose = (design: string) => jonas.post(`/marketplace/api/corporate/${id}/design`, { design }, {}, 'PUT');
  expect((await choose('gold')).status).toBe(200);
  changeCompany(platform.database, id, { lawfirm: { receivedAt: '2026-03-05T10:00:00Z' } });
  expect((await marta.get(address)).status).toBe(404);
  const { company, certificates, paper } = (await jonas.get(address)).body as CertificateSet;
  for (const side of Object.values(paper)) expect((await jonas.get(side)).status).toBe(200);
  expect(paper.stockFront).toContain('gold');
  expect((await choose('sea')).status).toBe(409);
  expect(company).toMatchObject({ jurisdiction: 'Austria', shares: '1.000', nominal: 'EUR 0,5', capital: 'EUR 500,00' });
  expect(certificates.map(({ holder, ownership, issued }) => [holder, ownership, issued])).toEqual([
    ['Jonas Weber', '40,00 %', '2026-03-05'],
    ['Marta Keller', '60,00 %', '2026-03-05'],
  ]);
});

test('an invitation is a mail in the member’s name, and its words are text', async () => {
  const jonas = await signedIn('second@zunt.example');
  const invite = (to: string) => jonas.post('/exchange/register/invitation', { to, message: 'Hi <b>Anna</b>', tab: 'plc' });
  expect((await invite('nobody')).status).toBe(400);
  expect((await invite('member@zunt.example')).status).toBe(200);
  const mail = row<{ body: string }>(
    platform.database,
    "select body from mails where mailbox = 'member' and subject = 'You are invited to ZUNT XCHG'",
  )!;
  expect(mail.body).toContain('Hi &#60;b&#62;Anna');
});
