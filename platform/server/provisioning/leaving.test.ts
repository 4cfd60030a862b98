import { expect, test } from 'vitest';
import { decimal } from '#exchange/rules/decimal.ts';
import { accountById, openAccount, receivingAccount } from '../bank/accounts.ts';
import { STAFF } from '../bank/answers.ts';
import { book, reverse } from '../bank/book.ts';
import { keepSponsorship } from '../bank/sponsorships.ts';
import { rows } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import { newListing } from '../exchange/listings.ts';
import { addCash } from '../exchange/wallets.ts';
import { PASSWORD, testPlatform, type Visitor } from '../platform.fixture.ts';

const { platform, signedIn, visitor } = testPlatform();
const admin = await signedIn('admin@zunt.example');
const say = async (who: Visitor, profile: string, target: string, body: string) => {
  const sent = { profile, target, body, attachments: [], replyTo: '', clientMessageId: '', clientOwner: '', member: '', sticker: '' };
  return who.post('/api/messages', { ...sent, businessCard: '', sealed: false, viaIxo: false });
};
const wordsIn = async (who: Visitor, profile: string, target: string) =>
  (await who.get(`/api/messages?${new URLSearchParams({ profile, target })}`)).body.messages.map(
    ({ sender, body }: { sender: string; body: string }) => `${sender}: ${body}`,
  );
const file = async (who: Visitor, profile: string, fileName: string) => {
  const about = { categoryCode: 'CA-009', country: 'AT', projectCode: 'P', projectName: 'P', reason: 'Letter', requestId: '' };
  const content = { fileName, contentType: 'application/pdf', contentBase64: Buffer.from('%PDF-1.4').toString('base64') };
  return (await who.post('/api/documents', { ...about, profile, ...content })).body.document.id as string;
};

test('who leaves takes their own things along, and nobody else’s words', async () => {
  const jonas = await signedIn('second@zunt.example');
  const marta = await signedIn('third@zunt.example');
  await say(marta, 'third', 'direct:second', 'The plans are in the blue folder');
  const { group } = (
    await marta.post('/api/message-groups', { profile: 'third', name: 'Plans', memberProfileIds: ['second'], requestId: '' })
  ).body;
  await say(marta, 'third', `group:${group.id}`, 'Here they are');
  const [letter, draft] = [await file(marta, 'third', 'Letter.pdf'), await file(marta, 'third', 'Draft.pdf')];
  const certification = { documentName: 'Letter', templateName: '', contentBytes: 8, sha256: 'a'.repeat(64), signatures: [], history: [] };
  await marta.post('/api/letter-qr', { profile: 'third', documentId: letter, certification });
  await marta.post(`/api/documents/${letter}/share`, { profile: 'third', granteeProfileId: 'second' });
  expect((await jonas.post(`/api/documents/${letter}/countersign`)).status).toBe(200);
  // Marta reads a team mailbox of her organisation, and one of another; and she approves listings.
  const config = async () => (await admin.get('/admin/api/config')).body;
  for (const id of ['seller', 'second']) {
    const { profiles, revisions } = await config();
    const profile = { ...profiles[id], authorizedUsers: [...profiles[id].authorizedUsers, 'third@zunt.example'] };
    expect((await admin.post(`/admin/api/profiles/${id}`, { profile, revision: revisions.profiles }, {}, 'PUT')).status).toBe(200);
  }
  platform.database.exec("insert into exchange_counsel values ('third', 0); insert into roles values ('third', 'organisation', 'atelier')");

  const { revisions } = await config();
  expect((await admin.post('/admin/api/profiles/third', { revision: revisions.profiles }, {}, 'DELETE')).status).toBe(200);

  expect(await wordsIn(jonas, 'second', 'direct:third')).toContain('Marta Keller: The plans are in the blue folder');
  expect(await wordsIn(jonas, 'second', `group:${group.id}`)).toEqual(['Marta Keller: Here they are']);
  expect((await say(jonas, 'second', 'direct:third', 'Thank you')).status).toBe(409);
  const directory = (await jonas.get('/api/message-directory?profile=second')).body;
  expect(directory.former).toMatchObject([{ id: 'third', name: 'Marta Keller' }]);
  expect(JSON.stringify([directory.users, directory.groups])).not.toContain('third');
  expect((await jonas.get(`/api/documents/${letter}`)).status).toBe(200);
  expect((await jonas.get(`/verify/${letter}`)).body).toContain('Countersigned by Jonas Weber');
  expect((await jonas.get(`/api/documents/${draft}`)).status).toBe(404);

  const { accounts } = (await admin.get('/admin/api/passwords')).body;
  expect(accounts).toContainEqual(expect.objectContaining({ email: 'third@zunt.example', name: 'Marta Keller', hasMailbox: false }));
  expect((await marta.get('/api/mailboxes')).body.mailboxes).toMatchObject([{ id: 'second' }]);
  expect(
    rows(platform.database, "select 1 from exchange_counsel where person = 'third' union select 1 from roles where person = 'third'"),
  ).toEqual([]);
});

