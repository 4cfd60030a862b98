import { beforeAll, expect, test } from 'vitest';
import { accountRef } from '#bank/rules/book.ts';
import type { CompanyApplication } from '#company/rules/records.ts';
import { receivingAccount } from '../../bank/accounts.ts';
import { book } from '../../bank/book.ts';
import { ORIGIN, testPlatform, type Visitor } from '../../platform.fixture.ts';

const REGISTER = '/marketplace/api/corporate';
const BANK = '/marketplace/api/bank/holvant';
const { app, platform, signedIn } = testPlatform();
let anna: Visitor;
let jonas: Visitor;
beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
  jonas = await signedIn('second@zunt.example');
  const { accounts } = (await anna.get(`${BANK}/me`)).body;
  const credit = accountRef(accounts.find(({ currency }: { currency: string }) => currency === 'EUR').id);
  book(platform.database, { debit: 'gl:cash', credit, amount: 20_000_00, currency: 'EUR', text: 'Deposit' }, { as: 'bank' });
});

const applicant = {
  name: 'Anna Berg',
  email: 'member@zunt.example',
  street: 'Lindengasse 14',
  postalCode: '1070',
  city: 'Vienna',
  country: 'AT',
  phones: [{ label: 'mobile', value: '+43 660 123' }],
};
const data = { issuer: 'Velasund Tidal', legalForm: 'Public limited company (PLC)', isic: '35', description: 'Turbines' };
const capital = { currency: 'CHF', shares: '100000', nominal: '1.00', shareType: 'Ordinary shares' };
const owner = (shares: string) => ({ contactId: 'self', shares });

let companies = 0;
async function applied(more = {}): Promise<CompanyApplication> {
  companies += 1;
  const companyEmail = { name: `company${companies}`, domain: 'zuvedizuz.example' };
  const { status, body } = await anna.post(`${REGISTER}/applications`, {
    applicant,
    data,
    companyEmail,
    requestId: `a${companies}`,
    ...more,
  });
  expect(body.error, status.toString()).toBeUndefined();
  return body.applications.find(({ id }: CompanyApplication) => id === body.open);
}
const ways = ({ id }: CompanyApplication) => {
  const path = `${REGISTER}/applications/${id}`;
  const now = (body: { applications: CompanyApplication[] }): CompanyApplication => body.applications.find((one) => one.id === id)!;
  return {
    path,
    save: (holders: object[]) => anna.post(path, { capital, holders }, {}, 'PUT'),
    async is(): Promise<CompanyApplication> {
      return now((await anna.post(`${path}/pay/check`)).body);
    },
    form: () => anna.post(`${REGISTER}/formation`, { application: id, project: { fileName: 'plan.txt', contentBase64: 'cGxhbg==' } }),
  };
};
/** Pays from Anna's account at the bank into the register's. */
async function transfer(reference: string, amount = '1599.00', text = ''): Promise<void> {
  const { accounts } = (await anna.get(`${BANK}/me`)).body;
  const { iban } = (await anna.get(REGISTER)).body.paying.transfer;
  const from = accounts.find(({ currency }: { currency: string }) => currency === 'EUR').id;
  const { status } = await anna.post(`${BANK}/me/transfers`, { from, to: iban, amount, reference, text, requestId: crypto.randomUUID() });
  expect(status).toBe(200);
}
const card = (secret: string, number: string) => anna.post('/example-card-payment', { secret, number });

