import sharp from 'sharp';
import { expect, test } from 'vitest';
import { wholeContacts } from '#contacts/rules/answers.ts';
import { cardRecord } from '#contacts/rules/card-changes.ts';
import { normalizeContact, type StoredContact } from '#contacts/rules/contact.ts';
import type { ForwardedContactCard } from '#contacts/rules/forwarding.ts';
import { changesBetween } from '#page/rules/record-changes.ts';
import { run } from '../base/data/database.ts';
import { addMailbox, changeMailbox, removeMailbox } from '../mail/mailboxes.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';

const { signedIn, platform } = testPlatform();
const jonas = await signedIn('second@zunt.example');

const book = async (visitor = jonas, profile = 'second'): Promise<StoredContact[]> =>
  wholeContacts((await visitor.get(`/api/contacts?profile=${profile}`)).body.contacts);
const named = async (name: string) => (await book()).filter((contact) => contact.name === name);
const bring = (contacts: unknown[], more = {}, visitor: Visitor = jonas) =>
  visitor.post('/api/contacts/import', { profile: 'second', contacts, ...more });

test('an import changes who is there, keeps what it does not know, and takes no consent from outside', async () => {
  const ann = { name: 'Ann Lee', emails: ['ann@x.example'], notes: 'Met in May', marketingOptIn: true };
  await bring([ann], { allowConsent: true });
  await bring([{ emails: ['ann@x.example'], phones: ['123456'], marketingOptIn: false }]);
  expect(await named('Ann Lee')).toMatchObject([{ notes: 'Met in May', mobilePhone: '123456', marketingOptIn: true }]);
  await bring([{ name: 'Bo', emails: ['bo@x.example'], marketingOptIn: true }]);
  expect(await named('Bo')).toMatchObject([{ marketingOptIn: false }]);
});

test('people who share a number stay two, and a number that comes back does not stand twice', async () => {
  const tom = { name: 'Tom Hale', phones: [{ label: 'main', value: '+43 1 5550' }] };
  await bring([tom]);
  await bring([{ name: 'Ida Hale', phones: ['+43 1 5550'] }]);
  await bring([{ name: 'tom  hale', phones: [{ label: 'work', value: '+4315550' }], notes: 'Sails' }]);
  expect((await book()).filter(({ name }) => /hale/i.test(name))).toMatchObject([
    { name: 'Ida Hale' },
    { phones: [{ label: 'main', value: '+43 1 5550' }], notes: 'Sails' },
  ]);
});

test('a new card is new beside one of the same person, and a repeated request makes no second one', async () => {
  const card = { name: 'Cid', emails: ['office@x.example'] };
  await bring([{ name: 'Dora', emails: ['office@x.example'] }]);
  for (let tries = 0; tries < 2; tries += 1) await bring([card], { asNew: true, requestId: 'r1' });
  expect([(await named('Cid')).length, (await named('Dora')).length]).toEqual([1, 1]);
});

test('a member stands in the book, and what is noted about them stays in it', async () => {
  const member = (await book()).find(({ id }) => id === 'directory:member')!;
  expect(member).toMatchObject({ name: 'Anna Berg', email: 'member@zunt.example', mailboxStatus: 'active' });
  await bring([{ ...member, id: undefined, notes: 'Climbs' }], { allowConsent: true });
  expect((await book()).filter(({ email }) => email === member.email)).toMatchObject([{ id: 'directory:member', notes: 'Climbs' }]);
  const anna = await signedIn('member@zunt.example');
  expect((await book(anna, 'member')).find(({ id }) => id === 'directory:member')?.notes).toBe('');
});

test('a card follows the name of its mailbox until somebody calls them otherwise', async () => {
  const card = async () => (await book()).find(({ id }) => id === 'directory:member-office')!;
  const rename = (name: string) => changeMailbox(platform.database, 'member-office', { name, isOff: false });
  await bring([{ ...(await card()), notes: 'Ground floor' }], { allowConsent: true });
  rename('Berg & Sons');
  expect(await card()).toMatchObject({ name: 'Berg & Sons', notes: 'Ground floor' });
  await bring([{ ...(await card()), firstName: 'Old', lastName: 'Berg', name: 'Old Berg' }], { allowConsent: true });
  rename('Berg & Partner');
  expect(await card()).toMatchObject({ name: 'Old Berg' });
});

test('a mailbox that several read is blocked once nobody may read it', async () => {
  const status = async () => (await book()).find(({ id }) => id === 'directory:studio')!.mailboxStatus;
  const block = (...people: string[]) => {
    for (const person of people) run(platform.database, "update people set password_state = 'blocked' where id = ?", person);
  };
  block('seller');
  expect(await status()).not.toBe('blocked');
  block('admin');
  expect(await status()).toBe('blocked');
  run(platform.database, "update people set password_state = 'own' where id in ('seller', 'admin')");
});

