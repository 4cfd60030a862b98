import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { tellOnce } from '#windows/channel.ts';
import { notices, server } from '../messenger.fixture.ts';
import { messagesWindow } from '../the-view.ts';
import { showChatWindow, state } from '../view.fixture.ts';
import { beginDraft, endDraft } from '../writing/writing-box.ts';
import { bringSheet, showStickerPanel, stickerSheetIsUp } from './open-sheet.ts';
import { installStickerSheet } from './sheet.ts';
import '../chat.ts';

type Asked = (typeof server)['asked'][number];
const hits = (title: string) => ({ results: [{ id: `moving:${title}`, thumbnail: '/stickers/hello.webp', title }] });
const stickers = ['a', 'b', 'c'].map((id) => ({ id: `own:${id}`, image: '/stickers/hello.webp', label: id }));
const labels = (): string[] => [...$('#chatStickerGrid').querySelectorAll('img')].map(({ alt }) => alt);
const press = (text: string): void =>
  [...$('#chatStickerPanel').querySelectorAll('button')].find((button) => (button.ariaLabel ?? button.textContent) === text)!.click();
const sent = (): unknown[] =>
  server.asked
    .filter(({ path }) => path === '/api/messages')
    .map(({ body }) => body.target && [body.target, body.sticker])
    .filter(Boolean);

/** Answers that a test gives when it wants to. */
const held = new Map<string, (answer: object) => void>();
const hold = (name: string): Promise<object> => new Promise((resolve) => held.set(name, resolve));
/** What the server keeps. */
let kept = stickers;
const remove = (gone: string): object => {
  kept = kept.filter(({ id }) => id !== gone);
  return {};
};
const ownList = (): object => ({ stickers: [{ id: 'library:x', image: '/', label: 'x' }, ...kept], make3d: true, makeAi: true });
let more = (_: Asked): object | Promise<object> | undefined => undefined;

beforeAll(async () => {
  showChatWindow();
  bringSheet(async () => installStickerSheet());
  await messagesWindow();
});
beforeEach(async () => {
  more = () => undefined;
  kept = stickers;
  server.answer = (asked) =>
    more(asked) ??
    (asked.method === 'DELETE'
      ? remove(decodeURIComponent(asked.path.split('/').at(-1)!))
      : asked.path === '/api/stickers'
        ? { packs: [] }
        : asked.path === '/api/member-stickers' && asked.method === 'GET'
          ? ownList()
          : asked.path === '/api/messages' && asked.method === 'POST'
            ? { message: { id: 'sent', senderProfileId: 'anna', sentAt: new Date().toISOString(), body: '' } }
            : {});
  server.asked = [];
  state.messageTarget = 'direct:jonas';
  showStickerPanel(true);
  await vi.waitFor(() => expect(labels()).toEqual(['a', 'b', 'c']));
});

test('an answer about another mood, or another side of the sheet, changes nothing', async () => {
  more = ({ path, query }) => (path.endsWith('/search') ? hold(query.q!) : undefined);
  press('GIF');
  await vi.waitFor(() => expect(held.has('Hi')).toBe(true));
  press('Party');
  await vi.waitFor(() => expect(held.has('Party')).toBe(true));
  held.get('Party')!(hits('Party'));
  await vi.waitFor(() => expect(labels()).toEqual(['Party']));
  held.get('Hi')!(hits('Hi'));
  press('Love');
  press('Stickers');
  await vi.waitFor(() => expect(held.has('Love')).toBe(true));
  held.get('Love')!(hits('Love'));
  await new Promise((resolve) => setTimeout(resolve));
  expect(labels()).toEqual(['a', 'b', 'c']);
});

test.each([
  ['Stickers', '/api/member-stickers', ownList],
  ['GIF', '/api/member-stickers/search', () => hits('Hi')],
])('what the sheet shows stays under the finger when it is read again: %s', async (side, list, found) => {
  more = ({ method, path }) => (method === 'GET' && path === list ? found() : undefined);
  press(side);
  await vi.waitFor(() => expect(labels()).toEqual(side === 'GIF' ? ['Hi'] : ['a', 'b', 'c']));
  more = ({ method, path }) => (method === 'GET' && path === list ? hold(side) : undefined);
  showStickerPanel(false);
  showStickerPanel(true);
  await vi.waitFor(() => expect(held.has(side)).toBe(true));
  const choice = $('#chatStickerGrid').lastElementChild!;
  held.get(side)!(found());
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(choice.isConnected).toBe(true);
  press('Stickers');
});