test('an application whose answer was lost is sent again and made once, with its company’s address and card', async () => {
  const first = await applied({ requestId: 'lost' });
  const again = await applied({ requestId: 'lost' });
  expect(again.id).toBe(first.id);
  const { contacts } = (await anna.get(`${REGISTER}/contacts`)).body;
  expect(contacts[0]).toMatchObject({ id: 'self', city: 'Vienna' });
  expect(contacts).toContainEqual(expect.objectContaining({ name: 'Velasund Tidal', email: first.email.address }));
  expect((await jonas.post(`${REGISTER}/applications/${first.id}/pay`)).status).toBe(404);

  // Its member has written on before they sent it again.
  const companyEmail = { name: 'velasund', domain: 'zuvedizuz.example' };
  const changed = await applied({ requestId: 'lost', data: { ...data, issuer: 'Velasund Wind' }, companyEmail });
  expect(changed).toMatchObject({ id: first.id, data: { issuer: 'Velasund Wind' }, email: { address: 'velasund@zuvedizuz.example' } });
  await applied({ companyEmail: { name: first.email.address.split('@')[0], domain: 'zuvedizuz.example' } });
  await ways(changed).save([owner('100000')]);
  await applied({ requestId: 'lost', data: { ...data, issuer: 'Velasund Wind' }, companyEmail });
  const late = await anna.post(`${REGISTER}/applications`, { applicant, data, companyEmail, requestId: 'lost' });
  expect([late.status, late.body.error]).toEqual([409, expect.stringMatching(/^Velasund Wind is in the register already/)]);
});

test.each([
  ['somebody else’s address', { applicant: { ...applicant, email: 'second@zunt.example' } }, 'Choose one of your own email addresses'],
  ['no country', { applicant: { ...applicant, country: '!!' } }, 'Fill in: Country'],
  ['no project', { data: { ...data, description: ' ' } }, 'Fill in: The project of the company'],
  ['another domain', { companyEmail: { name: 'press', domain: 'zunt.example' } }, 'Choose a domain for the company’s email'],
  [
    'an address of the house',
    { companyEmail: { name: 'Post-Master', domain: 'zuvedizuz.example' } },
    'post-master@zuvedizuz.example is an address of the house. Choose another name.',
  ],
])('an application with %s is refused', async (_, wrong, words) => {
  const companyEmail = { name: 'refused', domain: 'zuvedizuz.example' };
  const { status, body } = await anna.post(`${REGISTER}/applications`, { applicant, data, companyEmail, ...wrong });
  expect([status, body.error]).toEqual([400, words]);
});

test('the owners hold all the shares, and the number that their application gets is the company’s', async () => {
  const { save, is, form } = ways(await applied());
  expect((await save([owner('60000')])).body.error).toMatch(/^Together the owners hold all the shares/);
  expect((await save([owner('60.000'), owner('40000')])).status).toBe(400);
  expect((await save([owner('60000'), { contact: { ...applicant, name: 'Quillmark Paper', email: '' }, shares: '40000' }])).status).toBe(
    200,
  );
  const { status, no, holders } = await is();
  expect([status, holders.map(({ name }) => name)]).toEqual(['saved', ['Anna Berg', 'Quillmark Paper']]);
  expect((await form()).body.error).toBe('The company is formed once its fees are paid');
  await transfer(no, '1598.99');
  expect((await form()).status).toBe(409);
  await transfer('For the company', '0.01', `${no.toLowerCase()} Tideworks`);
  const { body } = await form();
  expect(body.companies.find(({ id }: { id: string }) => id === body.created)).toMatchObject({ no, data, formation: {}, held: '100000' });
  // The answer was lost and the button pressed again.
  const again = await form();
  expect([again.body.created, again.body.companies.length]).toEqual([body.created, body.companies.length]);
});

test('two windows at one application change its capital and its owners, and both stay', async () => {
  const { path, save, is } = ways(await applied());
  await save([owner('60000'), { ...owner('40000'), company: false }]);
  const { holders } = await is();
  const change = (...changes: object[]) => anna.post(path, { changes }, {}, 'PUT');
  const [first, second] = holders.map(({ id, shares }) => ({ path: ['holders', id, 'shares'], from: shares }));
  const quill = { path: ['holders', 'quill'], to: { contact: { ...applicant, name: 'Quillmark', email: '' }, shares: '10000' } };
  expect((await change({ path: ['capital', 'nominal'], from: '1.00', to: '2.00' })).status).toBe(200);
  // The answer to this one was lost.
  for (let time = 0; time < 2; time += 1) expect((await change({ ...first, to: '50000' }, quill)).status).toBe(200);
  expect((await change({ ...first, to: '70000' }, { ...second, to: '20000' })).body.conflicts).toMatchObject([{ theirs: '50000' }]);
  const now = await is();
  expect([now.capital!.nominal, now.holders.map(({ name, shares }) => `${name} ${shares}`)]).toEqual([
    '2.00',
    ['Anna Berg 50000', 'Anna Berg 40000', 'Quillmark 10000'],
  ]);
});

