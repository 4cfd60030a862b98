import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { closeChat, selectChat } from '../choose-chat.ts';
import { server } from '../messenger.fixture.ts';
import { messagesWindow, renderChatContacts } from '../the-view.ts';
import { latest, showChatWindow, state } from '../view.fixture.ts';
import '../chat.ts';
import { chatEntries } from './entries.ts';
import { act } from './row-actions.ts';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));
const search = vi.hoisted(() => ({ words: '' }));
const device = vi.hoisted(() => ({ isHandset: false }));
vi.mock(import('../phone.ts'), async (original) => ({ ...(await original()), isHandset: () => device.isHandset }));
vi.mock(import('../chat-window.ts'), async (original) => ({ ...(await original()), chatSearch: () => search.words }));

const rows = (): HTMLElement[] => [...$('#chatContactList').querySelectorAll<HTMLElement>('.chat-contact')];
const titles = (): string[] => rows().map((row) => row.querySelector('.title')!.textContent);
function find(words: string): void {
  search.words = words;
  renderChatContacts();
}

beforeAll(async () => {
  showChatWindow();
  server.answer = ({ path }) => (path.endsWith('/lists') ? { archived: ['direct:marta'] } : path.endsWith('/pins') ? { pins: [] } : {});
  await messagesWindow();
});
beforeEach(() => {
  state.messageLatest = { 'direct:jonas': latest({ unread: 100 }), 'direct:marta': latest({ online: true }) };
  state.contacts = [{ id: 'claire', name: 'Claire', email: 'claire@elsewhere.example' } as (typeof state.contacts)[number]];
});

test('the list shows who was written with, the archived ones on a press, and a search finds everybody', async () => {
  renderChatContacts();
  await vi.waitFor(() => expect(titles()).toEqual(['Archived', 'jonas']));
  expect(rows()[1]!.querySelector('.badge')!.textContent).toBe('99+');
  rows()[0]!.click();
  expect(titles()).toEqual(['Archived', 'marta']);
  rows()[0]!.click();
  find('a');
  expect(titles()).toEqual(['jonas', 'marta', 'Claire']);
  find('');
});

test('a row keeps the focus while others change, and somebody outside receives no forwarded message', () => {
  find('a');
  const [jonas] = rows();
  jonas!.focus();
  state.messageLatest = {
    ...state.messageLatest,
    'direct:marta': latest({ text: 'News', sentAt: new Date(Date.now() + 1000).toISOString() }),
  };
  state.forwarding = {} as typeof state.forwarding;
  renderChatContacts();
  expect(document.activeElement).toBe(jonas);
  expect(rows().map((row) => (row as HTMLButtonElement).disabled)).toEqual([false, false, true]);
  expect($('#chatForwardBar').hidden).toBe(false);
  // A press that was meant for one chat would else send the message to another.
  const before = titles();
  state.messageLatest = { ...state.messageLatest, 'direct:jonas': latest({ sentAt: new Date(Date.now() + 2000).toISOString() }) };
  renderChatContacts();
  expect(titles()).toEqual(before);
  state.forwarding = undefined;
  renderChatContacts();
  expect(titles()).not.toEqual(before);
  find('');
});

test.each([
  ['a phone', true],
  ['a tablet', false],
])('on %s a tap opens the chat under the finger, also when another one moves up meanwhile', async (_, isHandset) => {
  device.isHandset = isHandset;
  onTestFinished(() => {
    device.isHandset = false;
    closeChat();
    find('');
  });
  find('a');
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  const touch = (type: string, ...touchPoints: object[]) => devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  const page = window.frameElement!.getBoundingClientRect();
  const { x, y, height } = rows()[0]!.getBoundingClientRect();
  const whileTouched = async (from: string, end: string) => {
    await touch('touchStart', { x: page.x + x + 60, y: page.y + y + height / 2 });
    state.messageLatest = { ...state.messageLatest, [`direct:${from}`]: latest({ sentAt: new Date().toISOString() }) };
    renderChatContacts();
    await touch(end);
  };
  await whileTouched('marta', 'touchCancel');
  await vi.waitFor(() => expect(titles()).toEqual(['marta', 'jonas', 'Claire']));
  await whileTouched('jonas', 'touchEnd');
  await vi.waitFor(() => expect(state.chatEntry?.name).toBe('marta'));
});