test('two windows change one card, and nothing vanishes unseen', async () => {
  const before = { firstName: 'Finn', lastName: 'Lind', emails: ['finn@x.example'], phones: ['111111', '222222'], notes: '', city: 'Graz' };
  await bring([before], { asNew: true });
  const [{ id } = { id: '' }] = await named('Finn Lind');
  const save = (after: object, sentTo = id) => {
    const changes = changesBetween(cardRecord(before), cardRecord({ ...before, ...after }));
    return jonas.post(`/api/contacts/${sentTo}`, { profile: 'second', contact: {}, changes }, {}, 'PUT');
  };
  await save({ firstName: 'Fynn', phones: ['333333', '222222'] });
  // The second time because an answer was lost.
  for (const _ of 'ab')
    expect((await save({ lastName: 'Lindt', phones: ['111111', '222222', '444444'], notes: 'Sails' })).status).toBe(200);
  const both = { name: 'Fynn Lindt', notes: 'Sails', city: 'Graz', email: 'finn@x.example' };
  expect(await named('Fynn Lindt')).toMatchObject([{ ...both, phones: [{ value: '333333' }, { value: '222222' }, { value: '444444' }] }]);

  const { status, body } = await save({ notes: 'Rows', city: 'Wien' });
  expect([status, body.code, body.conflicts]).toMatchObject([409, 'changed_meanwhile', [{ path: ['notes'], theirs: 'Sails' }]]);
  expect(await named('Fynn Lindt')).toMatchObject([both]);
  expect((await save({ phones: Array.from({ length: 8 }, (_, index) => `90000${index}`) })).body.error).toBe(
    'A contact has room for 8 phone numbers.',
  );
});

test('what is noted about a member in one window stays when another notes something else, and a known book is not sent again', async () => {
  const marta = () => book().then((contacts) => contacts.find(({ id }) => id === 'directory:third')!);
  const before = await marta();
  for (const noted of [{ notes: 'Left' }, { city: 'Linz' }]) {
    const changes = changesBetween(cardRecord(before), cardRecord({ ...before, ...noted }));
    await bring([{ ...before, ...noted }], { allowConsent: true, changes });
  }
  expect(await marta()).toMatchObject({ notes: 'Left', city: 'Linz' });
  const { version } = (await jonas.get('/api/contacts?profile=second')).body;
  const again = () => jonas.get(`/api/contacts?profile=second&known=${version}`);
  expect((await again()).body).toEqual({ version });
  const { contacts, more } = (await jonas.get('/api/contacts?profile=second&first=2')).body;
  expect([contacts.length, more]).toEqual([2, true]);
  await bring([normalizeContact({ name: 'Gus' })]);
  expect((await again()).body.contacts.length).toBeGreaterThan(3);
});

test('a contact is changed and deleted in its own book alone', async () => {
  await bring([{ name: 'Eve', emails: ['eve@x.example'] }]);
  const [eve] = await named('Eve');
  const marta = await signedIn('third@zunt.example');
  expect((await marta.get('/api/contacts?profile=second')).status).toBe(403);
  expect((await marta.post(`/api/contacts/${eve!.id}`, { profile: 'third', contact: { name: 'Mine' } }, {}, 'PUT')).status).toBe(404);
  await jonas.post(
    `/api/contacts/${eve!.id}`,
    { profile: 'second', contact: { name: 'Eve', emails: [], marketingOptIn: true } },
    {},
    'PUT',
  );
  expect(await named('Eve')).toMatchObject([{ email: '', marketingOptIn: true }]);
  expect((await marta.post(`/api/contacts/${eve!.id}`, { profile: 'third' }, {}, 'DELETE')).status).toBe(404);
  await jonas.post(`/api/contacts/${eve!.id}`, { profile: 'second' }, {}, 'DELETE');
  expect(await named('Eve')).toEqual([]);
});

test('who is passed on travels without what was noted about them, and as a code where that is short enough', async () => {
  const cardOf = async (contact: object) =>
    (await jonas.post('/api/contact-forward/card', { profile: 'second', contact })).body as ForwardedContactCard;
  const { contact, vcard, qr } = await cardOf({
    name: 'Ann',
    emails: ['ann@x.example'],
    notes: 'Owes me',
    picture: 'https://spy.example/a.png',
  });
  expect(contact).toMatchObject({ name: 'Ann', emails: [{ value: 'ann@x.example' }], picture: '' });
  expect([vcard.includes('EMAIL;TYPE=INTERNET,HOME:ann@x.example'), vcard.includes('Owes'), !!qr]).toEqual([true, false, true]);
  const emails = Array.from({ length: 8 }, (_, index) => `${index}${'long'.repeat(55)}@x.example`);
  expect(await cardOf({ organization: 'ü'.repeat(160), street: 'ü'.repeat(200), name: 'ü'.repeat(160), emails })).not.toHaveProperty('qr');
});