test('a new address is held for its application, and works once the company is paid', async () => {
  const application = await applied({ companyEmail: { name: 'tideworks', domain: 'zuvedizuz.example' } });
  const { path, save, is } = ways(application);
  const linked = async () =>
    (await anna.get('/api/mailboxes/member/external-accounts')).body.accounts.map(({ email }: { email: string }) => email);
  const { status } = await jonas.post(`${REGISTER}/applications`, {
    applicant: { ...applicant, email: 'second@zunt.example' },
    data,
    companyEmail: { name: 'Tideworks', domain: 'zuvedizuz.example' },
  });
  expect([status, application.email.held, await linked()]).toEqual([409, true, expect.not.arrayContaining([application.email.address])]);
  await save([owner('100000')]);
  await transfer((await is()).no);
  await anna.post(`${path}/pay/check`);
  expect([await linked(), (await is()).email]).toEqual([
    expect.arrayContaining([application.email.address]),
    { address: application.email.address },
  ]);
  const accounts = '/api/mailboxes/member/external-accounts';
  const { id } = (await anna.get(accounts)).body.accounts.find(({ email }: { email: string }) => email === application.email.address);
  expect((await anna.post(`${accounts}/${id}`, {}, {}, 'DELETE')).body.error).toMatch('is the address of Velasund Tidal');
  expect(await linked()).toContain(application.email.address);
});

test('an application is formed once, also while a choice of design is still on its way', async () => {
  const { path, save, is, form } = ways(await applied());
  await save([owner('100000')]);
  await transfer((await is()).no);
  const { readable, writable } = new TransformStream<Uint8Array>();
  const Cookie = [...anna.cookies].map((pair) => pair.join('=')).join('; ');
  const headers = { Origin: ORIGIN, Cookie, 'Content-Length': '16' };
  const slow = { method: 'PUT', headers, body: readable, duplex: 'half' } as RequestInit;
  const choosing = app.request(`${ORIGIN}${path}/design`, slow);
  const { created } = (await form()).body;
  const line = writable.getWriter();
  await line.write(Buffer.from('{"design":"sea"}'));
  await line.close();
  expect((await choosing).status).toBe(409);
  expect((await form()).body.created).toBe(created);
});

test('fees are paid once, whichever card or transfer comes how often', async () => {
  const { path, save, is } = ways(await applied());
  expect((await anna.post(`${path}/pay`)).status).toBe(409);
  await save([owner('100000')]);
  const { clientSecret } = (await anna.post(`${path}/pay`)).body;
  expect((await anna.post(`${path}/pay`)).body.clientSecret).toBe(clientSecret);
  expect((await card(clientSecret, '4000 0000 0000 0002')).body.error).toBe('The card was declined');
  expect(await is()).toMatchObject({ status: 'saved', paying: true });
  // This one is slow: the money is promised and not there.
  await card(clientSecret, '4000 0000 0000 0077');
  expect((await is()).status).toBe('saved');
  expect((await anna.post(`${path}/pay`)).body.clientSecret).toBeUndefined();

  const other = ways(await applied());
  await other.save([owner('100000')]);
  const secret = (await anna.post(`${other.path}/pay`)).body.clientSecret;
  await card(secret, '4242424242424242');
  expect((await card(secret, '4242424242424242')).body).toEqual({});
  expect(await other.is()).toMatchObject({ status: 'paid', paid: { amount: '1599.00' } });

  const third = ways(await applied());
  await third.save([owner('100000')]);
  const late = (await anna.post(`${third.path}/pay`)).body.clientSecret;
  await transfer((await third.is()).no);
  expect((await card(late, '4242424242424242')).body.error).toBe('These fees are no longer due');
  expect((await third.is()).status).toBe('paid');
});