test('a tapped chat is marked at once: the list would else go back to the one that was open before', () => {
  onTestFinished(() => {
    closeChat();
    find('');
  });
  find('a');
  for (const name of ['jonas', 'marta']) {
    const row = rows().find((one) => one.dataset.chatKey === `direct:${name}`)!;
    for (const type of ['pointerdown', 'pointerup'])
      row.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType: 'touch' }));
    row.click();
    expect($('#chatContactList').querySelector<HTMLElement>('[aria-current="true"]')?.dataset.chatKey).toBe(`direct:${name}`);
  }
});

test('the open chat’s head takes the face that comes later', async () => {
  await selectChat(chatEntries().find(({ key }) => key === 'direct:jonas')!);
  expect($('#chatHeadAvatar').querySelector('img')).toBeNull();
  state.contactFaces = { 'member:jonas': '/avatars/beard.svg' };
  renderChatContacts();
  expect($('#chatHeadAvatar').querySelector('img')!.src).toContain('beard');
  closeChat();
});

test('an address that is added to somebody outside gives a way to write to them at once, and a chat that waits is listed', async () => {
  const mailTo = () => document.querySelector<HTMLElement>('[data-send-way="email"]')!.hidden;
  const claire = (more: object) =>
    ({ id: 'claire', name: 'Claire', mobilePhone: '+43660123456', ...more }) as (typeof state.contacts)[number];
  state.contacts = [claire({})];
  await selectChat(chatEntries().find(({ key }) => key.endsWith('claire'))!);
  expect(mailTo()).toBe(true);
  state.contacts = [claire({ email: 'claire@elsewhere.example' })];
  renderChatContacts();
  expect(mailTo()).toBe(false);
  closeChat();
  state.waitingChat = chatEntries().find(({ key }) => key.endsWith('claire'))!.key;
  renderChatContacts();
  expect(titles()).toContain('Claire');
  state.waitingChat = undefined;
});

test('a chat that is deleted while its writer goes on stays open, and one that nobody writes in closes', async () => {
  const remove = { action: 'delete', isOn: false } as const;
  await selectChat(chatEntries().find(({ key }) => key === 'direct:jonas')!);
  $('#teamMessageBody').focus();
  await act(state.chatEntry!, remove);
  expect(state.chatEntry?.key).toBe('direct:jonas');
  $('#teamMessageBody').blur();
  await act(state.chatEntry!, remove);
  expect(state.chatEntry).toBeUndefined();
});

test('of thousands that are found, rows are made as somebody scrolls to them', async () => {
  state.messageDirectory = Array.from({ length: 2000 }, (_, index) => ({ id: `m${index}`, name: `Member ${index}`, address: '' }));
  find('member');
  expect(rows().length).toBe(60);
  $('#chatContactList').scrollTop = 1e6;
  await vi.waitFor(() => expect(rows().length).toBe(120));
});

