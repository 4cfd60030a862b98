import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { h } from '#ui/h.ts';
import { blockSelectedSender, deleteSelectedMessage, moveBulk, moveSelected, onMailChanged } from './actions.ts';
import { cards, mail, notices, openMessage, server, showMail, shownIds } from './mail.fixture.ts';

beforeEach(async () => {
  vi.useFakeTimers();
  showMail('A', 'B');
  server.lists = {
    'A inbox': { messages: [mail('1'), mail('2'), mail('3')] },
    'B inbox': { messages: [mail('b1')] },
    'A trash': { messages: [mail('t1'), mail('t2'), mail('t3'), mail('t4')] },
  };
  await services.mail!.loadMessages();
  server.asked = [];
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});
async function showDeleted(): Promise<void> {
  state.folder = 'trash';
  await services.mail!.loadMessages();
  server.asked = [];
}

test('a deleted message leaves the list without a new one being asked; from Deleted it is gone for good', async () => {
  const told = new Promise((hear) => new BroadcastChannel('zunt-windows').addEventListener('message', ({ data }) => hear(data)));
  await openMessage('1');
  await deleteSelectedMessage();
  expect([server.paths(), shownIds(), notices(), state.selected]).toEqual([
    ['/api/mail/1/move'],
    ['2', '3', 'b1'],
    ['Message moved to Deleted'],
    undefined,
  ]);
  expect(await told).toMatchObject({ type: 'mail-changed', gone: '1' });
  await showDeleted();
  await openMessage('t1');
  await deleteSelectedMessage();
  expect(server.moves()).toEqual(['t1 A purge']);
  expect(notices().at(-1)).toBe('Message permanently deleted');
});

test('the list for the pointer says what becomes of a deleted message', async () => {
  const { list, prepare } = await services.mail!.pointerTools();
  const says = (): string[] => [...list.children].map((row) => row.textContent).filter((label) => /spam|restore|delete/i.test(label));
  prepare(cards()[0]!);
  expect(says()).toEqual(['Spam', 'Delete']);
  await showDeleted();
  prepare(cards()[0]!);
  expect(says()).toEqual(['Restore', 'Delete for good']);
  // It also offers everything for a message that stands in no list.
  state.selected = mail('found');
  prepare($('#messageReader'));
  expect(list.querySelectorAll('[hidden]')).toHaveLength(0);
});

test('a right click on a photo in a mail is left to the browser, which saves it', async () => {
  await services.mail!.pointerTools();
  const frame = h('iframe', { class: 'message-frame', srcdoc: '<p>Text</p><img src="data:,">' });
  frame.addEventListener('contextmenu', (event) => event.preventDefault());
  $('#messageBodyWrap').replaceChildren(frame);
  const isLeft = (place: string): boolean =>
    frame.contentDocument!.querySelector(place)!.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  await expect.poll(() => isLeft('p')).toBe(false);
  expect(isLeft('img')).toBe(true);
});

test('while a message is on its way it stands back; the card that takes its place gets the focus', async () => {
  let moved = (_?: undefined) => {};
  server.reply = () => new Promise((resolve) => (moved = resolve));
  const faded = () => [...document.querySelectorAll<HTMLElement>('.leaving')].map(({ id, dataset }) => id || dataset.messageId);
  await openMessage('2');
  $('#messageReader').hidden = false;
  $('#archiveButton').focus();
  const moving = moveSelected('archive');
  expect(faded()).toEqual(['2', 'messageReader']);
  await vi.advanceTimersByTimeAsync(0);
  moved();
  await moving;
  expect([faded(), (document.activeElement as HTMLElement).dataset.messageId]).toEqual([[], '3']);
});

test('a message that the search found leaves its own mailbox, though the list holds one of the same name in another', async () => {
  state.selected = mail('1', { profile: 'B' });
  state.profile = 'B';
  await moveSelected('archive');
  expect(server.moves()).toEqual(['1 B archive']);
});

test('a lost answer is asked for again, and one that never comes; a refusal leaves the message where it is', async () => {
  await openMessage('2');
  server.reply = () => (server.asked.length === 1 ? new TypeError('Failed to fetch') : undefined);
  const [inTime, late] = [new AbortController().signal, AbortSignal.abort(new DOMException('', 'TimeoutError'))];
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(inTime).mockReturnValueOnce(late);
  const moving = moveSelected('archive');
  void moveSelected('spam');
  await openMessage('3');
  await vi.runAllTimersAsync();
  await moving;
  expect([server.moves(), shownIds(), state.selected?.id]).toEqual([Array(3).fill('2 A archive'), ['1', '3', 'b1'], '3']);

  server.reply = () => ({ status: 403, body: { error: 'Not yours.' } });
  await moveSelected('archive');
  expect([shownIds(), state.selected?.id, notices()]).toEqual([['1', '3', 'b1'], '3', ['Message archived', 'Not yours.']]);
});