test('a transfer that names no application pays the oldest that waits for just this amount, and only one', async () => {
  const { applications } = (await anna.get(REGISTER)).body;
  for (const { no, status } of applications) if (status === 'saved') await transfer(no);
  await transfer('07-100001-34');
  const [older, newer] = [ways(await applied()), ways(await applied())];
  const states = async () => [(await older.is()).status, (await newer.is()).status];
  for (const { save } of [older, newer]) await save([owner('100000')]);
  await transfer('07-100001-34', '1598.00');
  expect(await states()).toEqual(['saved', 'saved']);
  await transfer(`${(await newer.is()).no} and ${(await older.is()).no}`);
  expect(await states()).toEqual(['saved', 'paid']);
  const another = ways(await applied());
  await another.save([owner('100000')]);
  await transfer('07-100001-34');
  expect([...(await states()), (await another.is()).status]).toEqual(['paid', 'paid', 'saved']);
});

test('a project is sold to its company once, with a proof, and gives the stock its value', async () => {
  const { save, is, form } = ways(await applied());
  await save([owner('100000')]);
  await transfer((await is()).no);
  const { created } = (await form()).body;
  const path = `${REGISTER}/${created}`;
  const company = async () => (await anna.get(REGISTER)).body.companies.find(({ id }: { id: string }) => id === created);
  const { project, documents } = await company();
  expect(documents.find(({ id }: { id: string }) => id === project.documentId).kind).toBe('project-document');
  expect((await anna.get(`${path}/documents/${project.documentId}`)).body).toContain('Velasund Tidal');

  const sale = { title: 'Turbine', value: '250000.50', declaration: true };
  expect((await anna.post(`${path}/project-sale`, sale)).body.error).toBe('First upload what proves that you own the project');
  const contentBase64 = Buffer.from('%PDF-1.4 a patent').toString('base64');
  await anna.post(`${path}/documents`, { kind: 'ownership-proof', name: 'patent.pdf', contentBase64 });
  expect((await anna.post(`${path}/project-sale`, { ...sale, value: '1,50' })).status).toBe(400);
  expect((await anna.post(`${path}/project-sale`, { ...sale, declaration: false })).status).toBe(400);
  for (let time = 0; time < 2; time += 1) await anna.post(`${path}/project-sale`, sale);
  const { projectSale, stockValue } = await company();
  expect([projectSale.value, stockValue]).toEqual(['250000.50', { currency: 'CHF', total: '250000.50', perShare: '2.500005' }]);
  await anna.post(`${path}/split`, { shares: '100000000' });
  expect((await company()).stockValue.perShare).toBe('0.0025');
  const { entries } = (await anna.get(`${path}/books`)).body;
  const booked = entries.filter(({ description }: { description: string }) => description.startsWith('Project Turbine'));
  expect(booked).toHaveLength(1);
  await anna.post(`${path}/books/entries/${booked[0].no}/reverse`);
  expect(await company()).toMatchObject({ projectSale: { title: 'Turbine', value: '250000.50' } });
  expect([(await company()).projectSale.bookedAt, (await company()).stockValue]).toEqual([undefined, undefined]);
  await anna.post(`${path}/project-sale`);
  expect((await company()).stockValue.perShare).toBe('0.0025');

  expect((await anna.post(`${path}/papers`, { fields: { 'first-meeting': '1 March' } }, {}, 'PUT')).body.papers[1].open).toBe(0);
  expect((await jonas.get(`${path}/papers`)).status).toBe(404);
  expect((await anna.post(`${path}/listing`, { refPrice: '1.50' })).body.error).toMatch(/once all its steps are done$/);

  // The rest of the way to the exchange, with counsel.
  for (const kind of ['register-filing', 'notarised-resolution'])
    await anna.post(`${path}/documents`, { kind, name: 'a.pdf', contentBase64 });
  // What the company wants to be is proposed until the lawyers accept it; then its card says so too.
  const now = await company();
  expect(now.data).toMatchObject({ street: 'Lantern Quay 2', city: 'Vienna', founded: new Date().toISOString().slice(0, 10) });
  const changed = { ...now.data, issuer: 'Velasund Wave', street: 'Hafenweg 9' };
  await anna.post(path, { data: changed, holders: now.holders }, {}, 'PUT');
  const office = { address: 'Hafenweg 9' };
  expect([(await company()).name, await is()]).toMatchObject([
    'Velasund Tidal',
    {
      data: { issuer: 'Velasund Tidal' },
      zone: { address: 'Lantern Quay 2' },
      proposed: { data: { issuer: 'Velasund Wave' }, zone: office },
    },
  ]);
  await anna.post(`${path}/lawfirm/sent`, { reference: 'DX 1' });
  await jonas.post(`${path}/lawfirm/received`);
  expect([(await company()).name, await is()]).toMatchObject(['Velasund Wave', { data: { issuer: 'Velasund Wave' }, zone: office }]);
  const { contacts } = (await anna.get(`${REGISTER}/contacts`)).body;
  expect(contacts.find(({ email }: { email: string }) => email === now.data.email)).toMatchObject({
    ...{ name: 'Velasund Wave', organization: 'Velasund Wave', street: 'Hafenweg 9' },
  });
  expect((await anna.post(`${path}/listing`, { refPrice: '0.0025' })).status).toBe(200);
  const { symbol, listing } = await company();
  const listings = '/marketplace/api/xchg/listings';
  await anna.post(`${listings}/${listing.id}/submit`);
  expect((await jonas.get(listings)).body.review.map(({ id }: { id: string }) => id)).toContain(listing.id);
  await jonas.post(`${listings}/${listing.id}/review`, { action: 'green-light', note: '' });
  await anna.post(`${listings}/${listing.id}/live`, { gateways: ['zunt'] });
  expect((await anna.get(`/api/xchg/markets/${symbol}`)).body.instrument).toMatchObject({ status: 'listed', units: '100000000' });
  // Its codes come after that.
  await anna.post(`${path}/identifiers`, { isin: 'US0378331005' }, {}, 'PUT');
  expect((await anna.get(`/api/xchg/markets/${symbol}`)).body.instrument.isin).toBe('US0378331005');
  expect((await anna.get(listings)).body.mine.find(({ id }: { id: string }) => id === listing.id).data.isin).toBe('US0378331005');
});