test('rows stay where they are read while others move above them, also in Safari', () => {
  const list = $('#chatContactList');
  // It doesn't see to that by itself.
  const supports = vi.spyOn(CSS, 'supports').mockReturnValue(false);
  list.style.overflowAnchor = 'none';
  onTestFinished(() => {
    supports.mockRestore();
    list.style.overflowAnchor = '';
  });
  const members = Array.from({ length: 40 }, (_, index) => `m${index}`);
  state.messageDirectory = members.map((id) => ({ id, name: id, address: '' }));
  state.messageLatest = Object.fromEntries(
    members.map((id, index) => [`direct:${id}`, latest({ sentAt: new Date(1e12 - index).toISOString() })]),
  );
  find('');
  const row = (id: string) => list.querySelector(`[data-chat-key="direct:${id}"]`)!;
  const place = (): number => row('m12').getBoundingClientRect().top;
  list.scrollTop += row('m10').getBoundingClientRect().top - list.getBoundingClientRect().top;
  const before = place();
  // The second time, the one at the list's top moves too.
  for (const ids of [['m30'], ['m10', 'm31']]) {
    const news = ids.map((id) => [`direct:${id}`, latest({ text: 'News', sentAt: new Date().toISOString() })]);
    state.messageLatest = { ...state.messageLatest, ...Object.fromEntries(news) };
    renderChatContacts();
    expect(place()).toBeCloseTo(before, 0);
  }
  // Where the one at the top leaves the list, the next one takes its place.
  const { top } = row('m9').getBoundingClientRect();
  state.messageLatest = Object.fromEntries(Object.entries(state.messageLatest).filter(([key]) => key !== 'direct:m9'));
  renderChatContacts();
  expect(row('m11').getBoundingClientRect().top).toBeCloseTo(top, 0);
});

test('no chat is shown before it has its place', async () => {
  let answerLate = (_: object): void => {};
  const late = new Promise<object>((resolve) => {
    answerLate = resolve;
  });
  server.answer = ({ path }) => (path.endsWith('/lists') ? { archived: ['direct:marta'] } : path.endsWith('/pins') ? late : {});
  Object.assign(state, { profile: 'office', messageDirectory: ['jonas', 'marta'].map((id) => ({ id, name: id, address: '' })) });
  find('');
  expect([titles(), $('#chatListState').textContent]).toEqual([[], 'Loading chats…']);
  answerLate({ pins: [] });
  await vi.waitFor(() => expect(titles()).toEqual(['Archived', 'jonas']));
});

test('nobody is called missing before the address book is there, and whoever joined meanwhile was asked for', async () => {
  const said = (): (string | null)[] => [$('#chatListState').textContent, document.querySelector('.chat-new-people')!.textContent];
  let everybodyCame = (): void => {};
  const loadMessageDirectory = () => new Promise<void>((resolve) => (everybodyCame = resolve));
  services.messenger = { loadMessageDirectory, renderChatContacts } as typeof services.messenger;
  document.querySelector<HTMLElement>('.chat-new-open')!.click();
  Object.assign(state, { chatsRead: true, contacts: [], contactsRead: false });
  const field = document.querySelector<HTMLInputElement>('.chat-new-find')!;
  field.value = 'claire';
  find('claire');
  expect(said()).toEqual(['Loading contacts…', 'Loading contacts…']);
  everybodyCame();
  const unread = expect.stringContaining('Your address book could not be loaded.');
  await vi.waitFor(() => expect(said()).toEqual([unread, unread]));
  state.contactsRead = undefined;
  renderChatContacts();
  expect(said()).toEqual(['Loading contacts…', 'Loading contacts…']);
  state.contactsRead = true;
  renderChatContacts();
  const nobody = expect.stringContaining('No name and no address');
  expect(said()).toEqual([nobody, nobody]);
  // A message that comes later asks for nobody anew.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000);
  renderChatContacts();
  clock.mockRestore();
  expect(said()).toEqual([nobody, nobody]);
  // Somebody with a nickname is found by their own name, too, and so is whoever has a longer one.
  state.contacts = [{ name: 'Clairette' }, { name: 'Claire', nickname: 'Zizi' }].map(
    (person) => ({ ...person, id: person.name, email: `${person.name}@x.example` }) as (typeof state.contacts)[number],
  );
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect(state.chatEntry?.nickname).toBe('Zizi');
  // Nobody else's chat opens for somebody without an address.
  state.contacts = state.contacts.map((person) => ({ ...person, email: person.nickname ? '' : person.email }));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect(state.chatEntry?.nickname).toBe('Zizi');
  // A member's does, whom the address book has by their first name.
  state.messageDirectory = [{ id: 'claire', name: 'Claire Petit', address: 'claire@x.example' }];
  state.contacts = state.contacts.map((person) => ({ ...person, name: 'Claire', email: 'claire@x.example' }));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect(state.chatEntry?.name).toBe('Claire Petit');
});
