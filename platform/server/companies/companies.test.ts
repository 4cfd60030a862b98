import { beforeAll, expect, test } from 'vitest';
import { type CompanyRecord, type CorporateState, FILING, RESOLUTION } from '#company/rules/records.ts';
import { run } from '../base/data/database.ts';
import { renamePerson } from '../base/people/sessions.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { BOARD, ZONE } from './board.ts';
import { addCompany } from './store.ts';

const { platform, signedIn } = testPlatform();
const REGISTER = '/marketplace/api/corporate';
const DATA = { issuer: 'Harbour Tea', domicile: 'AT', currency: 'EUR', shares: '1,000', nominal: '1.00' };
const HOLDER = { id: '', name: 'Jonas Weber', email: '', address: '', shares: '400' };
let jonas: Visitor;
beforeAll(async () => {
  jonas = await signedIn('second@zunt.example');
});

const ofId = ({ companies }: CorporateState, id: string): CompanyRecord => companies.find((one) => one.id === id)!;
const register = async (who: Visitor): Promise<CorporateState> => (await who.get(REGISTER)).body;
const found = async (body: object = {}, who = jonas): Promise<CorporateState> =>
  (await who.post(REGISTER, { data: DATA, holders: [HOLDER], ...body })).body;

test('a company is founded once, with its numbers read whatever their grouping, and belongs to its member alone', async () => {
  const first = await found({ requestId: 'tea' });
  // The answer was lost, and its member has written on since.
  await found({ requestId: 'tea', data: { ...DATA, city: 'Bremen' } });
  const again = await found({ requestId: 'tea' });
  expect(again.created).toBe(first.created);
  const [company] = (await register(jonas)).companies.filter(({ name }) => name === 'Harbour Tea');
  expect(company).toMatchObject({ id: first.created, data: { ...DATA, shares: '1000', city: 'Bremen' }, held: '400', ready: false });
  expect(company!.steps.map(({ done }) => done)).toEqual([true, false, false, false, false, false]);

  const marta = await signedIn('third@zunt.example');
  expect((await register(marta)).companies.map(({ id }) => id)).not.toContain(first.created);
  expect((await marta.post(`${REGISTER}/${first.created}`, { data: DATA }, {}, 'PUT')).status).toBe(404);
});

test('a save leaves alone what it does not name', async () => {
  const { created } = await found();
  const holders = [{ ...HOLDER, shares: '1.000' }];
  const { companies } = (await jonas.post(`${REGISTER}/${created}`, { data: { city: 'Vienna' }, holders }, {}, 'PUT'))
    .body as CorporateState;
  expect(companies.find(({ id }) => id === created)).toMatchObject({ held: '1000', data: { city: 'Vienna', issuer: 'Harbour Tea' } });
});

test('windows that change other things of one company lose nothing, and the same thing is asked about', async () => {
  const { created } = await found({
    data: { ...DATA, issuer: 'Quay Tea' },
    holders: [
      { ...HOLDER, id: 'a' },
      { ...HOLDER, id: 'b', name: 'Marta', shares: '100' },
    ],
  });
  const save = (...changes: object[]) => jonas.post(`${REGISTER}/${created}`, { changes }, {}, 'PUT');
  const city = { path: ['data', 'city'], from: '', to: 'Graz' };
  const shares = { path: ['holders', 'b', 'shares'], from: '100', to: '1,00' };
  const elena = { path: ['holders', 'c'], to: { id: 'c', name: ' Elena ', email: 'elena@x.example', shares: '5' } };
  expect((await save(shares)).status).toBe(400);
  await save(city, { ...shares, to: '120' }, elena);
  // Its answer was lost, and it comes again after somebody converted the shares.
  await jonas.post(`${REGISTER}/${created}/split`, { shares: '1000000' });
  const again = await save(city, elena);
  expect(again.body.conflicts).toMatchObject([{ path: ['holders', 'c'], theirs: { name: 'Elena', shares: '5000' } }]);
  expect((await save({ ...shares, to: '150' })).body.conflicts).toMatchObject([{ theirs: '120000' }]);
  await save(
    { path: ['data', 'phone'], from: '', to: '+43 1 2' },
    { path: ['holders', 'a'], from: { ...HOLDER, id: 'a', shares: '400000' } },
  );
  const { data, holders, held, holderCount } = ofId(await register(jonas), created);
  expect([data.city, data.phone, held, holderCount]).toEqual(['Graz', '+43 1 2', '125000', 2]);
  expect(holders.map(({ name, shares: count }) => [name, count])).toEqual([
    ['Marta', '120000'],
    ['Elena', '5000'],
  ]);
});

