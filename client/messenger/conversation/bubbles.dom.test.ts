import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { onTeamMessageSubmit, selectChat } from '../chat.ts';
import { chatEntries } from '../chat-list/entries.ts';
import { notices, server } from '../messenger.fixture.ts';
import { message, picture } from '../rules/message.fixture.ts';
import type { ChatAttachment, ChatMessage } from '../rules/records.ts';
import { kept, list, showChatWindow, state } from '../view.fixture.ts';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));

const own = { senderProfileId: 'anna' };
const file = (name: string, contentType: string, more: Partial<ChatAttachment> = {}): ChatAttachment => ({
  name,
  contentType,
  media: 'm',
  ...more,
});
const find = <Found extends HTMLElement>(selector: string): Found => list().querySelector<Found>(selector)!;

let shows = 0;
/** The message `m` is another one each time: what a message shows changes only with an edit. */
async function show(...messages: ChatMessage[]): Promise<HTMLElement> {
  shows += 1;
  kept['group:tower'] = messages.map((one) => (one.id === 'm' ? { ...one, id: `m${shows}` } : one));
  await selectChat(chatEntries().find(({ key }) => key === 'group:tower')!);
  return find('article');
}

beforeAll(showChatWindow);
beforeEach(() => {
  state.messageGroups = [{ id: 'tower', name: 'Tower project', memberProfileIds: ['anna', 'jonas', 'marta'] }];
});

test.each<[string, Partial<ChatMessage>, string, string]>([
  ['words', { body: '<b>Hello</b>' }, '', 'Jonas|<b>Hello</b>'],
  ['one’s own words', own, 'own has-forward', 'm'],
  ['a nameless sender', { sender: '' }, '', 'Team member|m'],
  ['an answer', { replyTo: { id: 'x', senderProfileId: 'anna', sender: 'Anna', text: 'See https://x.example' } }, '', 'Jonas|YouSee|m'],
  ['a forwarded message', { forwarded: true }, '', 'Jonas|Forwarded|m'],
  ['one’s own deleted', { ...own, deletedAt: 'x' }, 'own is-deleted', 'You deleted this message'],
  ['a deleted one', { deletedAt: 'x', editedAt: 'x' }, 'is-deleted', 'This message was deleted'],
  ['an invitation that is not known', { invitation: { id: 'i2' }, body: 'Join me\nhttps://x.example' }, '', 'Jonas|Join me'],
  ['a picture with words', { ...picture('m'), body: 'Look' }, 'is-media-message', 'Jonas||Look'],
  ['a picture', picture('m'), 'is-album-message is-bare-message', 'Jonas|'],
  ['an archive', { body: '', attachments: [file('a.zip', 'application/zip')] }, 'is-bare-message is-file-message', 'Jonas|a.zip'],
  [
    'a file whose name hides its ending',
    { body: '', attachments: [file('plan\u202Egnp.exe', 'application/octet-stream')] },
    'is-bare-message is-file-message',
    'Jonas|plangnp.exe',
  ],
  ['a call', { body: '', call: { id: 'c', code: 'x', audio: true } }, 'chat-call-message', 'Jonas|Voice call'],
  [
    'a sealed one',
    { body: '', sealed: { qr: 'data:,', token: 'a/b' } },
    'chat-sealed-message',
    'Jonas|Encrypted messageTap, or scan the QR, to read it',
  ],
])('%s are drawn', async (_, more, classes, text) => {
  const article = await show(message('m', more));
  const parts = [...article.children].filter((part) => !part.matches('.chat-meta, .chat-forward, .chat-sender-face'));
  const marks = [...article.classList].filter((name) => name !== 'starts-turn' && (name !== 'has-forward' || classes.includes(name)));
  expect([marks.join(' '), parts.map((part) => part.textContent).join('|')]).toEqual([classes, text]);
});

test('of many pictures four are shown, and the last tells how many more there are', async () => {
  await show(picture('m', { attachments: Array.from({ length: 5 }, (_, index) => file(`${index}.png`, 'image/png')) }));
  expect([...list().querySelectorAll('.chat-picture')].map(({ textContent }) => textContent)).toEqual(['', '', '', '+2']);
  expect(find('.chat-picture').getAttribute('aria-label')).toBe('Picture 1 of 5');
});

test('the time lies beside or below the last line of a card that was passed on', async () => {
  const contact = { name: 'Marta', emails: [{ value: 'marta@harbour-estates.example' }] };
  const article = await show(message('m', { ...own, body: '', contact }));
  article.style.width = '300px';
  const line = document.createRange();
  line.selectNodeContents(find('.chat-contact-card > :last-child').firstChild!);
  const [words, time] = [line, find('.chat-meta')].map((part) => part.getBoundingClientRect());
  expect(words!.right <= time!.left || words!.bottom <= time!.top).toBe(true);
});

