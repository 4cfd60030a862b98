import { beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { closeOpenMessage } from './actions.ts';
import { cards, mail, notices, server, showMail } from './mail.fixture.ts';
import { openMessage, openMessageFromLaunch } from './open-message.ts';
import type { MailMessage } from './rules/records.ts';
import '#ui/look.css';
import './reader.css';

const PICTURE = 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

const whole = (id: string, more: Partial<MailMessage> = {}): MailMessage => ({
  ...mail(id),
  body: { contentType: 'text', content: `Words of ${id}` },
  inlineImages: {},
  attachments: [],
  ...more,
});
const html = (content: string, more: Partial<MailMessage> = {}) => whole('1', { body: { contentType: 'HTML', content }, ...more });

/** What the server has; each message waits until it is let go when it stands in `held`. */
let messages: Record<string, MailMessage | Error>;
let held: Record<string, Promise<void>>;

beforeEach(async () => {
  showMail('A', 'B');
  messages = { 1: whole('1'), 2: whole('2'), 3: whole('3') };
  held = {};
  server.lists['A inbox'] = { messages: [mail('1', { isRead: false }), mail('2', { isRead: false })] };
  server.lists['B inbox'] = { messages: [mail('3')] };
  server.reply = async ({ path }) => {
    const id = path.split('/')[3];
    if (!id || id === 'thread') return undefined;
    await held[id];
    const message = messages[id];
    return message instanceof Error ? { status: 404, body: { error: message.message } } : { body: message };
  };
  await services.mail!.loadMessages();
});

const hold = (id: string): (() => void) => {
  let letGo = (): void => {};
  held[id] = new Promise((resolve) => {
    letGo = resolve;
  });
  return () => letGo();
};
const shown = (): string | undefined => ($('#messageReader').hidden ? undefined : $('#messageSubject').textContent);
const unread = (): (string | undefined)[] => cards().flatMap((card) => (card.matches('.unread') ? [card.dataset.messageId] : []));
const frame = (): HTMLIFrameElement => $('#messageBodyWrap').querySelector('iframe')!;
const frameShown = () => vi.waitFor(() => expect(frame().matches('.shown')).toBe(true));

test('the message opened last stays, and those that came too late count as read', async () => {
  const letGo = hold('1');
  const late = openMessage('1');
  expect($('#readerEmpty').textContent).toContain('Opening message…');
  await openMessage('2');
  letGo();
  await late;
  expect([shown(), state.selected?.id, unread()]).toEqual(['Subject 2', '2', []]);
});

test('a message that is closed, or whose list goes, while it loads does not come back', async () => {
  for (const leave of [closeOpenMessage, () => services.mail!.loadMessages()]) {
    const letGo = hold('1');
    const late = openMessage('1');
    await leave();
    letGo();
    await late;
    expect([shown(), state.selected]).toEqual([undefined, undefined]);
  }
});

test('a peek leaves a message unread; opening it then marks it read and leaves it standing', async () => {
  messages[1] = html('<p>Hello');
  await openMessage('1', { peek: true });
  expect(server.asked.at(-1)?.query).toEqual({ profile: 'A', peek: '1' });
  const standing = frame();
  expect(unread()).toEqual(['1', '2']);
  await openMessage('1');
  expect([unread(), frame() === standing]).toEqual([['2'], true]);
});

test('a message that cannot be had says why, and the list stays', async () => {
  messages[1] = new Error('This message is no longer here.');
  await openMessage('1');
  expect([...$('#readerEmpty').children].map(({ textContent }) => textContent)).toEqual([
    '',
    'Message unavailable',
    'This message is no longer here.',
    'Back to the list',
  ]);
  expect([notices(), cards().length]).toEqual([['This message is no longer here.'], 3]);
});

test('an HTML mail shows its pictures and can do nothing else', async () => {
  messages[1] = html(
    '<!-- <head> --><html lang="de"><head><base href="https://x.example/"><title>T</title></head><body><img src="CID:%3CLogo%40X%3E"><script>parent.ran = true</script>',
    { inlineImages: { 'logo@x': PICTURE } },
  );
  await openMessage('1');
  await frameShown();
  const { head, documentElement, images } = frame().contentDocument!;
  await vi.waitFor(() => expect(images[0]?.naturalWidth).toBe(1));
  expect(frame().getAttribute('sandbox')).toBe('allow-same-origin');
  expect([documentElement.lang, head.querySelector('title')?.text, head.querySelector('base')]).toEqual(['de', 'T', null]);
  expect([...head.children].slice(0, 2).map(({ outerHTML }) => outerHTML)).toEqual([
    '<meta charset="utf-8">',
    `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src https: data:; style-src 'unsafe-inline'; font-src https: data:; base-uri 'none'; form-action 'none'; upgrade-insecure-requests">`,
  ]);
  expect('ran' in window).toBe(false);
});

test('a mail that was still being drawn when its page ended is shown as its words, until somebody wants all of it', async () => {
  localStorage.setItem('zunt-mail-drawing', JSON.stringify({ 2: Date.now() - 60_000 }));
  messages[2] = { ...html('<style>p{}</style><p>Dear Anna,</p><p>it is <b>late</b>.'), id: '2' };
  await openMessage('2', { peek: true });
  const words = () => $('#messageBodyWrap').querySelector('.plain-message')?.textContent;
  await vi.waitFor(() => expect(words()).toBe('Dear Anna,\nit is late.'));
  $('#messageBodyWrap').querySelector('button')!.click();
  await frameShown();
  // It was drawn to its end this time.
  await vi.waitFor(() => expect(localStorage.getItem('zunt-mail-drawing')).toBe(null));
});

test.each([
  ['<p style="margin:0;height:10px">', 120],
  ['<p style="margin:0;height:500px">', 524],
  ['<p style="margin:0;height:5000px">', 2400],
])('the frame of %s is %i px high', async (content, height) => {
  messages[1] = html(content);
  await openMessage('1');
  await frameShown();
  expect(frame().clientHeight).toBe(height);
});

test('each picture makes room for itself when it comes, whatever else is still missing', async () => {
  messages[1] = html(`<p style="margin:0;height:300px"></p><img src="${PICTURE}" style="display:block;height:0">`);
  await openMessage('1');
  await frameShown();
  const [picture] = frame().contentDocument!.images;
  picture!.style.height = '400px';
  picture!.dispatchEvent(new Event('load'));
  await vi.waitFor(() => expect(frame().clientHeight).toBe(724));
});

test('a file that is dropped on the mail opens nowhere', async () => {
  messages[1] = html('<p>Hello');
  await openMessage('1');
  await frameShown();
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File(['a'], 'a.txt'));
  const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
  frame().contentDocument!.querySelector('p')!.dispatchEvent(drop);
  expect(drop.defaultPrevented).toBe(true);
});