test('whoever holds shares reads the company’s reports, and nobody else does', async () => {
  const { companies: held } = (await jonas.get('/marketplace/api/corporate-shareholdings')).body;
  expect(held).toMatchObject([{ name: 'Lantern Kitchens', shares: '400000', ownership: '40,00 %', downloadable: false }]);
  const report = `${REGISTER}/${held[0].id}/reports/corporate`;
  const elena = await signedIn('seller@zunt.example');
  expect([(await jonas.get(report)).status, (await elena.get(report)).status]).toEqual([200, 404]);
  expect((await elena.get('/exchange/register/example-reports/audit')).headers.get('Content-Type')).toBe('application/pdf');
});

test('where no example brought one, an administrator holds the account for the fees, who pays only where there is no other', async () => {
  const { database } = platform;
  database.exec('delete from register_account');
  const paying = async () => (await anna.get(REGISTER)).body.paying.transfer;
  expect(await paying()).toBeNull();
  const { save } = ways(await applied());
  const { iban } = await paying();
  await save([owner('100000')]);
  expect((await paying()).iban).toBe(iban);
  expect(receivingAccount(database, iban, 'EUR')).toMatchObject({ holder: 'admin', currency: 'EUR' });

  database.exec(`delete from register_account; update people set is_admin = id = 'member'`);
  const alone = ways(await applied());
  await alone.save([owner('100000')]);
  await transfer((await alone.is()).no);
  expect((await alone.is()).status).toBe('paid');
});
