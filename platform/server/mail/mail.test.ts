import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { row, run } from '../base/data/database.ts';
import { foldStoredWords } from '../base/data/stored-words.ts';
import { askedRange, digestOf, keptFile } from '../base/files/kept-files.ts';
import { testPlatform } from '../platform.fixture.ts';
import { examplePdf } from './examples/pdf.ts';
import { searchMails } from './search.ts';
import { deliverMail, FILES, fileMail, type NewMail } from './store.ts';

const { platform, signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const ids = async (folder: string) =>
  (await anna.get(`/api/mail?profile=member&folder=${folder}`)).body.messages.map(({ id }: { id: string }) => id);

const PICTURE = Buffer.from('a picture');
const letter = (more: Partial<NewMail> = {}): NewMail => ({
  from: { name: 'Jörg Müller', address: 'joerg@mueller.example' },
  to: [{ address: 'member@zunt.example' }],
  subject: 'Übergabe',
  body: { contentType: 'html', content: '<style>p{}</style><p>Der Schlüssel liegt &amp; wartet</p>' },
  receivedAt: '2030-01-01T10:00:00Z',
  ...more,
});

test('a move asked twice is carried out once, and one that was restored is never deleted for good', async () => {
  const id = fileMail(
    platform,
    'member',
    'inbox',
    letter({ attachments: [{ name: 'a.txt', contentType: 'text/plain', bytes: Buffer.from('kept once') }] }),
  );
  const move = async (destination: string, profile = 'member') =>
    (await anna.post(`/api/mail/${id}/move`, { profile, destination })).status;

  expect([await move('trash'), await move('trash')]).toEqual([200, 200]);
  expect(await ids('trash')).toContain(id);
  expect([await move('inbox'), await move('purge')]).toEqual([200, 409]);
  expect([await move('archive', 'member-office'), await move('archive', 'second'), await move('drafts')]).toEqual([404, 403, 400]);
  expect([await move('trash'), await move('purge'), await move('purge'), await move('inbox')]).toEqual([200, 200, 200, 404]);
  const file = keptFile(platform.settings, FILES, digestOf(Buffer.from('kept once')));
  expect(existsSync(file)).toBe(true);
  await vi.waitUntil(() => !existsSync(file), { timeout: 10_000 });
});

test.each(['drafts', 'sent', 'outbox'] as const)(
  'what lay in %s goes back there from Deleted, also when that is asked for twice',
  async (folder) => {
    const id = fileMail(platform, 'member', folder, letter());
    const move = async (destination: string) => (await anna.post(`/api/mail/${id}/move`, { profile: 'member', destination })).body.folder;
    expect([await move('trash'), await move('trash'), await move('inbox'), await move('inbox')]).toEqual([
      'trash',
      'trash',
      folder,
      folder,
    ]);
  },
);

test('a mail is read in its own mailbox alone, a peek leaves it unread, and its inline pictures come with it', async () => {
  const attachments = [{ name: 'logo.png', contentType: 'image/png', bytes: PICTURE, contentId: 'Logo@X' }];
  const id = fileMail(platform, 'member', 'inbox', letter({ attachments }));
  const read = async (query: string) => (await anna.get(`/api/mail/${id}?${query}`)).body;

  expect(await read('profile=member&peek=1')).toMatchObject({
    isRead: false,
    hasAttachments: false,
    preview: 'Der Schlüssel liegt & wartet',
    mailbox: 'member@zunt.example',
    body: { contentType: 'html' },
    inlineImages: { 'logo@x': `data:image/png;base64,${PICTURE.toString('base64')}` },
    attachments: [{ name: 'logo.png', size: 9, contentType: 'image/png', isInline: true }],
  });
  expect(await read('profile=member&peek=1')).toMatchObject({ isRead: false });
  const counts = async () => (await anna.get('/api/mail?profile=member&folder=inbox&top=1')).body;
  const { total, unread } = await counts();
  expect(await read('profile=member')).toMatchObject({ isRead: true });
  expect(await counts()).toMatchObject({ total, unread: unread - 1 });
  expect((await anna.get(`/api/mail/${id}?profile=member-office`)).status).toBe(404);
  expect((await anna.get(`/api/mail/${id}?profile=second`)).status).toBe(403);
});

test('each change of a mailbox’s mail raises its number, which only its readers hear', async () => {
  const changes = async () => (await anna.get('/api/mail/changes')).body.changes;
  const before = await changes();
  expect(Object.keys(before)).not.toContain('second');
  const numbers = [before.member];
  const next = async (work: unknown) => {
    await work;
    numbers.push((await changes()).member);
  };
  const id = fileMail(platform, 'member', 'inbox', letter());
  await next(undefined);
  expect((await anna.get('/api/mail?profile=member&folder=inbox')).body.changes).toBe(numbers[1]);
  await next(anna.get(`/api/mail/${id}?profile=member`));
  await next(anna.post(`/api/mail/${id}/move`, { profile: 'member', destination: 'trash' }));
  await next(anna.post(`/api/mail/${id}/move`, { profile: 'member', destination: 'purge' }));
  expect(numbers).toEqual([...new Set(numbers)].sort((one, other) => one - other));
  expect(await changes()).toEqual({ ...before, member: numbers.at(-1) });
});

test('a mail that is made to be slow does not hold up the server', () => {
  for (const unit of ['<style ', '<style>', '<!--', '<', '&#'])
    fileMail(platform, 'member', 'spam', letter({ body: { contentType: 'html', content: unit.repeat(500_000) } }));
});

test('a request that the line brings twice is played, also on paths that end in an id', async () => {
  const arrived = () => row<{ count: number }>(platform.database, "select count(*) as count from mails where subject = 'Twice'");
  await anna.post('/demo/next', { path: '/demo/ma*', twice: true });
  await anna.post('/demo/mail', { to: 'member@zunt.example', from: { address: 'a@b.example' }, subject: 'Twice', text: 'now' });
  expect(arrived()).toEqual({ count: 2 });
});

test('a mail reaches everybody once, or nobody', async () => {
  const inboxes = () => row<{ count: number }>(platform.database, 'select count(*) as count from mails')!;
  const before = inboxes().count;
  const file = (bytes: Uint8Array) => ({ name: 'a.txt', contentType: 'text/plain', bytes });
  const broken = letter({ attachments: [file(PICTURE), file(undefined as never)] });
  expect(() => deliverMail(platform, ['second@zunt.example', 'third@zunt.example'], broken)).toThrow();
  expect(inboxes().count).toBe(before);
  deliverMail(platform, ['second@zunt.example', 'Second@zunt.example', 'third@zunt.example'], letter());
  expect(inboxes().count).toBe(before + 2);
});

test('who was blocked stays out', async () => {
  const send = async () =>
    (await anna.post('/demo/mail', { to: 'MEMBER@zunt.example', from: { address: 'Noise@spam.example' }, subject: 'Buy', text: 'now' }))
      .body;
  expect(await send()).toEqual({ delivered: ['MEMBER@zunt.example'], refused: [] });
  expect((await anna.post('/api/mail/blocklist', { profile: 'member', address: 'noise@SPAM.example' })).status).toBe(200);
  expect(await send()).toEqual({ delivered: [], refused: ['MEMBER@zunt.example'] });
  expect((await anna.post('/api/mail/blocklist', { profile: 'second', address: 'a@b.example' })).status).toBe(403);
  // In Sent a mailbox would block itself.
  expect((await anna.post('/api/mail/blocklist', { profile: 'member', address: 'Member@zunt.example' })).status).toBe(400);
});

test('search finds parts of words and short beginnings in any folder, newest first, and follows what becomes of a mail', async () => {
  const older = fileMail(platform, 'member', 'archive', letter({ subject: 'Straße 12', receivedAt: '2029-12-31T23:30:00-01:00' }));
  const newer = fileMail(platform, 'member', 'trash', letter({ subject: 'Straße "13"' }));
  const found = async (q: string): Promise<string[]> =>
    (await anna.get(`/api/mail/search?profile=member&${new URLSearchParams({ q })}`)).body.messages.map(({ id }: { id: string }) => id);
  expect([await found('straße CHLÜSS müller'), await found('straße 13'), await found('straße 1'), await found('straße "')]).toEqual([
    [newer, older],
    [newer],
    [older],
    [newer],
  ]);
  const japanese = fileMail(platform, 'member', 'archive', letter({ subject: '来週の会議について' }));
  expect([await found('会議'), await found('議会'), await found('会議 müller')]).toEqual([[japanese], [], [japanese]]);
  expect([await found('straße %'), await found('straße 2'), await found('straße schlüsselbund')]).toEqual([[], [], []]);
  run(platform.database, 'update mails set words = ? where id = ?', 'gasse', older);
  await anna.post(`/api/mail/${newer}/move`, { profile: 'member', destination: 'purge' });
  expect([await found('straße'), await found('gasse')]).toEqual([[], [older]]);
});

test('words that were stored before letters were folded are found as well, and folded once', () => {
  const id = fileMail(platform, 'member', 'archive', letter({ subject: 'Café Zoë' }));
  const words = () => row<{ words: string }>(platform.database, 'select words from mails where id = ?', id)!.words;
  const today = words();
  run(platform.database, 'update mails set words = ? where id = ?', 'café zoë', id);
  run(platform.database, "delete from done_steps where step like 'folded words of mails%'");
  foldStoredWords(platform.database, 'mails', ['id']);
  expect([words(), today.startsWith('cafe zoe')]).toEqual(['cafe zoe', true]);
  expect(searchMails(platform, 'member', 'CAFÉ zoe').map((mail) => mail.id)).toEqual([id]);
  run(platform.database, 'update mails set words = ? where id = ?', 'é', id);
  foldStoredWords(platform.database, 'mails', ['id']);
  expect(words()).toBe('é');
});

test('an attachment can be looked at or taken home, and never acts on the site', async () => {
  const files = [
    ['film.webm', 'video/webm'],
    ['page.html', 'text/html'],
    ['notes.txt', 'text/plain'],
    ['“Übersicht”.bin', 'x\r\ny'],
    ['old.txt', 'text/plain'],
  ] as const;
  const attachments = files.map(([name, contentType]) => {
    return { name, contentType, bytes: name === 'old.txt' ? Buffer.from('Straße', 'latin1') : Buffer.from('0123456789') };
  });
  const id = fileMail(platform, 'member', 'inbox', letter({ attachments }));
  const mail = (await anna.get(`/api/mail/${id}?profile=member`)).body;
  const get = (index: number, query = '', headers = {}) =>
    anna.get(`/api/mail/${id}/attachments/${mail.attachments[index].id}?profile=member${query}`, headers);

  const shown = await Promise.all([get(0), get(1), get(1, '&preview=1'), get(2), get(2, '&preview=1'), get(3), get(4, '&preview=1')]);
  expect(shown.map(({ headers }) => [headers.get('Content-Type'), headers.get('Content-Disposition')!.split(';')[0]])).toEqual([
    ['video/webm', 'inline'],
    ['application/octet-stream', 'attachment'],
    ['application/octet-stream', 'attachment'],
    ['application/octet-stream', 'attachment'],
    ['text/plain; charset=utf-8', 'inline'],
    ['application/octet-stream', 'attachment'],
    ['text/plain; charset=windows-1252', 'inline'],
  ]);
  for (const { headers } of shown) {
    expect(headers.get('X-Content-Type-Options')).toBe('nosniff');
    expect(headers.get('Content-Security-Policy')).toContain('sandbox');
  }
  const part = await get(0, '', { Range: 'bytes=2-4' });
  expect([part.status, part.headers.get('Content-Range'), part.body]).toEqual([206, 'bytes 2-4/10', '234']);
  expect((await anna.get(`/api/mail/${id}/attachments/${mail.attachments[0].id}?profile=member-office`)).status).toBe(404);
});

test('a PDF shows its first page as a small picture, and what is none shows nothing', async () => {
  const pdf = (name: string, bytes: Uint8Array) => ({ name, contentType: 'application/pdf', bytes });
  const attachments = [
    pdf('lease.pdf', examplePdf({ texts: [{ text: 'Lease', x: 60, y: 60, size: 24 }] })),
    pdf('odd.pdf', Buffer.from('odd')),
  ];
  const id = fileMail(platform, 'member', 'inbox', letter({ attachments }));
  const mail = (await anna.get(`/api/mail/${id}?profile=member`)).body;
  const [lease, odd] = mail.attachments.map(({ id: file }: { id: string }) => `/api/mail/${id}/attachments/${file}/page`);
  const shown = await anna.get(`${lease}?profile=member`);
  expect([shown.status, shown.headers.get('Content-Type')]).toEqual([200, 'image/jpeg']);
  expect([(await anna.get(`${odd}?profile=member`)).status, (await anna.get(`${lease}?profile=member-office`)).status]).toEqual([404, 404]);
});

test.each([
  [undefined, undefined],
  ['bytes=0-', { start: 0, end: 9 }],
  ['bytes=-3', { start: 7, end: 9 }],
  ['bytes=5-99', { start: 5, end: 9 }],
  ['bytes=10-', 'outside'],
  ['bytes=0-1,4-5', undefined],
])('of ten bytes, %s asks for %o', (header, range) => expect(askedRange(header, 10)).toEqual(range));