test('of thousands of shareholders the first come with their company, the others when they are asked for', async () => {
  const holders = Array.from({ length: 150 }, (_, no) => ({
    ...HOLDER,
    id: `h${no}`,
    name: `Östen ${no}`,
    shares: '999999999999999999999999',
  }));
  const { created, companies } = await found({ data: { ...DATA, issuer: 'Many', shares: '999999999999999999999999999' }, holders });
  const company = ofId({ companies } as CorporateState, created);
  expect([company.holders.length, company.holderCount, company.held]).toEqual([100, 150, '149999999999999999999999850']);
  const read = async (query: string) => (await jonas.get(`${REGISTER}/${created}/holders?${query}`)).body;
  expect((await read('from=100')).holders.map(({ id }: { id: string }) => id)).toEqual(holders.slice(100).map(({ id }) => id));
  expect(await read('find=%C3%B6sten+14')).toMatchObject({
    count: 11,
    holders: [{ id: 'h14' }, { id: 'h140' }, {}, {}, {}, {}, {}, {}, {}, {}, {}],
  });
  // Whoever was found is taken out with what was seen of them.
  const [from] = (await read('find=149')).holders;
  const taken = await jonas.post(`${REGISTER}/${created}`, { changes: [{ path: ['holders', 'h149'], from }] }, {}, 'PUT');
  expect([taken.body.conflicts, ofId(await register(jonas), created).holderCount]).toEqual([undefined, 149]);
  // So many the exchange never takes.
  expect((await jonas.post(`${REGISTER}/${created}/split`, { shares: '9999999999999999999999999990' })).status).toBe(400);
  const marta = await signedIn('third@zunt.example');
  expect((await marta.get(`${REGISTER}/${created}/holders`)).status).toBe(404);
});

test.each([
  [
    { data: { ...DATA, nominal: '1,50' } },
    'Nominal value of a share: write an amount above 0 with at most 6 decimals, such as 0.50. For 1,50 write 1.50.',
  ],
  [{ data: { ...DATA, shares: '10.5' } }, 'Shares: write a whole number, such as 1000'],
  [{ data: { ...DATA, issuer: ' ' } }, 'Fill in: Name of the company'],
  [{ data: { ...DATA, currency: 'toString' } }, 'Currency: choose one of the list'],
  [{ holders: [{ ...HOLDER, shares: '1001' }] }, 'The shareholders hold more shares than the company has.'],
  [{ holders: [{ ...HOLDER, shares: '1,5' }] }, 'Jonas Weber: write the shares as a whole number, such as 1000'],
])('%j is refused', async (odd, error) => {
  const before = (await register(jonas)).companies.length;
  expect(await jonas.post(REGISTER, { data: DATA, holders: [], ...odd })).toMatchObject({ status: 400, body: { error } });
  expect((await register(jonas)).companies).toHaveLength(before);
});

test('who is not registered may look, and keeps nothing', async () => {
  const aiko = await signedIn('new@zunt.example');
  expect(await register(aiko)).toMatchObject({ registered: false, companies: [] });
  expect((await aiko.post(REGISTER, { data: DATA })).status).toBe(403);
});

const upload = (kind: string, name: string, content = '%PDF-1.4 example') => ({
  kind,
  name,
  contentBase64: Buffer.from(content, 'latin1').toString('base64'),
});

