import { readdirSync } from 'node:fs';
import sharp from 'sharp';
import { expect, onTestFinished, test, vi } from 'vitest';
import { tickOf } from '#messenger/rules/message-text.ts';
import type { ChatMessage, ChatPage } from '#messenger/rules/records.ts';
import { filesFolder } from '../base/settings.ts';
import { changeMailbox, setReaders } from '../mail/mailboxes.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';

const { platform, signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const marta = await signedIn('third@zunt.example');
const jonas = await signedIn('second@zunt.example');
const TO_MARTA = { profile: 'member', target: 'direct:third' };
const TO_ANNA = { profile: 'third', target: 'direct:member' };
const TOWER = 'group:tower';

const read = async (visitor: Visitor, where: { profile: string; target: string }, more = ''): Promise<ChatPage> =>
  (await visitor.get(`/api/messages?${new URLSearchParams(where)}${more}`)).body;
const send = async (visitor: Visitor, post: object): Promise<ChatMessage> => (await visitor.post('/api/messages', post)).body.message;
const change = (visitor: Visitor, method: 'PUT' | 'PATCH' | 'DELETE', path: string, body?: object) => visitor.post(path, body, {}, method);
const last = (page: ChatPage): ChatMessage => page.messages!.at(-1)!;

test('a message is taken once, however often it is sent', async () => {
  const post = { ...TO_MARTA, body: 'Once', clientMessageId: 'a-1', clientOwner: 'member' };
  const ids = [await send(anna, post), await send(anna, post), await send(anna, { ...post, body: 'Twice' })].map(({ id }) => id);
  expect(new Set(ids).size).toBe(1);
  const { messages } = await read(marta, TO_ANNA);
  expect(messages!.filter(({ body }) => body === 'Once' || body === 'Twice')).toHaveLength(1);
  // Another member's id is not in the way.
  expect((await send(marta, { ...TO_ANNA, body: 'Mine', clientMessageId: 'a-1' })).body).toBe('Mine');
  expect((await anna.post('/api/messages', { ...post, clientMessageId: 'a-2', clientOwner: 'second' })).status).toBe(403);
});

test('nobody reads, writes or changes what is not theirs', async () => {
  const message = await send(anna, { ...TO_MARTA, body: 'Hers' });
  const asJonas = { profile: 'second', target: 'direct:member' };
  const refusals = [
    jonas.get('/api/messages?profile=member&target=direct:third'),
    jonas.post('/api/messages', { ...TO_MARTA, body: 'In her name' }),
    change(jonas, 'PATCH', `/api/messages/${message.id}`, { ...asJonas, body: 'Changed' }),
    jonas.post(`/api/messages/${message.id}/reactions`, { ...asJonas, emoji: '👍' }),
    jonas.post(`/api/messages/${message.id}/forward`, { ...asJonas, from: 'direct:member' }),
    jonas.get(`/api/messages/${message.id}/media/0?profile=second&target=direct:member`),
    jonas.post('/api/messages', { profile: 'second', target: 'group:nowhere', body: 'Hello' }),
    jonas.post('/api/messages', { profile: 'second', target: 'contact:example-1', body: 'Hello' }),
    change(jonas, 'PUT', '/api/message-groups/nowhere/members', { profile: 'second', memberProfileIds: ['second'] }),
    change(marta, 'PATCH', `/api/messages/${message.id}`, { ...TO_ANNA, body: 'Changed' }),
  ];
  for (const { status } of await Promise.all(refusals)) expect(status).toBeGreaterThanOrEqual(400);
  // What is not there for Jonas is not deleted by him either.
  await change(jonas, 'DELETE', `/api/messages/${message.id}?profile=second&target=direct:member`);
  expect(last(await read(anna, TO_MARTA))).toEqual(message);
});

test('a member hears of a change by its stamp, and who has read what', async () => {
  const sent = await send(anna, { ...TO_MARTA, body: 'Are you there?' });
  const before = await read(anna, TO_MARTA);
  expect(before.receipts!.read! < sent.sentAt).toBe(true);
  await read(marta, TO_ANNA);
  const after = await read(anna, TO_MARTA, `&known=${before.stamp}`);
  expect([after.unchanged, after.messages, after.receipts!.read, after.presence!.online]).toEqual([true, undefined, sent.sentAt, true]);

  await marta.post('/api/messages/typing', TO_ANNA);
  expect((await read(anna, TO_MARTA)).typing).toEqual(['Marta Keller']);
  await marta.post(`/api/messages/${sent.id}/reactions`, { ...TO_ANNA, emoji: '👍' });
  expect(last(await read(anna, TO_MARTA, `&known=${before.stamp}`)).reactions).toEqual({ third: '👍' });
  await marta.post(`/api/messages/${sent.id}/reactions`, { ...TO_ANNA, emoji: '👍' });
  expect(last(await read(anna, TO_MARTA)).reactions).toBeUndefined();
});

test('a message can be answered, changed, passed on and taken back', async () => {
  const first = await send(anna, { ...TO_MARTA, body: 'At tne' });
  const answer = await send(marta, { ...TO_ANNA, body: 'When?', replyTo: first.id });
  await change(anna, 'PATCH', `/api/messages/${first.id}`, { ...TO_MARTA, body: 'At ten' });
  const page = await read(marta, TO_ANNA);
  expect(last(page).replyTo).toMatchObject({ id: first.id, text: 'At ten', sender: 'Anna Berg' });
  expect(page.messages!.at(-2)).toMatchObject({ body: 'At ten', editedAt: expect.any(String) });

  const forward = { profile: 'third', target: TOWER, from: 'direct:member', clientMessageId: 'f-1' };
  await marta.post(`/api/messages/${first.id}/forward`, forward);
  await marta.post(`/api/messages/${first.id}/forward`, forward);
  const inGroup = (await read(jonas, { profile: 'second', target: TOWER })).messages!.filter(({ body }) => body === 'At ten');
  expect(inGroup).toMatchObject([{ forwarded: true, senderProfileId: 'third' }]);

  // One's own goes for everybody, another's for oneself.
  await change(anna, 'DELETE', `/api/messages/${first.id}?${new URLSearchParams(TO_MARTA)}`);
  await change(anna, 'DELETE', `/api/messages/${answer.id}?${new URLSearchParams(TO_MARTA)}`);
  expect(last(await read(anna, TO_MARTA))).toMatchObject({ id: first.id, body: '', deletedAt: expect.any(String) });
  expect(last(await read(marta, TO_ANNA))).toMatchObject({ id: answer.id, replyTo: { text: 'This message was deleted' } });
});

test('an edit or reaction that is sent again after a lost answer undoes nothing that came since', async () => {
  const { id } = await send(anna, { ...TO_MARTA, body: 'At tne' });
  const edit = (body: string, requestId: string) => change(anna, 'PATCH', `/api/messages/${id}`, { ...TO_MARTA, body, requestId });
  await edit('At ten', 'e-1');
  await edit('At eleven', 'e-2');
  expect((await edit('At ten', 'e-1')).body.message.body).toBe('At eleven');
  const react = (emoji: string, wanted: boolean) => marta.post(`/api/messages/${id}/reactions`, { ...TO_ANNA, emoji, wanted });
  for (const [emoji, wanted, left] of [
    ['👍', true, '👍'],
    ['👍', true, '👍'],
    ['❤️', false, '👍'],
    ['👍', false, undefined],
  ] as const)
    expect((await react(emoji, wanted)).body.message.reactions?.third).toBe(left);
});

test('files come first, and only the conversation that they were sent to can have them', async () => {
  const upload = (query: object) =>
    anna.post(`/api/messages/media?${new URLSearchParams({ ...query, name: 'plan.txt' })}`, 'The plan', { 'Content-Type': 'text/plain' });
  const { media } = (await upload(TO_MARTA)).body;
  const attachments = [{ media, name: 'plan.txt' }];
  expect((await anna.post('/api/messages', { profile: 'member', target: 'direct:second', attachments })).status).toBe(400);
  const message = await send(anna, { ...TO_MARTA, attachments });
  expect(message).toMatchObject({ body: '', attachments: [{ name: 'plan.txt', contentType: 'text/plain' }] });
  const address = `/api/messages/${message.id}/media/0?${new URLSearchParams(TO_ANNA)}`;
  expect((await marta.get(address)).body).toBe('The plan');
  const inline = await send(anna, {
    ...TO_MARTA,
    attachments: [{ name: 'a.pdf', contentType: 'application/pdf', dataUrl: `data:application/pdf;base64,${btoa('%PDF')}` }],
  });
  expect(inline.attachments).toMatchObject([{ name: 'a.pdf', media: expect.any(String) }]);
  const address2 = { name: 'a.pdf', contentType: 'application/pdf', dataUrl: 'javascript:alert(1)' };
  expect((await anna.post('/api/messages', { ...TO_MARTA, attachments: [address2] })).status).toBe(400);

  await change(anna, 'DELETE', `/api/messages/${message.id}?${new URLSearchParams(TO_MARTA)}`);
  expect((await marta.get(address)).status).toBe(404);
});

test('the pictures of a card go from the disk once nothing names them', async () => {
  const kept = (): string[] =>
    readdirSync(filesFolder(platform.settings), { recursive: true, encoding: 'utf8' }).filter((path) => /^message.*[\\/]/.test(path));
  const upload = () => anna.post(`/api/messages/media?${new URLSearchParams(TO_MARTA)}`, 'The plan', { 'Content-Type': 'text/plain' });
  await upload();
  const before = kept();
  const picture = await sharp({ create: { width: 90, height: 50, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  const side = `data:image/png;base64,${picture.toString('base64')}`;
  const { media } = (await anna.post('/api/messages/media/card', { ...TO_MARTA, front: side, back: side })).body;
  const { id } = await send(anna, { ...TO_MARTA, attachments: [{ media, name: 'Business card.gif' }] });
  expect(kept()).toHaveLength(before.length + 2);
  await change(anna, 'DELETE', `/api/messages/${id}?${new URLSearchParams(TO_MARTA)}`);
  // Until then it may be sent once more.
  const tomorrow = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 25 * 3600_000);
  await upload();
  tomorrow.mockRestore();
  await vi.waitFor(() => expect(kept()).toEqual(before), { timeout: 10_000 });
});

test('a contact that was passed on is kept once', async () => {
  const contact = { name: 'Claire Fontaine', emails: [{ value: 'claire@galerie-fontaine.example' }], phones: [{ value: '+33 1 234' }] };
  const { id } = await send(anna, { ...TO_MARTA, contact });
  const save = async () => (await marta.post('/api/contact-forward/save', { ...TO_ANNA, message: id })).body.merged;
  expect([await save(), await save()]).toEqual([false, true]);
  // An office has one address for all who work there.
  const colleague = { name: 'Eva Lindner', emails: contact.emails, phones: [{ value: '+33 6 999' }] };
  const { id: other } = await send(anna, { ...TO_MARTA, contact: colleague });
  expect((await marta.post('/api/contact-forward/save', { ...TO_ANNA, message: other })).body.merged).toBe(false);
  const most = { name: 'A', emails: Array.from({ length: 400 }, () => ({ value: 'a@b.example' })) };
  expect((await anna.post('/api/messages', { ...TO_MARTA, contact: most })).status).toBe(413);
  const { contacts } = (await marta.get('/api/contacts?profile=third')).body;
  expect(contacts.filter(({ name }: { name: string }) => name === 'Claire Fontaine')).toMatchObject([{ mobilePhone: '+33 1 234' }]);
});

test('a PDF shows its first page, and what cannot be drawn holds up nobody', async () => {
  const { messages } = await read(anna, { profile: 'member', target: 'direct:second' });
  const plans = messages!.find(({ attachments }) => attachments?.[0]?.contentType === 'application/pdf')!;
  const page = (id: string, target: string) => anna.get(`/api/messages/${id}/media/0/page?profile=member&target=${target}`);
  const broken = { name: 'a.pdf', contentType: 'application/pdf', dataUrl: `data:application/pdf;base64,${btoa('%PDF-1.7 nothing')}` };
  const notes = { name: 'a.txt', contentType: 'text/plain', dataUrl: `data:text/plain;base64,${btoa('Nothing to draw')}` };
  const { id } = await send(anna, { ...TO_MARTA, attachments: [broken] });
  const { id: plain } = await send(anna, { ...TO_MARTA, attachments: [notes] });
  const [none, picture] = await Promise.all([page(id, 'direct:third'), page(plans.id, 'direct:second')]);
  expect((await page(plain, 'direct:third')).status).toBe(204);
  expect([none.status, picture.status, picture.headers.get('Content-Type')]).toEqual([404, 200, 'image/jpeg']);
});

test('what an encrypted message says stands on its own page, for its conversation alone', async () => {
  const { media } = (await anna.post(`/api/messages/media?${new URLSearchParams(TO_MARTA)}`, 'The code', { 'Content-Type': 'text/plain' }))
    .body;
  const message = await send(anna, { ...TO_MARTA, body: 'The code is 4711', attachments: [{ media, name: 'code.txt' }], sealed: true });
  expect(message).toMatchObject({ body: '', sealed: { qr: `/mail/encrypted/${message.sealed!.token}/code` } });
  expect((await marta.get(message.sealed!.qr)).headers.get('Content-Type')).toBe('image/svg+xml');
  expect(message.attachments).toBeUndefined();
  const page = `/mail/encrypted/${message.sealed!.token}`;
  expect([(await marta.get(page)).status, (await marta.get(`${page}/0`)).body, (await jonas.get(page)).status]).toEqual([
    200,
    'The code',
    404,
  ]);
  await change(anna, 'DELETE', `/api/messages/${message.id}?${new URLSearchParams(TO_MARTA)}`);
  expect((await marta.get(page)).status).toBe(404);
});

test('with the lock on, cards, stickers and what is passed on are locked too', async () => {
  const contact = { name: 'Claire Moreau', emails: [{ value: 'moreau@galerie.example' }] };
  const plain = await send(anna, { ...TO_MARTA, contact });
  const options = { ...TO_MARTA, from: TO_MARTA.target, sealed: true };
  const passedOn = (await anna.post(`/api/messages/${plain.id}/forward`, options)).body.message as ChatMessage;
  const sticker = await send(anna, {
    ...TO_MARTA,
    sticker: (await anna.get('/api/stickers')).body.packs[0].stickers[0].id,
    sealed: true,
  });
  expect([passedOn.contact, passedOn.forwarded, sticker.sticker]).toEqual([undefined, true, undefined]);
  const pageOf = async ({ sealed }: ChatMessage) => (await marta.get(`/mail/encrypted/${sealed!.token}`)).body;
  expect(await pageOf(passedOn)).toContain('Claire Moreau');
  expect(await pageOf(sticker)).toContain('class="sealed-sticker"');
  expect((await marta.post('/api/contact-forward/save', { ...TO_ANNA, message: passedOn.id })).body).toEqual({ merged: false });
});

test('the chat list knows the latest of each conversation, and what waits to be read', async () => {
  const latest = async (visitor: Visitor, profile: string) => (await visitor.get(`/api/messages/latest?profile=${profile}`)).body.latest;
  await read(marta, TO_ANNA);
  await send(anna, { ...TO_MARTA, body: 'One' });
  await send(anna, { ...TO_MARTA, body: 'Two' });
  expect((await latest(marta, 'third'))['direct:member']).toMatchObject({ text: 'Two', unread: 2, own: false, kind: 'message' });
  expect((await latest(anna, 'member'))['direct:third']).toMatchObject({ text: 'Two', unread: 0, own: true });
  expect((await latest(anna, 'member'))['direct:seller']).toMatchObject({ kind: 'call', unread: 1 });

  await marta.post('/api/messages/conversation', { ...TO_ANNA, action: 'delete' });
  expect((await latest(marta, 'third'))['direct:member']).toBeUndefined();
  expect((await read(marta, TO_ANNA)).messages).toEqual([]);
  expect((await read(anna, TO_MARTA)).messages!.length).toBeGreaterThan(2);

  await marta.post('/api/messages/conversation', { ...TO_ANNA, action: 'block' });
  await send(anna, { ...TO_MARTA, body: 'Three' });
  expect((await read(marta, TO_ANNA)).messages).toEqual([]);
  expect((await read(anna, TO_MARTA)).presence).toEqual({});
  await marta.post('/api/messages/conversation', { ...TO_ANNA, action: 'unblock' });
  await send(anna, { ...TO_MARTA, body: 'Four' });
  expect((await read(marta, TO_ANNA)).messages!.map(({ body }) => body)).toEqual(['Four']);
  // What was written meanwhile never came, however much she reads later.
  const sent = (await read(anna, TO_MARTA)).messages!;
  expect(sent.slice(-2).map((one) => tickOf(one, { read: sent.at(-1)!.sentAt }))).toEqual(['sent', 'read']);
});

test('the chat list tells of each kind of change the next time it is asked', async () => {
  const listed = async () => (await marta.get('/api/messages/latest?profile=third')).body.latest['direct:member'];
  await send(anna, { ...TO_MARTA, body: 'First' });
  const { id } = await send(anna, { ...TO_MARTA, body: 'Secnd' });
  expect(await listed()).toMatchObject({ text: 'Secnd', unread: 2 });
  const { id: hidden } = await send(anna, { ...TO_MARTA, body: 'Third' });
  const changes: [change: () => unknown, wanted: object][] = [
    [() => change(marta, 'DELETE', `/api/messages/${hidden}?${new URLSearchParams(TO_ANNA)}`), { text: 'Secnd', unread: 2 }],
    [() => change(anna, 'PATCH', `/api/messages/${id}`, { ...TO_MARTA, body: 'Second' }), { text: 'Second', unread: 2 }],
    [() => read(marta, TO_ANNA), { unread: 0, online: false }],
    [() => change(anna, 'DELETE', `/api/messages/${id}?${new URLSearchParams(TO_MARTA)}`), { kind: 'deleted' }],
    [() => anna.get('/api/messages/latest?profile=member'), { online: true }],
    [() => changeMailbox(platform.database, 'member', { name: 'Anna Weber', isOff: false }), { sender: 'Anna Weber' }],
    [() => anna.post('/api/messages/conversation', { ...TO_MARTA, action: 'block' }), { online: false }],
    [() => anna.post('/api/messages/conversation', { ...TO_MARTA, action: 'unblock' }), { online: true }],
  ];
  // Everybody has been away for a while.
  vi.setSystemTime(Date.now() + 30_000);
  onTestFinished(() => void vi.useRealTimers());
  for (const [make, wanted] of changes) {
    await make();
    expect(await listed()).toMatchObject(wanted);
  }
});

test('a new group is listed before anybody writes, until it is deleted; and who has arranged their chats is told elsewhere', async () => {
  const wanted = { profile: 'member', name: 'Summer table', memberProfileIds: ['third'], requestId: crypto.randomUUID() };
  const { id } = (await anna.post('/api/message-groups', wanted)).body.group;
  const target = `group:${id}`;
  const latest = async () => (await marta.get('/api/messages/latest?profile=third')).body;
  const { latest: chats, arranged } = await latest();
  expect(chats[target]).toMatchObject({ text: 'New group', unread: 0 });
  await marta.post('/api/messages/conversation', { profile: 'third', target, action: 'delete' });
  expect((await latest()).latest[target]).toBeUndefined();
  expect((await latest()).arranged).toBe(arranged);
  await change(marta, 'PUT', '/api/messages/pins', { profile: 'third', pins: [target] });
  expect((await latest()).arranged).not.toBe(arranged);
});

test('a chat is cleared up to what its owner has seen of it', async () => {
  const seen = await send(anna, { ...TO_MARTA, body: 'Seen' });
  const since = await send(anna, { ...TO_MARTA, body: 'Since' });
  await marta.post('/api/messages/conversation', { ...TO_ANNA, action: 'delete', upTo: seen.sentAt });
  const { latest } = (await marta.get('/api/messages/latest?profile=third')).body;
  expect(latest['direct:member']).toMatchObject({ unread: 1, text: 'Since' });
  expect((await read(marta, TO_ANNA)).messages!.map(({ id }) => id)).toEqual([since.id]);
});

test('a group begins once and grows', async () => {
  const group = { profile: 'member', name: 'Winter table', memberProfileIds: ['third'], requestId: crypto.randomUUID() };
  const { id } = (await anna.post('/api/message-groups', group)).body.group;
  expect((await anna.post('/api/message-groups', group)).body.group.id).toBe(id);
  const ofGroup = { profile: 'member', target: `group:${id}` };
  const { stamp } = await read(anna, ofGroup);
  const grown = await change(marta, 'PUT', `/api/message-groups/${id}/members`, {
    profile: 'third',
    memberProfileIds: ['second', 'third'],
  });
  expect(grown.body.group.memberProfileIds).toEqual(['member', 'third', 'second']);
  // Who has it open learns of it, though nobody wrote.
  expect((await read(anna, ofGroup, `&known=${stamp}`)).memberProfileIds).toEqual(['member', 'third', 'second']);
  // Whoever has blocked the one who adds is left out without a word.
  await marta.post('/api/messages/conversation', { ...TO_ANNA, action: 'block' });
  const without = (await anna.post('/api/message-groups', { ...group, name: 'Spring', requestId: '' })).body.group;
  await marta.post('/api/messages/conversation', { ...TO_ANNA, action: 'unblock' });
  expect(without.memberProfileIds).toEqual(['member']);
  const { groups, users } = (await jonas.get('/api/message-directory?profile=second')).body;
  expect(groups.map(({ name }: { name: string }) => name)).toEqual(['Tower project', 'Winter table']);
  expect(users).toContainEqual({ id: 'third', name: 'Marta Keller', address: 'third@zunt.example', face: '', blocked: false });
});

test('what an assistant passed on is announced once by that of the other, unless it was read before', async () => {
  const inbox = async () => (await marta.get('/api/messages/relay-inbox?profile=third')).body.messages;
  await inbox();
  await send(anna, { ...TO_MARTA, body: 'Lunch at one?', viaIxo: true });
  await send(anna, { ...TO_MARTA, body: 'By hand' });
  expect(await inbox()).toEqual([{ sender: expect.stringContaining('Anna'), body: 'Lunch at one?' }]);
  expect(await inbox()).toEqual([]);
  // One at a time, the oldest first.
  for (const body of ['Soup?', 'Or bread?']) await send(anna, { ...TO_MARTA, body, viaIxo: true });
  expect([await inbox(), await inbox(), await inbox()].map(([first]) => first?.body)).toEqual(['Soup?', 'Or bread?', undefined]);
  await send(anna, { ...TO_MARTA, body: 'Or at two?', viaIxo: true });
  await read(marta, TO_ANNA);
  expect(await inbox()).toEqual([]);
  const asJonas = () => jonas.get('/api/messages/relay-inbox?profile=third');
  expect((await asJonas()).status).toBeGreaterThanOrEqual(400);
  // Who only reads along hears nothing, and takes nothing away.
  await send(anna, { ...TO_MARTA, body: 'Or at three?', viaIxo: true });
  setReaders(platform.database, 'third', ['third', 'second']);
  expect((await asJonas()).body.messages).toEqual([]);
  setReaders(platform.database, 'third', ['third']);
  expect(await inbox()).toHaveLength(1);
  // What came to another mailbox of their own is told as well.
  await send(marta, { ...TO_ANNA, target: 'direct:member-office', body: 'At the office?', viaIxo: true });
  expect((await anna.get('/api/messages/relay-inbox?profile=member')).body.messages).toMatchObject([{ body: 'At the office?' }]);
});

test('what everybody has read stays read when somebody joins the group', async () => {
  const made = await anna.post('/api/message-groups', { profile: 'member', name: 'Ropes', memberProfileIds: ['second'] });
  const target = `group:${made.body.group.id}`;
  const sent = await send(anna, { profile: 'member', target, body: 'Read by all' });
  await read(jonas, { profile: 'second', target });
  const wanted = { profile: 'member', memberProfileIds: ['third'] };
  expect((await change(anna, 'PUT', `/api/message-groups/${made.body.group.id}/members`, wanted)).status).toBe(200);
  const isRead = async ({ sentAt }: ChatMessage) => (await read(anna, { profile: 'member', target })).receipts!.read! >= sentAt;
  expect(await isRead(sent)).toBe(true);
  expect(await isRead(await send(anna, { profile: 'member', target, body: 'Not yet' }))).toBe(false);
});
