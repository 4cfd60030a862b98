import { expect, test } from 'vitest';
import type { CorporateState } from '#company/rules/records.ts';
import { run } from '../base/data/database.ts';
import { addCompany, changeCompany, changeHolders } from '../companies/store.ts';
import { testPlatform } from '../platform.fixture.ts';
import { LOOKS } from './artwork/paper.ts';
import { changedLook } from './certificate-designer.ts';

const { platform, signedIn } = testPlatform();
const REGISTER = '/marketplace/api/corporate';
const { sea } = LOOKS;

test.each([
  ['navy frame, warmer paper', ['ink', 'paper', 'shade']],
  ['Darker, please', ['ink']],
  ['gold line around the field', ['second']],
  ['cream background and a green frame', ['ink', 'paper', 'shade']],
  ['put my dog on it', undefined],
])('“%s” changes only what it names', (words, changes) => {
  const look = changedLook(sea, words);
  expect(look && Object.keys(sea).filter((key) => look[key as keyof typeof sea] !== sea[key as keyof typeof sea])).toEqual(changes);
});

test('a design is changed once for each wish, and a sample is read but not kept until the company is accepted', async () => {
  const anna = await signedIn('member@zunt.example');
  const applicant = {
    name: 'Anna Berg',
    email: 'member@zunt.example',
    street: 'Lindengasse 14',
    postalCode: '1070',
    city: 'Vienna',
    country: 'AT',
  };
  const { body: made } = await anna.post(`${REGISTER}/applications`, {
    applicant: { ...applicant, phones: [{ label: 'mobile', value: '+43 660 123' }] },
    data: { issuer: 'Velasund Tidal', legalForm: 'Public limited company (PLC)', isic: '35', description: 'Turbines' },
    companyEmail: { name: 'turbines', domain: 'zuvedizuz.example' },
    design: 'sea',
  });
  const path = `${REGISTER}/applications/${made.open}`;
  const capital = { currency: 'CHF', shares: '1000', nominal: '1.00', shareType: 'Ordinary shares' };
  await anna.post(path, { capital, holders: [{ contactId: 'self', shares: '1000' }] }, {}, 'PUT');

  const designer = ({ body }: { body: CorporateState }) => body.applications.find(({ id }) => id === made.open)!.designer;
  const wish = { request: 'navy frame', requestId: 'lost' };
  await anna.post(`${path}/design/change`, wish);
  expect(designer(await anna.post(`${path}/design/change`, wish))).toEqual({ own: true, left: 9 });
  expect((await anna.post(`${path}/design/change`, { request: 'a dog' })).status).toBe(422);
  // Whoever looks at another design finds theirs again.
  for (const [design, own] of [
    ['gold', false],
    ['sea', true],
  ])
    expect(designer(await anna.post(`${path}/design`, { design }, {}, 'PUT'))).toMatchObject({ own, left: 9 });
  expect(designer(await anna.post(`${path}/design/undo`, {}))).toEqual({ own: false, left: 9 });

  const paper = `${path}/documents/stock-0.pdf`;
  expect((await anna.get(paper)).status).toBe(200);
  expect((await anna.get(`${path}/documents/stock-1.pdf`)).status).toBe(404);
  expect((await (await signedIn('second@zunt.example')).get(paper)).status).toBe(404);
  expect((await anna.get(`${paper}?download=1`)).status).toBe(403);

  const created = addCompany(platform.database, 'member', {
    data: { issuer: 'Velasund Tidal plc', currency: 'CHF', shares: '1000000', nominal: '0.01' },
    holders: ['Nils Berg', 'Marta Keller'].map((name) => ({ id: name, name, email: '', address: '', shares: '500000' })),
  });
  // Who has sold everything leaves the others their certificates.
  changeHolders(platform.database, created, { sold: ['Nils Berg'] });
  changeCompany(platform.database, created, { lawfirm: { receivedAt: '2026-03-05T10:00:00Z' } });
  run(
    platform.database,
    "update company_applications set record = json_set(record, '$.status', 'formed', '$.companyId', ?) where id = ?",
    created,
    made.open,
  );
  expect((await anna.get(`${path}/documents/stock-1.pdf?download=1`)).status).toBe(200);
  expect((await anna.get(`${REGISTER}/documents`)).body.sets).toMatchObject([
    {
      company: 'Velasund Tidal plc',
      accepted: true,
      documents: [{ key: 'register' }, { key: 'stock-1', title: 'Stock Certificate · Marta Keller' }],
    },
  ]);
  expect((await anna.post(`${path}/design/change`, { request: 'navy frame' })).status).toBe(409);
});