test('a painted sticker goes to the chat in which it was asked for, and answers what was answered there', async () => {
  more = ({ method, path }) => (method === 'POST' && path === '/api/member-stickers' ? hold('painted') : undefined);
  beginDraft({ replyTo: 'lunch', who: 'Jonas', what: 'Lunch?', picture: '' });
  await userEvent.click($('#chatStickerGrid').querySelector('.sticker-create')!);
  await userEvent.keyboard('a dog');
  expect($('#chatStickerCreate').querySelector('input')!.value).toBe('a dog');
  press('Paint');
  await vi.waitFor(() => expect(held.has('painted')).toBe(true));
  endDraft();
  state.messageTarget = 'direct:marta';
  held.get('painted')!({ sticker: { id: 'own:dog', image: '/stickers/dog.webp', label: 'a dog' } });
  await vi.waitFor(() => expect(sent()).toEqual([['direct:jonas', 'own:dog']]));
  expect(server.asked.find(({ body }) => body.sticker)!.body.replyTo).toBe('lunch');
  expect(stickerSheetIsUp()).toBe(true);
  state.ownStickers = stickers as typeof state.ownStickers;
});

test('chosen stickers are removed one after another, up to the first that stays, and a list from before brings none back', async () => {
  const before = ownList();
  more = ({ method, path }) => (method === 'GET' && path === '/api/member-stickers' ? hold('list') : undefined);
  showStickerPanel(true);
  await vi.waitFor(() => expect(held.has('list')).toBe(true));
  press('Edit');
  for (const choice of $('#chatStickerGrid').querySelectorAll('button'))
    document.querySelector<HTMLElement>(`[data-sticker="${choice.dataset.sticker}"]`)!.click();
  expect($('#chatStickerChosenCount').textContent).toBe('3 selected');
  more = ({ method, path }) => (method === 'DELETE' && path.endsWith('b') ? hold('refusal') : undefined);
  $('#chatStickerRemoveChosen').click();
  await vi.waitFor(() => expect(held.has('refusal')).toBe(true));
  held.get('list')!(before);
  await new Promise((resolve) => setTimeout(resolve));
  held.get('refusal')!({ status: 403, error: 'Not this one.' });
  await vi.waitFor(() => expect(labels()).toEqual(['b', 'c']));
  expect(notices().at(-1)).toBe('Not this one.');
});

test('a sticker that goes does not close the sheet under whoever looks for the next one', async () => {
  more = ({ method, path }) => (method === 'POST' && path === '/api/messages' ? hold('sent') : undefined);
  $('#chatStickerGrid').querySelector<HTMLElement>('[data-sticker="own:a"]')!.click();
  await vi.waitFor(() => expect(held.has('sent')).toBe(true));
  $('#chatStickerQuery').dispatchEvent(new Event('input', { bubbles: true }));
  held.get('sent')!({ message: { id: 'sent', senderProfileId: 'anna', sentAt: new Date().toISOString(), body: '' } });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(stickerSheetIsUp()).toBe(true);
});

test.each([
  [60, true],
  [61, false],
])('a grip pulled down by %i pixels leaves the sheet up: %s', async (pull, staysUp) => {
  const grip = $('#chatStickerGrab');
  const at = (type: string, clientY: number) =>
    grip.dispatchEvent(new PointerEvent(type, { clientY, pointerId: 1, buttons: 1, bubbles: true, pointerType: 'mouse' }));
  at('pointerdown', 10);
  at('pointermove', 10 + pull);
  at('pointerup', 10 + pull);
  expect(stickerSheetIsUp()).toBe(staysUp);
});

test('whoever has no business card comes from here to where one is made, and then finds it here', async () => {
  const cards: typeof state.businessCards = [];
  services.mail = { loadBusinessCards: async () => Object.assign(state, { businessCards: [...cards] }) } as unknown as typeof services.mail;
  const opened = vi.fn(() => true);
  window.zuntDesktopWindow = opened;
  onTestFinished(() => {
    services.mail = undefined;
    window.zuntDesktopWindow = undefined;
  });
  press('Business cards');
  await vi.waitFor(() => press('Make my card'));
  expect(opened).toHaveBeenCalledWith(expect.stringContaining('/card-suite?'), expect.objectContaining({ title: 'Cardwright' }));
  cards.push({ id: 'new', name: 'Anna Berg', view: 'about:blank', savedAt: '' });
  tellOnce('zunt-business-cards', { profile: 'anna' });
  await vi.waitFor(() => press('Anna Berg'));
});