test('what another client wrote into a message opens nothing but the file it is', async () => {
  await show(message('m', { attachments: [file('a.html', 'text/html', { dataUrl: 'javascript:alert(1)' })], sticker: undefined }));
  expect(find<HTMLAnchorElement>('.chat-file').getAttribute('href')).toMatch(/^\/api\/messages\/m\d+\/media\/0\?/);
  await show(message('m', { sticker: { id: 's', image: 'data:,', href: 'javascript:alert(1)' } }));
  const opened = vi.fn(() => true);
  window.zuntDesktopWindow = opened;
  find('.chat-sticker').click();
  expect(opened).not.toHaveBeenCalled();
});

test.each([
  [{ id: 'own:s', image: 'data:,' }, false],
  [{ id: 'own:s', image: 'data:,', view3d: '/turning' }, true],
])('a sticker that opens nothing is chosen by its picture: %j', async (sticker, isHidden) => {
  await show(message('m', { sticker }));
  find('.chat-sticker').click();
  expect(document.querySelector<HTMLElement>('#chatActions')!.hidden).toBe(isHidden);
});

test('a press on a message offers reactions and what can be done with it', async () => {
  const sentAt = new Date().toISOString();
  const reactions = { jonas: '👍', marta: '👍', anna: '❤️' };
  const article = await show(message('m', { ...own, sentAt, body: 'The first words', reactions }));
  const sheet = document.querySelector<HTMLElement>('#chatActions')!;
  const offered = () => [...sheet.querySelectorAll('.chat-acts > button')].map(({ textContent }) => textContent);
  const press = (label: string) => [...sheet.querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click();
  const box = document.querySelector<HTMLTextAreaElement>('#teamMessageBody')!;

  article.click();
  expect([sheet.hidden, offered()]).toEqual([false, ['Reply', 'Edit', 'Copy']]);
  expect(sheet.querySelector('[aria-pressed="true"]')!.textContent).toBe('❤️');
  article.click();
  expect(sheet.hidden).toBe(true);

  box.value = 'Half a sentence';
  article.click();
  press('Edit');
  expect([box.value, document.querySelector('#chatReplyWho')!.textContent]).toEqual(['The first words', 'Edit message']);
  document.querySelector<HTMLElement>('#chatReplyCancel')!.click();
  expect(box.value).toBe('Half a sentence');
  article.click();
  press('Reply');
  expect(document.querySelector('#chatReplyBar')!.textContent).toBe('YouThe first words');

  // Whoever sees another mistake before the answer to their first edit has come goes on with that.
  const keep = server.answer;
  let answerLate = (_: object): void => {};
  server.answer = (asked) => (asked.method === 'PATCH' ? new Promise((resolve) => (answerLate = resolve)) : keep(asked));
  document.querySelector<HTMLElement>('#chatReplyCancel')!.click();
  article.click();
  press('Edit');
  box.value = 'The second words';
  const changed = onTeamMessageSubmit();
  article.click();
  press('Edit');
  expect(box.value).toBe('The second words');
  document.querySelector<HTMLElement>('#chatReplyCancel')!.click();
  await vi.waitFor(() => expect(server.asked.at(-1)!.method).toBe('PATCH'));
  answerLate({ message: message('m', { ...own, sentAt, body: 'The second words', reactions }) });
  await changed;

  // Taken back, one's own heart goes and the others' thumbs stay.
  const mended = message('m', { ...own, sentAt, body: 'The first words', reactions: { jonas: '👍', marta: '👍' } });
  server.answer = (asked) => (asked.path.endsWith('/reactions') ? { message: mended } : keep(asked));
  expect(find('.chat-reactions').textContent).toBe('👍 2 ❤️');
  find('.chat-reactions').click();
  await vi.waitFor(() => expect(find('.chat-reactions').textContent).toBe('👍 2'));
  expect(server.asked.at(-1)!.body).toMatchObject({ emoji: '❤️', target: 'group:tower' });
  server.answer = keep;
});

test('a quote leads to its message, or says that it is further up', async () => {
  await show(message('a'), message('b', { replyTo: { id: 'a', senderProfileId: 'x', sender: 'X', text: 'a' } }));
  find('.chat-quote').click();
  expect(find('[data-message-id="a"]').classList.contains('is-found')).toBe(true);
  await show(message('b', { replyTo: { id: 'gone', senderProfileId: 'x', sender: 'X', text: 'a' } }));
  find('.chat-quote').click();
  expect(notices()).toContain('That message is further up in the conversation.');
});

test('the others hear once in four seconds that somebody writes', async () => {
  await show(message('m'));
  const box = document.querySelector<HTMLTextAreaElement>('#teamMessageBody')!;
  for (const text of [' ', 'a', 'ab', 'abc']) {
    box.value = text;
    box.dispatchEvent(new Event('input'));
  }
  expect(server.asked.filter(({ path }) => path.endsWith('/typing')).length).toBe(1);
});