test('a new name reaches everything but what was signed', async () => {
  const { profiles, revisions } = (await admin.get('/admin/api/config')).body;
  const anna = await signedIn('member@zunt.example');
  const signed = await file(anna, 'member', 'Signed.pdf');
  const profile = { ...profiles.member, displayName: 'Anna Gruber' };
  const write = await admin.post('/admin/api/profiles/member', { profile, revision: revisions.profiles }, {}, 'PUT');
  expect(write.body.profiles.member.signature.name).toBe('Anna Gruber');
  const { identity, mailboxes } = (await anna.get('/api/mailboxes')).body;
  // Her second mailbox is her firm's.
  expect([identity.name, ...mailboxes.map(({ displayName }: { displayName: string }) => displayName)]).toEqual([
    'Anna Gruber',
    'Anna Gruber',
    'Berg & Partner',
  ]);
  expect(JSON.stringify((await anna.get('/auth/examples')).body.people)).toContain('Anna Gruber');
  const { documents } = (await anna.get('/api/documents?profile=member')).body;
  expect(documents.find(({ id }: { id: string }) => id === signed).editor).toBe('Anna Berg');
});

test('an account ends only where nobody loses anything by it', async () => {
  const end = (who: Visitor) => who.post('/api/account/delete', { password: PASSWORD });
  const aiko = await signedIn('new@zunt.example');
  expect((await aiko.get('/api/account/deletion')).body.selfService).toBe(true);
  const { database } = platform;
  database.exec("update bank_accounts set holder = 'second' where holder = 'new'");
  const account = openAccount(database, { holder: 'new', type: 'private', currency: 'EUR' });
  const gift = openAccount(database, { holder: 'new', type: 'private', currency: 'EUR', awaited: 'otto@x.example' });
  keepSponsorship(database, { account: gift.id, sponsor: 'new', relation: 'family', email: 'otto@x.example' }, false);
  const entry = { debit: 'gl:cash', credit: `acc:${account.id}`, amount: 100, currency: 'EUR', text: 'Money' };
  const booking = book(database, entry, { as: 'bank' });
  expect((await end(aiko)).body.error).toBe('You still have money at the bank.');
  reverse(database, 'admin', String(booking));
  newListing(database, personById(database, 'new')!, { kind: 'share' });
  addCash(database, 'new', 'EUR', decimal('0.000015'));
  for (const sql of [
    "insert into exchange_holdings values ('new', 'ACME', '150000')",
    "insert into exchange_cash values ('new', 'USD', '12.5')",
    `insert into exchange_actions select 999, symbol, 'coupon', '2026-01-01', 'due', '4.00', null from exchange_securities limit 1;
     insert into exchange_action_shares values (999, 'new', '1', '4.00')`,
    "insert into crypto_coins values ('new', 'BTC', 'Bitcoin', '1', '')",
    `insert into companies (id, no, owner, record, updated_at) values ('aikos', 999, 'new', '{}', 0);
     insert into company_holders (company, place, id, name, email, address, shares, words) values ('aikos', 0, 'h', 'Jonas', 'second@zunt.example', '', '10', 'jonas')`,
  ]) {
    platform.database.exec(`savepoint held; ${sql}`);
    expect([sql, (await end(aiko)).status]).toEqual([sql, 409]);
    platform.database.exec('rollback to held; release held');
  }
  platform.database.exec(`insert into shops (id, name, owner) values ('aiko', 'Aiko', 'new'); insert into shop_keepers values ('aiko', 'second');
    insert into shop_pages (shop, slug, name, draft, live) values ('aiko', '', '', '{"blocks":[]}', '{"blocks":[]}')`);
  const shop = async () => (await visitor().get('/marketplace/shop/aiko')).body;
  expect(await shop()).toContain('Aiko');
  expect((await end(aiko)).status).toBe(200);
  expect(await shop()).not.toContain('Aiko');
  expect((await aiko.get('/api/mailboxes')).status).toBe(401);
  // The book keeps the account, whose number nobody gets again; a present waits on for whoever it is for.
  expect([accountById(database, account.id)!.holder, receivingAccount(database, account.number, 'EUR')]).toEqual([null, undefined]);
  expect(() => book(database, entry, { as: 'staff', by: 'admin' })).toThrow('closed');
  expect(openAccount(database, { holder: 'second', type: 'private', currency: 'EUR' }).number > gift.number).toBe(true);
  const staff = await signedIn('admin@zunt.example');
  expect((await staff.get(STAFF)).body.accounts.find(({ id }: { id: string }) => id === gift.id)?.holderEmail).toBe('otto@x.example');
});
