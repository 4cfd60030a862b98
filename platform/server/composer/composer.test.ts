import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { forwardedFile, namesOf, withNames, withoutComing } from '#composer/rules/kept-contents.ts';
import type { ComposePayload } from '#composer/rules/records.ts';
import { keptFile } from '../base/files/kept-files.ts';
import { FILES, filesOfMail, holdFiles } from '../mail/store.ts';
import { testPlatform } from '../platform.fixture.ts';
import { PIECE } from './uploads.ts';

const { platform, signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');

const message = (more: Partial<ComposePayload> = {}): ComposePayload => ({
  profile: 'member',
  to: 'second@zunt.example',
  cc: '',
  bcc: '',
  subject: 'Hello',
  body: 'Good morning',
  bodyHtml: '<div>Good <b>morning</b><script>x()</script></div>',
  forwardedHtml: '',
  signatureHtml: '',
  signaturePlain: '',
  signatureRemoved: true,
  attachments: [],
  encrypted: false,
  fromAddress: '',
  ...more,
});
const file = (content: string) => ({ name: 'a.txt', contentBase64: Buffer.from(content).toString('base64'), contentType: 'text/plain' });
const listed = async (visitor: typeof anna, profile: string, folder: string) => {
  const { body } = await visitor.get(`/api/mail?profile=${profile}&folder=${folder}&top=5000`);
  return body.messages as { id: string; subject: string }[];
};
const read = async (visitor: typeof anna, profile: string, id: string) => (await visitor.get(`/api/mail/${id}?profile=${profile}`)).body;

test('a message being written has one draft, wherever it is saved and whatever answer is lost', async () => {
  const save = async (more: object) => (await anna.post('/api/mail/draft', { ...message(), requestId: 'm1', draftId: '', ...more })).body;
  const files = () => readdirSync(join(platform.settings.dataFolder, 'files', 'mail')).length;
  const before = files();
  const first = await save({ attachments: [file('one')] });
  const { id } = first.draft;
  expect(await save({ subject: 'Lost answer', attachments: [file('two')] })).toMatchObject({ draft: { id } });
  expect(await save({ requestId: '', draftId: id, profile: 'member-office', subject: 'Moved', attachments: [file('two')] })).toMatchObject({
    draft: { id },
  });
  await vi.waitUntil(() => files() === before + 1, { timeout: 10_000 });
  expect((await listed(anna, 'member', 'drafts')).map((draft) => draft.id)).not.toContain(id);
  expect((await anna.get(`/api/mail/draft/${id}?profile=member-office`)).body).toMatchObject({
    to: ['second@zunt.example'],
    subject: 'Moved',
    forwardedHtml: '',
    attachments: [{ name: 'a.txt', size: 3, contentType: 'text/plain', contentBase64: file('two').contentBase64 }],
  });
  const signatureAfter = async (more: Partial<ComposePayload>) => {
    const { draft } = await save({ requestId: '', draftId: id, signatureHtml: '<p>Anna</p>', signatureRemoved: false, ...more });
    return (await anna.get(`/api/mail/draft/${draft.id}?profile=member`)).body.signatureHtml;
  };
  const ownSignature = true;
  expect([
    await signatureAfter({}),
    await signatureAfter({ ownSignature }),
    await signatureAfter({ ownSignature, signatureRemoved: true }),
  ]).toEqual([undefined, '<p>Anna</p>', '']);

  // Nobody else's draft is changed by naming it.
  const other = await jonas.post('/api/mail/draft', { ...message({ profile: 'second' }), draftId: id, requestId: 'm1' });
  expect(other.body.draft.id).not.toBe(id);
  expect((await jonas.get(`/api/mail/draft/${id}?profile=second`)).status).toBe(404);
});

test('a later save brings the names of what the server has, and gets it back whole', async () => {
  const picture = `<p>Look <img src="data:image/png;base64,${'QUJD'.repeat(50)}"></p>`;
  const whole = { ...message({ bodyHtml: picture, attachments: [file('one'), file('two')] }), requestId: 'k1', draftId: '', edits: 1 };
  const save = async (more: object) => anna.post('/api/mail/draft', { ...whole, ...more });
  const { draft } = (await save({})).body;
  const names = namesOf(whole, draft.kept);
  const [first, second] = whole.attachments;
  const later = { ...whole, bodyHtml: `<h1>Later</h1>${picture}`, attachments: [second!, first!], edits: 2 };
  const short = withNames(later, names);
  expect(JSON.stringify(short)).not.toMatch(/QUJD|b25l/);
  expect((await save(short)).status).toBe(200);
  const kept = async (id = draft.id) => (await anna.get(`/api/mail/draft/${id}?profile=member`)).body;
  expect(await kept()).toMatchObject({ editableHtml: later.bodyHtml, attachments: later.attachments });

  // A save that was overtaken by a newer one takes nothing back.
  await save({ subject: 'Overtaken' });
  expect((await kept()).subject).toBe('Hello');
  expect((await save({ ...short, requestId: 'k2' })).body).toMatchObject({ code: 'CONTENT_UNAVAILABLE' });

  // What the draft has need not go up again with the send.
  const { requestId, edits, ...fields } = short;
  const send = async (more: object) =>
    (await anna.post('/api/mail/send', { ...fields, subject: 'Short', confirmation_phrase: 'SEND MAIL', ...more })).body;
  expect([await send({ message: 'gone' }), await send({ message: requestId })]).toMatchObject([
    { code: 'CONTENT_UNAVAILABLE' },
    { sent: 1 },
  ]);
  const [got] = await listed(jonas, 'second', 'inbox');
  const mail = await read(jonas, 'second', got!.id);
  expect([mail.subject, mail.attachments.map(({ size }: { size: number }) => size)]).toEqual(['Short', [3, 3, 150]]);
});

test('words that lay on a device arrive late, and bring nothing back that was deleted or sent', async () => {
  const save = async (more: object) =>
    (await anna.post('/api/mail/draft', { ...message(), subject: 'Late', draftId: '', edits: 1, ...more })).body.draft?.id as string;
  const late = (requestId: string, more: object = {}) => save({ requestId, late: true, ...more });
  const lateOnes = async () => (await listed(anna, 'member', 'drafts')).filter(({ subject }) => subject === 'Late').map(({ id }) => id);
  const trash = (id: string) => anna.post(`/api/mail/${id}/move`, { profile: 'member', destination: 'trash' });

  const id = await late('l1');
  expect([await late('l1'), await late('l1', { edits: 2 })]).toEqual([undefined, id]);
  expect([await late('l1', { edits: 2, unsent: true }), await late('l1', { edits: 2, unsent: true })]).toEqual([id, undefined]);
  expect((await trash(id)).status).toBe(200);
  expect(await late('l1', { edits: 3 })).toBeUndefined();

  // It was opened from a draft that another device sends.
  const opened = await save({ requestId: 'l2' });
  const { version } = (await anna.get(`/api/mail/draft/${opened}?profile=member`)).body;
  const sent = { ...message(), subject: 'Late', message: 'l3', draftId: opened, draftVersion: version, confirmation_phrase: 'SEND MAIL' };
  expect((await anna.post('/api/mail/send', sent)).body).toMatchObject({ sent: 1 });
  expect([await late('l2', { edits: 2 }), await late('l3'), await late('l4', { draftId: opened, version })]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  expect(await lateOnes()).toEqual([]);
});

test('words are kept while files go up, and find them once they are there', async () => {
  const picture = (letter: string, length = 2400) => `<img src="data:image/png;base64,${letter.repeat(length)}">`;
  const large = { ...file('x'.repeat(3000)), name: 'Plan.zip' };
  const whole = { ...message({ bodyHtml: `<p>First</p>${picture('A')}`, attachments: [large] }), requestId: 'f1', draftId: '', edits: 1 };
  const save = async (given: object) => (await anna.post('/api/mail/draft', given)).body.draft;
  const words = withoutComing({ ...whole, bodyHtml: `<p>First, second</p>${picture('A')}`, edits: 2, unsent: true });
  expect(JSON.stringify(words).length).toBeLessThan(600);
  const { id } = await save(words);
  const kept = async () => (await anna.get(`/api/mail/draft/${id}?profile=member`)).body;
  expect(await kept()).toMatchObject({
    editableHtml: '<p>First, second</p>',
    attachments: [],
    missing: ['“Plan.zip”', 'a picture'],
    unsent: true,
  });
  expect((await listed(anna, 'member', 'drafts'))[0]).toMatchObject({ id, waits: 'Not sent yet' });

  // The upload had begun before, and ends after them.
  const { kept: names } = await save(whole);
  expect(await kept()).toMatchObject({
    editableHtml: `<p>First, second</p>${picture('A')}`,
    attachments: [{ name: 'Plan.zip', size: 3000 }],
    missing: [],
  });
  await save({ ...whole, edits: 2 });
  expect((await kept()).unsent).toBe(true);
  // From now on the server has them by name, and words that come without a name for them still find them.
  expect((await save({ ...withNames(whole, namesOf(whole, names)), edits: 3 })).id).toBe(id);
  await save(withoutComing({ ...whole, bodyHtml: `<p>Last</p>${picture('B')}${picture('A')}`, edits: 4 }));
  expect(await kept()).toMatchObject({
    editableHtml: `<p>Last</p>${picture('A')}`,
    attachments: [{ name: 'Plan.zip' }],
    missing: ['a picture'],
    unsent: false,
  });
  // A newer version of a file can be as long as the one before.
  await save(withoutComing({ ...whole, attachments: [{ ...large, ...file('y'.repeat(3000)), name: 'Plan.zip' }], edits: 5 }));
  expect(await kept()).toMatchObject({ attachments: [], missing: ['“Plan.zip”'] });
});

test('a draft has the files of the message that it forwards before its page does, and nobody else’s', async () => {
  await anna.post('/api/mail/send', {
    ...message({ subject: 'With a file', attachments: [file('plan')] }),
    confirmation_phrase: 'SEND MAIL',
  });
  const fileIn = async (visitor: typeof anna, profile: string, folder: string) => {
    const mail = (await listed(visitor, profile, folder)).find(({ subject }) => subject === 'With a file')!;
    return (await read(visitor, profile, mail.id)).attachments[0].id;
  };
  const [own, others] = [await fileIn(anna, 'member', 'sent'), await fileIn(jonas, 'second', 'inbox')];
  const attachments = [own, others].map((id) => ({ ...file(''), contentBase64: forwardedFile(id) }));
  const given = { ...message({ attachments }), requestId: 'fw', draftId: '', edits: 1 };
  const { draft } = (await anna.post('/api/mail/draft', given)).body;
  const kept = (await anna.get(`/api/mail/draft/${draft.id}?profile=member`)).body;
  expect(kept.attachments.map(({ contentBase64 }: { contentBase64: string }) => atob(contentBase64))).toEqual(['plan']);
});

test('two windows with one draft keep both texts, and a sent message leaves no draft, however late that comes', async () => {
  const save = async (more: object) =>
    (await anna.post('/api/mail/draft', { ...message({ subject: 'Two windows' }), draftId: '', edits: 1, ...more })).body;
  const { draft } = await save({ requestId: 'w1' });
  const opened = { draftId: draft.id, version: draft.version };
  const other = await save({ ...opened, requestId: 'w2', subject: 'Other window' });
  expect(other.draft.id).toBe(draft.id);
  const own = await save({ ...opened, requestId: 'w1', subject: 'First window', edits: 2 });
  expect(own).toMatchObject({ warning: 'This draft was changed in another window. Both are kept.' });
  const subjects = async () => (await listed(anna, 'member', 'drafts')).map(({ subject }) => subject);
  expect(await subjects()).toEqual(expect.arrayContaining(['Other window', 'First window']));
  // Its page comes back to it, also as the sender that was chosen last.
  const again = () => anna.get('/api/mail/draft/w1?profile=member-office');
  expect((await again()).body.subject).toBe('First window');

  const sending = {
    ...message({ subject: 'First window' }),
    confirmation_phrase: 'SEND MAIL',
    message: 'w1',
    draftId: draft.id,
    draftVersion: draft.version,
  };
  await anna.post('/api/mail/send', sending);
  expect(await save({ requestId: 'w1', subject: 'First window', edits: 3 })).toEqual({});
  expect(await subjects()).toEqual(expect.arrayContaining(['Other window']));
  expect(await subjects()).not.toContain('First window');
  expect(await again()).toMatchObject({ status: 410, body: { error: 'Message sent and recorded' } });
});

test('a message goes to members here, with its pictures beside it, and nobody learns of a blind copy', async () => {
  const picture = `data:image/png;base64,${Buffer.from('picture').toString('base64')}`;
  const sent = message({
    subject: 'Picture',
    bcc: 'third@zunt.example',
    bodyHtml: `<div>Look <img src="${picture}" data-zunt-attachment="a.pdf"></div>`,
    attachments: [file('words')],
  });
  const { body } = await anna.post('/api/mail/send', { ...sent, confirmation_phrase: 'SEND MAIL' });
  expect(body).toMatchObject({ sent: 2, failed: 0, accepted: false });
  const [got] = await listed(jonas, 'second', 'inbox');
  const mail = await read(jonas, 'second', got!.id);
  expect(mail).toMatchObject({ subject: 'Picture', bcc: [], hasAttachments: true });
  expect(mail.body.content).toMatch(/^<div>Look <img src="cid:[^"]+" data-zunt-attachment="a\.pdf"><\/img><\/div>$/);
  expect(Object.values(mail.inlineImages)).toEqual([picture]);
  const [kept] = await listed(anna, 'member', 'sent');
  expect(await read(anna, 'member', kept!.id)).toMatchObject({ subject: 'Picture', bcc: [{ address: 'third@zunt.example' }] });
  expect((await anna.post('/api/mail/send', { ...sent, confirmation_phrase: 'SEND MAIL' })).body).toMatchObject({ sent: 0, skipped: true });
});

test.each([
  [{ profile: 'second' }, {}, 403],
  [{ fromAddress: 'second@zunt.example' }, {}, 403],
  [{ to: 'nobody@zunt.example' }, {}, 422],
  [{ to: 'no address' }, {}, 400],
  [{ quote: 'gone', forwardedHtml: '<p></p>' }, {}, 422],
  [{}, { confirmation_phrase: 'no' }, 400],
  [{ encrypted: true }, {}, 422],
])('%o with %o is refused', async (more, about, status) => {
  expect((await anna.post('/api/mail/send', { ...message(more), confirmation_phrase: 'SEND MAIL', ...about })).status).toBe(status);
});

test('a photograph that lies in the signature travels as a picture', async () => {
  const photo = `<img src="data:image/jpeg;base64,${'QUJD'.repeat(60_000)}">`;
  const signature = { signatureHtml: `<p>Anna</p>${photo}`, signaturePlain: 'Anna', signatureRemoved: false };
  const answer = await anna.post('/api/mail/send', { ...message({ subject: 'Signed', ...signature }), confirmation_phrase: 'SEND MAIL' });
  expect(answer.body).toMatchObject({ sent: 1 });
  const [got] = await listed(jonas, 'second', 'inbox');
  const { attachments, body } = await read(jonas, 'second', got!.id);
  expect([attachments.length, attachments[0].size, body.content.includes('cid:')]).toEqual([1, 180_000, true]);
});

test('mail for the world outside waits in the Outbox', async () => {
  const { body } = await anna.post('/api/mail/send', {
    ...message({ to: 'a@far.example', subject: 'Far' }),
    confirmation_phrase: 'SEND MAIL',
  });
  expect(body).toMatchObject({ sent: 0, accepted: true });
  const [waiting] = await listed(anna, 'member', 'outbox');
  expect(waiting).toMatchObject({ subject: 'Far', waits: expect.stringContaining('Not sent yet') });
  expect(await read(anna, 'member', waiting!.id)).toMatchObject({ waits: expect.stringContaining('Not sent yet') });
});

test('an answer carries the quoted message, which the server fills in, and joins its conversation', async () => {
  const [quoted] = await listed(anna, 'member', 'inbox');
  const { body: original } = await read(anna, 'member', quoted!.id);
  const forwardedHtml = '<p>Original</p><div class="compose-forwarded-body" data-zunt-quote="1"></div>';
  await anna.post('/api/mail/send', { ...message({ subject: 'Re', quote: quoted!.id, forwardedHtml }), confirmation_phrase: 'SEND MAIL' });
  const [got] = await listed(jonas, 'second', 'inbox');
  const mail = await read(jonas, 'second', got!.id);
  const words = (html: string) =>
    html
      .replace(/<[^>]*>/g, ' ')
      .trim()
      .split(/\s+/)
      .slice(-5);
  expect(words(mail.body.content)).toEqual(words(original.content));
  const { conversationId } = await read(anna, 'member', quoted!.id);
  expect(mail.conversationId).toBe(conversationId);

  // Opened again as a draft it has the quote as words of its own, and still knows what it answers.
  const draft = { ...message({ subject: 'Re again', quote: quoted!.id, forwardedHtml }), draftId: '', requestId: 'again' };
  const { id } = (await anna.post('/api/mail/draft', draft)).body.draft;
  const { answers } = (await anna.get(`/api/mail/draft/${id}?profile=member`)).body;
  await anna.post('/api/mail/send', { ...message({ subject: 'Re again', answers }), confirmation_phrase: 'SEND MAIL' });
  const [next] = await listed(jonas, 'second', 'inbox');
  expect(await read(jonas, 'second', next!.id)).toMatchObject({ subject: 'Re again', conversationId });
});

test('a message in pieces is sent once, however often it is asked for, and by nobody else', async () => {
  const text = JSON.stringify({
    ...message({ subject: 'Pieces', attachments: [file('x'.repeat(PIECE))] }),
    confirmation_phrase: 'SEND MAIL',
  });
  const bytes = new TextEncoder().encode(text);
  const { id, piece } = (await anna.post('/api/mail/send/pieces', { size: bytes.length })).body;
  const put = async (offset: number, visitor = anna) => {
    const headers = { 'Content-Type': 'application/octet-stream' };
    return (
      await visitor.post(`/api/mail/send/pieces/${id}?offset=${offset}`, new Blob([bytes.slice(offset, offset + piece)]), headers, 'PUT')
    ).status;
  };
  const send = (visitor = anna) => visitor.post('/api/mail/send', { pieces: id });
  expect([await put(0), await put(0), (await send()).status]).toEqual([200, 200, 409]);
  expect([await put(piece, jonas), await put(5), await put(piece)]).toEqual([404, 400, 200]);
  expect((await send(jonas)).status).toBe(404);
  const answers = await Promise.all([send(), send()]);
  answers.push(await send());
  expect(answers.map(({ body }) => body.sent)).toEqual([1, 1, 1]);
  expect((await listed(jonas, 'second', 'inbox')).filter(({ subject }) => subject === 'Pieces')).toHaveLength(1);
});

test('who did not get a message is named, and its draft goes on for them alone; whoever has it gets it once', async () => {
  const to = 'second@zunt.example; nobody@zunt.example; far@outside.example';
  const fields = message({ to, subject: 'Partly' });
  const { draft } = (await anna.post('/api/mail/draft', { ...fields, requestId: 'p1', draftId: '', edits: 1 })).body;
  const send = (more: object) =>
    anna.post('/api/mail/send', {
      ...fields,
      confirmation_phrase: platform.settings.mailConfirmation,
      message: 'p1',
      draftId: draft.id,
      draftVersion: draft.version,
      ...more,
    });
  expect((await send({ requestId: 'p-1' })).body).toMatchObject({ sent: 1, waiting: 1, refused: ['nobody@zunt.example'] });
  const kept = async () => (await anna.get(`/api/mail/draft/${draft.id}?profile=member`)).body.to;
  expect(await kept()).toEqual(['nobody@zunt.example']);
  // Its page ended meanwhile, and kept the message to be safe.
  await anna.post('/api/mail/draft', { ...fields, requestId: 'p1', draftId: draft.id, edits: 2, unsent: true });
  expect(await kept()).toEqual(['nobody@zunt.example']);
  const [waiting] = (await anna.get('/api/mail?profile=member&folder=outbox')).body.messages;
  expect([waiting.to.length, waiting.waitsFor]).toEqual([3, [{ address: 'far@outside.example' }]]);
});

test('one draft that is open in two places is sent once, however late the second press comes', async () => {
  const sent = (more: object) =>
    anna.post('/api/mail/send', { ...message({ subject: 'Twice' }), confirmation_phrase: platform.settings.mailConfirmation, ...more });
  expect((await sent({ requestId: 't-1', message: 't1', draftId: 'd1' })).body).toMatchObject({ sent: 1 });
  platform.database.exec('update sends set sent_at = sent_at - 86400000');
  expect((await sent({ requestId: 't-2', message: 't2', draftId: 'd1' })).body).toEqual({ sent: 0, skipped: true });
  // With other words it goes once its writer knows that somebody else was quicker.
  const others = { requestId: 't-4', message: 't2', draftId: 'd1', body: 'With a price' };
  expect((await sent({ ...others, knowsSent: false })).body).toMatchObject({ code: 'DRAFT_SENT' });
  expect((await sent({ ...others, knowsSent: true })).body).toMatchObject({ sent: 1 });
  expect((await sent({ requestId: 't-3', message: 't3', draftId: 'd2' })).body).toMatchObject({ sent: 1 });
});

test.each([
  ['while the other one still writes', false],
  ['before the other one writes on', true],
])('two write on in one draft: once it is sent, %s, the second hears so at their first press, whatever was saved', async (_, isEarly) => {
  const name = `both ${isEarly}`;
  const save = async (requestId: string, draft: { id: string; version: string }, body: string) =>
    (
      await anna.post('/api/mail/draft', {
        ...message({ subject: name, body }),
        requestId,
        draftId: draft.id,
        version: draft.version,
        edits: 1,
      })
    ).body.draft;
  const send = async (by: string, draft: { id: string; version: string }, body: string, knowsSent = false) =>
    (
      await anna.post('/api/mail/send', {
        ...message({ subject: name, body }),
        ...{ confirmation_phrase: platform.settings.mailConfirmation, requestId: `${by} ${body} ${knowsSent}`, message: by, knowsSent },
        ...{ draftId: draft.id, draftVersion: draft.version },
      })
    ).body;
  const opened = await save(`${name} 0`, { id: '', version: '' }, 'Offer');
  const first = await save(`${name} 1`, opened, 'Offer: 90');
  let second = isEarly ? opened : await save(`${name} 2`, opened, 'Offer: 80');
  expect(await send(`${name} 1`, first, 'Offer: 90')).toMatchObject({ sent: 1 });
  if (isEarly) second = await save(`${name} 2`, opened, 'Offer: 80');
  expect(await send(`${name} 2`, second, 'Offer: 80')).toMatchObject({ code: 'DRAFT_SENT' });
  expect(await send(`${name} 2`, second, 'Offer: 80', true)).toMatchObject({ sent: 1 });
});

test('what a message carries lies here until it is sent, although its draft is deleted meanwhile', async () => {
  const fields = message({ subject: 'Held', attachments: [file('held until sent')] });
  const { draft } = (await anna.post('/api/mail/draft', { ...fields, requestId: 'h1', draftId: '' })).body;
  const [carried] = filesOfMail(platform, draft.id);
  const isThere = () => existsSync(keptFile(platform.settings, FILES, carried!.digest));
  const release = holdFiles(platform, [carried!]);
  await anna.post(`/api/mail/draft/${draft.id}?profile=member`, {}, {}, 'DELETE');
  expect(isThere()).toBe(true);
  release();
  await vi.waitUntil(() => !isThere(), { timeout: 10_000 });
});

test('a draft keeps everybody who was written into it, also by name, and no more than 25 to a field get a mail', async () => {
  const people = [...Array.from({ length: 40 }, (_, at) => `p${at}@zunt.example`), 'Marta Keller'];
  const to = people.join('; ');
  const { draft } = (await anna.post('/api/mail/draft', { ...message({ to }), requestId: 'many', draftId: '' })).body;
  expect((await anna.get(`/api/mail/draft/${draft.id}?profile=member`)).body.to).toEqual(people);
  const sent = await anna.post('/api/mail/send', { ...message({ to }), confirmation_phrase: platform.settings.mailConfirmation });
  expect([sent.status, sent.body.error]).toEqual([400, 'Maximum 25 recipients per field.']);
});