test('a company goes its way: conversion, two proofs, and the papers on their way to the law firm', async () => {
  const { created } = await found({ holders: [{ ...HOLDER, shares: '1000' }] });
  const call = async (path: string, body: object) => jonas.post(`${REGISTER}/${created}/${path}`, body);
  expect(await call('documents', upload(FILING, 'filing.pdf'))).toMatchObject({ status: 409 });
  expect(await call('split', { shares: '1,500' })).toMatchObject({ status: 400 });
  expect(await call('split', { shares: '3000' })).toMatchObject({ status: 400 });

  const converting = { shares: '1.000.000', requestId: 'convert' };
  await call('split', converting);
  const converted = ofId((await call('split', converting)).body, created);
  expect(converted).toMatchObject({ data: { shares: '1000000', nominal: '0.001' }, held: '1000000', symbol: 'HRBR' });
  expect(converted.splits).toMatchObject([{ from: '1000', to: '1000000', nominalBefore: '1.00', nominalAfter: '0.001' }]);
  const changed = { data: { shares: '2000000' }, holders: converted.holders };
  expect(await jonas.post(`${REGISTER}/${created}`, changed, {}, 'PUT')).toMatchObject({ status: 409 });

  await call('documents', upload(FILING, 'filing.pdf'));
  expect(await call('lawfirm/sent', { reference: '' })).toMatchObject({ status: 409 });
  await call('documents', upload(FILING, 'filing again.pdf'));
  await call('documents', upload(RESOLUTION, 'resolution.png', '\x89PNG'));
  const sent = ofId((await call('lawfirm/sent', { reference: 'DX 41' })).body, created);
  expect(sent.lawfirm).toMatchObject({ reference: 'DX 41' });
  expect(sent.steps.map(({ done }) => done)).toEqual([true, true, true, true, true, false]);
  const [first, second, third] = sent.documents;
  expect([first!.supersededBy, second!.supersededBy, third!.contentType]).toEqual([second!.id, '', 'image/png']);

  const address = `${REGISTER}/${created}/documents/${second!.id}`;
  expect(await jonas.get(address)).toMatchObject({ status: 200, body: '%PDF-1.4 example' });
  const marta = await signedIn('third@zunt.example');
  expect((await marta.get(address)).status).toBe(404);

  // Once Marta is counsel she reads the proofs, and nothing else of the company.
  run(platform.database, "insert into exchange_counsel values ('third', 0)");
  const { documents } = ofId((await call('documents', upload('other', 'secret.pdf'))).body, created);
  expect((await marta.get(address)).status).toBe(200);
  expect((await marta.get(`${REGISTER}/${created}/documents/${documents.at(-1)!.id}`)).status).toBe(404);
  expect((await register(marta)).review).toMatchObject([{ id: created, owner: 'Jonas Weber' }]);

  const decide = (path: string, body = {}) => marta.post(`${REGISTER}/${created}/lawfirm/${path}`, body);
  expect((await jonas.post(`${REGISTER}/${created}/lawfirm/received`, {})).status).toBe(404);
  const returning = { note: 'The seal is missing', requestId: 'back' };
  // Its first answer was lost: the company waits no more, and the press still counts.
  for (let time = 0; time < 2; time += 1) expect((await decide('returned', returning)).status).toBe(200);
  const returned = ofId(await register(jonas), created);
  expect([returned.lawfirm.note, returned.steps.at(-1)]).toEqual(['The seal is missing', { label: 'Law firm · sent back', done: false }]);
  await call('lawfirm/sent', { reference: 'DX 42', requestId: 'again' });
  // What the lawyers accept is what they have read.
  const read = async (): Promise<string> => (await register(marta)).review[0]!.updatedAt;
  const seen = await read();
  await jonas.post(`${REGISTER}/${created}`, { changes: [{ path: ['data', 'city'], from: '', to: 'Graz' }] }, {}, 'PUT');
  expect((await decide('received', { seen })).status).toBe(409);
  await decide('received', { seen: await read() });
  expect(ofId(await register(jonas), created)).toMatchObject({ ready: true, lawfirm: { receivedBy: 'Marta Keller' } });
  run(platform.database, "delete from exchange_counsel where person = 'third'");
});

test('a document is what its bytes are, of 10 MB at most', async () => {
  const { created } = await found();
  const send = async (content: string) => (await jonas.post(`${REGISTER}/${created}/documents`, upload('other', 'a.pdf', content))).status;
  const most = 10 * 1024 * 1024;
  expect([await send('<script>'), await send('%PDF'.padEnd(most)), await send('%PDF'.padEnd(most + 1))]).toEqual([400, 200, 413]);
});

test.each([
  [{ isin: 'US0378331005' }, 200],
  [{ isin: 'US0378331004' }, 400],
  [{ cusip: '037833100' }, 200],
  [{ cusip: '037833109' }, 400],
  [{ wkn: 'A1B2C' }, 400],
])('the identifiers %j answer %i', async (codes, status) => {
  const { created } = await found();
  expect((await jonas.post(`${REGISTER}/${created}/identifiers`, codes, {}, 'PUT')).status).toBe(status);
});

test('a formed company has its papers written once, and a board that keeps minutes', async () => {
  const kept = { data: { ...DATA, shares: '1000' }, holders: [], board: BOARD, formation: { zone: ZONE.name } };
  const id = addCompany(platform.database, 'second', kept);
  const call = async (path: string, body = {}) => ofId((await jonas.post(`${REGISTER}/${id}/${path}`, body)).body, id);
  await call('formation/documents');
  expect((await call('formation/documents')).documents.map(({ kind }) => kind)).toEqual(['articles', 'formation-resolution']);
  await call('board/meetings', { agenda: 'Open a shop in Graz', requestId: 'graz' });
  const { meetings, documents } = await call('board/meetings', { agenda: 'Open a shop in Graz', requestId: 'graz' });
  expect(meetings).toMatchObject([{ outcome: 'carried', documentId: documents.at(-1)!.id, votes: BOARD.map(({ name }) => ({ name })) }]);
  expect((await jonas.get(`${REGISTER}/${id}/documents/${meetings[0]!.documentId}`)).body).toContain('Open a shop in Graz');
});

test('a founder who entered themselves by name alone keeps their shares under another name', async () => {
  const { created } = await found();
  renamePerson(platform.database, 'second', 'Jonas Lindner');
  const { companies } = (await jonas.get('/marketplace/api/corporate-shareholdings')).body;
  expect(companies).toContainEqual(expect.objectContaining({ id: created, shares: '400' }));
});