test('a chosen face is one of the drawn ones; places and addresses are found by what is typed', async () => {
  const choose = (avatar: string) => jonas.post('/api/contact-faces', { profile: 'second', key: 'contact:1', avatar }, {}, 'PUT');
  expect((await choose('beard')).body.faces['contact:1']).toBe('/avatars/beard.svg');
  expect((await choose('../x')).status).toBe(400);
  expect((await jonas.get('/api/postal-places?country=AT&code=6800')).body.places).toHaveLength(2);
  expect((await jonas.get('/api/address-search?q=lindengasse%2014&country=')).body.addresses).toMatchObject([{ city: 'Wien' }]);
  expect((await jonas.get('/api/address-search?q=lindengasse&country=DE')).body.addresses).toEqual([]);
});

test('a photograph that came with a card is its face, for this mailbox alone and whoever the card is passed on to', async () => {
  const photo = (
    await sharp({ create: { width: 8, height: 8, channels: 3, background: '#c03' } })
      .jpeg()
      .toBuffer()
  ).toString('base64');
  await bring([
    { name: 'Hal', emails: ['hal@x.example'], photo },
    { name: 'Ida', emails: ['ida@x.example'], photo: 'no picture' },
    { name: 'Hal again', emails: ['hal2@x.example'] },
  ]);
  const [[hal], [ida], [again]] = await Promise.all([named('Hal'), named('Ida'), named('Hal again')]);
  const faces = async () => (await jonas.get('/api/contact-faces?profile=second')).body.faces;
  const face = (await faces())[`contact:${hal!.id}`];
  expect([(await jonas.get(face)).headers.get('Content-Type'), (await faces())[`contact:${ida!.id}`]]).toEqual(['image/webp', undefined]);
  const marta = await signedIn('third@zunt.example');
  expect((await marta.get(face)).status).toBe(403);
  const { contact } = (await jonas.post('/api/contact-forward/card', { profile: 'second', contact: { name: 'Hal', picture: face } })).body;
  expect(contact.picture).toMatch(/^data:image\/webp;base64,/);

  // Merged into another card, it goes along; and it ends with its contact.
  const remove = (id: string, mergedInto?: string) => jonas.post(`/api/contacts/${id}`, { profile: 'second', mergedInto }, {}, 'DELETE');
  await remove(hal!.id, again!.id);
  expect(await faces()).toMatchObject({ [`contact:${again!.id}`]: face });
  await remove(again!.id);
  expect([Object.values(await faces()).includes(face), (await jonas.get(face)).status]).toEqual([false, 404]);
});

test('whoever loses their mailbox is written to at their private address again', async () => {
  const emails = [
    { label: 'work', value: 'studio@zunt.example' },
    { label: 'home', value: 'ida@x.example' },
  ];
  await bring([{ name: 'Ilka', emails }], { allowConsent: true });
  expect(await named('Ilka')).toMatchObject([{ id: 'directory:studio', email: 'studio@zunt.example' }]);
  removeMailbox(platform.database, 'studio');
  expect(await named('Ilka')).toMatchObject([{ email: 'ida@x.example', secondaryEmail: 'studio@zunt.example' }]);

  // Of whom nothing else was noted, nothing stays.
  addMailbox(platform, { id: 'mia', address: 'mia@zunt.example', name: 'Mia Rast', owner: 'third' });
  const mia = { name: 'Mia Rast', firstName: 'Mia', lastName: 'Rast', emails: [{ label: 'work', value: 'mia@zunt.example' }] };
  await bring([mia], { allowConsent: true });
  expect(await named('Mia Rast')).toMatchObject([{ id: 'directory:mia', firstName: 'Mia' }]);
  removeMailbox(platform.database, 'mia');
  expect(await named('Mia Rast')).toEqual([]);
});

test('a card that was merged goes only as long as nobody has written more on it', async () => {
  await bring([{ name: 'Uma', emails: ['uma@x.example'], notes: 'New' }], { allowConsent: true });
  const [uma] = await named('Uma');
  const merge = (merged: object) => jonas.post(`/api/contacts/${uma!.id}`, { profile: 'second', merged: cardRecord(merged) }, {}, 'DELETE');
  expect((await merge({ ...uma, notes: '' })).body.code).toBe('changed_meanwhile');
  expect((await merge(uma!)).status).toBe(200);
});

test('cards that name a merged one as somebody’s team member name the one that stays, and nobody who is gone', async () => {
  await bring(['Gone', 'Staying'].map((name) => ({ name, emails: [`${name}@x.example`] })));
  const [gone, staying] = [(await named('Gone'))[0]!, (await named('Staying'))[0]!];
  await bring([{ name: 'Boss', teamMemberId: gone.id }], { asNew: true });
  const { status } = await jonas.post(`/api/contacts/${gone.id}`, { profile: 'second', mergedInto: staying.id }, {}, 'DELETE');
  expect([status, (await named('Boss'))[0]!.teamMemberId]).toEqual([200, staying.id]);
  await jonas.post(`/api/contacts/${staying.id}`, { profile: 'second' }, {}, 'DELETE');
  expect((await named('Boss'))[0]!.teamMemberId).toBe('');
});