test('a link within the mail leads to its part; no other loads anything in its place, whatever the mail calls its elements', async () => {
  messages[1] = html(
    '<a href="#end">down</a><a href="/register">away</a><img name="defaultView"><img name="querySelectorAll"><p style="height:4000px"><p id="end">End',
  );
  await openMessage('1');
  await frameShown();
  const inside = frame().contentWindow!;
  const [down, away] = inside.document.links;
  away!.click();
  down!.click();
  await vi.waitFor(() => expect(inside.scrollY).toBeGreaterThan(1000));
  expect(inside.location.href).toBe('about:srcdoc');
});

test('the other messages of a thread stand below, newest first, and open from there', async () => {
  const others = [mail('2', { receivedAt: '2026-05-01T10:00:00Z' }), mail('1'), mail('9', { from: undefined })];
  messages[1] = whole('1', { conversationId: 'a/b' });
  const { reply } = server;
  server.reply = (request) => (request.path === '/api/mail/thread/a%2Fb' ? { body: { messages: others } } : reply!(request));
  await openMessage('1');
  const strip = $('#threadStrip');
  await vi.waitFor(() => expect(strip.hidden).toBe(false));
  expect(strip.querySelector('h3')?.textContent).toBe('Thread · 3 messages');
  const rows = [...strip.querySelectorAll('button')];
  expect(rows.map((row) => row.querySelector('span:not(.avatar)')?.textContent)).toEqual(['Unknown sender', 'Sender 2']);
  rows[1]!.click();
  await vi.waitFor(() => expect(shown()).toBe('Subject 2'));
  expect([strip.hidden, unread()]).toEqual([true, []]);
});

test('the reader says for whom a message was, and offers what can be done with it', async () => {
  services.composer = {} as NonNullable<typeof services.composer>;
  const to = [{ address: 'A@zunt.example' }];
  const cc = [{ name: 'Bob', address: 'bob@x.example' }];
  const details = () => [...$('#recipientDetails').children].map(({ textContent }) => textContent);
  messages[1] = whole('1', { to, cc });
  await openMessage('1');
  expect(details()).toEqual(['From', 'Sender 1 <1@x.example>', 'To', 'A@zunt.example', 'Cc', 'Bob <bob@x.example>']);
  expect([$('#replyAllButton').hidden, $('#spamButton').textContent]).toEqual([false, 'Spam']);
  // A blind copy.
  messages[3] = whole('3', { to: [] });
  state.folder = 'trash';
  await openMessage('3');
  expect(details().slice(2)).toEqual(['Mailbox', 'B@zunt.example']);
  expect([$('#replyAllButton').hidden, $('#spamButton').textContent]).toEqual([true, 'Restore']);
  // On a phone, too, the word stands in one piece.
  $('#spamButton').parentElement!.style.width = '250px';
  const word = document.createRange();
  word.selectNodeContents($('#spamButton').lastChild!);
  expect(word.getClientRects().length).toBe(1);
  expect(server.asked.find(({ path }) => path === '/api/mail/3')?.query.profile).toBe('B');
  delete services.composer;
});

test('a window of its own shows the message that its address names', async () => {
  messages.far = whole('far', { subject: 'From far away' });
  state.messages = [];
  await openMessageFromLaunch(new URLSearchParams({ message: 'far', folder: 'spam' }));
  expect([shown(), document.title, state.folder, $('#spamButton').textContent]).toEqual([
    'From far away',
    'From far away',
    'spam',
    'Not spam',
  ]);
});