test('many go at once, each from its own mailbox, and only those that the search shows', async () => {
  state.selectedIds = new Set(['1', '3', 'b1']);
  $('#globalSearch').value = 'subject b1';
  await moveBulk('trash');
  expect([server.moves(), notices()]).toEqual([['b1 B trash'], ['1 message moved to Deleted']]);
  await moveBulk('archive');
  expect(notices().at(-1)).toBe('Select one or more messages first');

  $('#globalSearch').value = '';
  await showDeleted();
  state.selectedIds = new Set(['t1', 't2']);
  const moving = moveBulk('trash');
  // What is ticked meanwhile stays so.
  state.selectedIds.add('t3');
  await moving;
  expect([server.moves(), shownIds(), [...state.selectedIds], notices().at(-1)]).toEqual([
    ['t1 A purge', 't2 A purge'],
    ['t3', 't4'],
    ['t3'],
    '2 messages permanently deleted',
  ]);
});

test('when one of many is refused, the ticks and the list stay', async () => {
  state.selectedIds = new Set(['1', '2']);
  server.reply = ({ path }) => (path.includes('/2/') ? { status: 409, body: { error: 'Not now.' } } : undefined);
  await moveBulk('spam');
  expect([shownIds(), [...state.selectedIds], notices()]).toEqual([['1', '2', '3', 'b1'], ['1', '2'], ['Not now.']]);
});

test('a move that ends in another folder leaves that folder alone; one that ends while the list loads asks for it again', async () => {
  let moved = (_?: undefined) => {};
  const later = ({ path }: { path: string }) =>
    path.endsWith('/move') ? new Promise<undefined>((resolve) => (moved = resolve)) : undefined;
  await openMessage('1');
  server.reply = later;
  const away = deleteSelectedMessage();
  await vi.advanceTimersByTimeAsync(0);
  await showDeleted();
  moved();
  await away;
  expect(shownIds()).toEqual(['t1', 't2', 't3', 't4']);

  await openMessage('t1');
  const here = deleteSelectedMessage();
  await vi.advanceTimersByTimeAsync(0);
  const loading = services.mail!.loadMessages();
  server.lists['A trash'] = { messages: [mail('t2')] };
  moved();
  await Promise.all([here, loading]);
  await vi.waitFor(() => expect(shownIds()).toEqual(['t2']));
});

test('a mailbox that was missing still comes after a message has left the list, and a list that failed is never called empty', async () => {
  server.reply = ({ query }) => (query.profile === 'B' ? { status: 500 } : undefined);
  await services.mail!.loadMessages();
  expect(shownIds()).toEqual(['1', '2', '3']);
  server.reply = undefined;
  server.lists['A inbox'] = { messages: [mail('2'), mail('3')] };
  await openMessage('1');
  await deleteSelectedMessage();
  await vi.waitFor(() => expect(shownIds()).toEqual(['2', '3', 'b1']));

  await openMessage('2');
  let moved = (_?: undefined) => {};
  server.reply = ({ path }) => (path.endsWith('/move') ? new Promise<undefined>((resolve) => (moved = resolve)) : { status: 500 });
  const away = deleteSelectedMessage();
  await vi.advanceTimersByTimeAsync(0);
  await services.mail!.loadMessages();
  moved();
  await away;
  await vi.waitFor(() => expect($('#messageTotal').textContent).toBe('Not connected'));
});

test('a blocked sender’s message goes to Spam, unless the person thinks better of it', async () => {
  const asked = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValue(true);
  await openMessage('b1');
  await blockSelectedSender();
  expect([server.asked, asked.mock.calls[0]]).toEqual([
    [],
    ['Block b1@x.example? Future mail from this address will be rejected automatically.'],
  ]);
  await blockSelectedSender();
  expect(server.asked.map(({ path, body }) => [path, body])).toEqual([
    ['/api/mail/blocklist', { profile: 'B', address: 'b1@x.example' }],
    ['/api/mail/b1/move', { profile: 'B', destination: 'spam' }],
  ]);
  expect(notices()).toEqual(['Message moved to Spam', 'b1@x.example blocked']);
});

test('what another window moved leaves the list and the reader', async () => {
  await openMessage('2');
  onMailChanged({ gone: '2' });
  expect([shownIds(), state.selected, server.asked]).toEqual([['1', '3', 'b1'], undefined, []]);
  onMailChanged({});
  expect(server.asked).toEqual([]);
  state.folder = 'sent';
  onMailChanged({});
  expect(server.paths()).toEqual(['/api/mail', '/api/mail']);
});
