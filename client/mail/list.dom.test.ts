import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { setListSelecting } from './list.ts';
import { dropFromList, hasNews, loadMoreMessages, refreshMessages, showNews } from './load.ts';
import { cards, mail, notices, openMessage, server, showMail, shownIds } from './mail.fixture.ts';
import { followNews } from './news.ts';
import '../../pages/main/main.css';

const load = () => services.mail!.loadMessages();
const tick = (id: string) => document.querySelector<HTMLInputElement>(`[data-message-id="${id}"] input`)!.click();

beforeEach(() => showMail('A', 'B'));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('all mailboxes stand in one list, and the newest opens beside it unread', async () => {
  server.lists = {
    'A inbox': { messages: [mail('1'), mail('2', { receivedAt: '', isRead: false })] },
    'B inbox': { messages: [mail('3', { receivedAt: '2026-05-04T11:00:00Z', isRead: false }), mail('1')] },
  };
  await load();
  expect(shownIds()).toEqual(['3', '1', '2']);
  expect(openMessage.mock.calls).toEqual([['3', { peek: true }]]);
  expect([$('#messageTotal').textContent, $('#inboxCount').textContent]).toEqual(['3 messages', '2']);
  expect(server.asked.map(({ query }) => query)).toEqual([
    { profile: 'A', folder: 'inbox', top: '60' },
    { profile: 'B', folder: 'inbox', top: '60' },
  ]);
});

test('a mailbox that fails is asked again and joins later; when all fail, the first says why', async () => {
  vi.useFakeTimers();
  server.lists = { 'A inbox': { messages: [mail('1')] }, 'B inbox': { messages: [mail('2')] } };
  server.reply = ({ query }) => (query.profile === 'B' && server.asked.length < 3 ? { status: 500 } : undefined);
  await load();
  expect(shownIds()).toEqual(['1']);
  await vi.advanceTimersByTimeAsync(2000);
  await vi.waitFor(() => expect(shownIds()).toEqual(['1', '2']));

  server.reply = ({ query }) => ({ status: 500, body: { error: `${query.profile} sleeps` } });
  await load();
  expect($('#messageList').textContent).toBe('Mailbox unavailableA sleeps');
  expect($('#messageTotal').textContent).toBe('Not connected');
});

test('refreshing keeps the list, the reader’s place and the open message, and empties nothing when it fails', async () => {
  const older = Array.from({ length: 40 }, (_, index) =>
    mail(`m${index}`, { receivedAt: new Date(1_770_000_000_000 - index).toISOString() }),
  );
  server.lists = { 'A inbox': { messages: older }, 'B inbox': { messages: [mail('b', { receivedAt: '2020-01-01' })] } };
  await load();
  await openMessage('m30');
  $('#mailView').classList.add('message-open');
  const list = $('#messageList');
  list.scrollTop = 1200;
  const place = () => cards()[30]!.getBoundingClientRect().top;
  const before = place();

  server.reply = ({ query }) => (query.profile === 'B' ? { status: 500, body: { error: 'B sleeps' } } : undefined);
  const refreshing = refreshMessages();
  expect([shownIds().length, $('#messageTotal').textContent]).toEqual([41, '41 messages']);
  await refreshing;
  expect([shownIds().length, shownIds().at(-1), place()]).toEqual([41, 'b', before]);
  expect([state.selected?.id, $('#mailView').matches('.message-open')]).toEqual(['m30', true]);

  server.reply = () => ({ status: 500, body: { error: 'All sleep' } });
  await refreshMessages();
  expect([shownIds().length, state.selected?.id, notices()]).toEqual([41, 'm30', ['All sleep']]);
});

test('an open list shows by itself what comes, and leaves alone what is open, ticked, read or scrolled to', async () => {
  vi.useFakeTimers();
  const older = Array.from({ length: 40 }, (_, index) => mail(`m${index}`, { isRead: false }));
  server.lists = { 'A inbox': { messages: older, changes: 7 }, 'B inbox': { messages: [], changes: 1 } };
  let changes = { A: 7, B: 1 };
  server.reply = ({ path }) => (path === '/api/mail/changes' ? { body: { changes } } : undefined);
  await load();
  await openMessage('m30');
  state.messages[3]!.isRead = true;
  setListSelecting(true);
  tick('m4');
  followNews();
  server.asked = [];
  await vi.advanceTimersByTimeAsync(30_000);
  expect(server.paths()).toEqual(['/api/mail/changes']);

  changes = { A: 8, B: 1 };
  server.lists['A inbox'] = { messages: [mail('new', { receivedAt: '2026-05-05' }), ...older.map((one) => ({ ...one, isRead: false }))] };
  $('#messageList').scrollTop = 900;
  const place = () =>
    Math.floor(
      cards()
        .find(({ dataset }) => dataset.messageId === 'm30')!
        .getBoundingClientRect().top,
    );
  const before = place();
  await vi.advanceTimersByTimeAsync(30_000);
  await vi.waitFor(() => expect(shownIds()[0]).toBe('new'));
  expect([place(), state.selected?.id, [...state.selectedIds], state.messages[4]!.isRead]).toEqual([before, 'm30', ['m4'], true]);

  // Somebody has given this person a team's mailbox.
  const mailboxes = [...state.mailboxes, { ...state.mailboxes[0]!, id: 'team', displayName: 'Team' }];
  server.reply = ({ path }) =>
    path === '/api/mail/changes'
      ? { body: { changes: { ...changes, team: 1 } } }
      : path === '/api/mailboxes'
        ? { body: { mailboxes } }
        : undefined;
  await vi.advanceTimersByTimeAsync(30_000);
  await vi.waitFor(() => expect($('#mailboxSelect').textContent).toContain('Team'));
});

test('whoever is given a second mailbox sees its mail, and reads on', async () => {
  const [first, second] = state.mailboxes;
  server.lists = { 'A inbox': { messages: [mail('a')], changes: 1 }, 'B inbox': { messages: [mail('b')], changes: 1 } };
  state.mailboxes = [first!];
  await load();
  await openMessage('a');
  expect([shownIds(), hasNews({ A: 1 })]).toEqual([['a'], false]);
  state.mailboxes = [first!, second!];
  expect(hasNews({ A: 1, B: 1 })).toBe(true);
  await showNews();
  expect([shownIds(), state.selected?.id, hasNews({ A: 1, B: 1 })]).toEqual([['a', 'b'], 'a', false]);
});

test('a count says nothing until it is true', async () => {
  const page = Array.from({ length: 60 }, (_, index) => mail(`m${index}`, { isRead: index > 1 }));
  const counts = () => [$('#messageTotal').textContent, $('#inboxCount').hidden || $('#inboxCount').textContent];
  server.lists = { 'A inbox': { messages: page }, 'B inbox': { messages: [mail('b', { isRead: false })] } };
  await load();
  expect(counts()).toEqual(['', true]);
  server.lists['A inbox'] = { messages: page, total: 5000, unread: 12 };
  await refreshMessages();
  expect(counts()).toEqual(['5001 messages', '13']);
  state.messages[0]!.isRead = true;
  services.mail!.renderMessages();
  expect(counts()).toEqual(['5001 messages', '12']);
  services.mail!.renderMessages('subject m5');
  expect(counts()).toEqual(['', '12']);
  server.lists['A inbox'] = { messages: page.slice(0, 30), incomplete: true };
  await refreshMessages();
  expect(counts()).toEqual(['', true]);
});

test('a late list never stands in the place of a newer one, nor goes on asking', async () => {
  vi.useFakeTimers();
  let late = (_: { body: unknown }) => {};
  server.lists = { 'A sent': { messages: [mail('new')] } };
  server.reply = ({ query }) =>
    query.folder === 'inbox' && query.profile === 'A' ? new Promise((resolve) => (late = resolve)) : undefined;
  const first = load();
  state.folder = 'sent';
  await load();
  late({ body: { messages: [mail('old')], incomplete: true } });
  await first;
  expect(shownIds()).toEqual(['new']);
  const asked = server.asked.length;
  await vi.advanceTimersByTimeAsync(60_000);
  expect([shownIds(), server.asked.length]).toEqual([['new'], asked]);
});

test('after a flight every card goes by the new clock', async () => {
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  const setZone = (timezoneId: string) => devtools.send('Emulation.setTimezoneOverride', { timezoneId });
  onTestFinished(() => void setZone(''));
  const receivedAt = new Date().toISOString();
  server.lists = { 'A inbox': { messages: [mail('1', { receivedAt }), mail('2', { receivedAt })] } };
  const times = () => new Set(cards().map((card) => card.querySelector('time')!.textContent));
  await setZone('Europe/Vienna');
  await load();
  const before = times();
  await setZone('Asia/Kolkata');
  services.mail!.renderMessages();
  expect([before.size, times().size, times().has([...before][0]!)]).toEqual([1, 1, false]);
});

test('of 5,000 cards, one new message touches one', async () => {
  const many = Array.from({ length: 5000 }, (_, index) =>
    mail(`m${index}`, { receivedAt: new Date(1_770_000_000_000 - index).toISOString() }),
  );
  server.lists = { 'A inbox': { messages: many } };
  await load();
  const changes: MutationRecord[] = [];
  const watching = new MutationObserver((records) => changes.push(...records));
  watching.observe($('#messageList'), { childList: true, subtree: true, attributes: true, characterData: true });
  state.messages = [mail('fresh'), ...state.messages];
  services.mail!.renderMessages();
  changes.push(...watching.takeRecords());
  expect(changes.map(({ type, addedNodes, removedNodes }) => [type, addedNodes.length, removedNodes.length])).toEqual([
    ['childList', 1, 0],
  ]);
  expect(shownIds()[0]).toBe('fresh');
});

test('a card that is opened or read keeps its place and the focus', async () => {
  server.lists = { 'A inbox': { messages: [mail('1', { isRead: false }), mail('2')] } };
  await load();
  const [card] = cards();
  card!.focus();
  card!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  state.messages[0]!.isRead = true;
  services.mail!.renderMessages();
  expect([document.activeElement, cards()[0]]).toEqual([card, card]);
  expect([card!.className, card!.dataset.ixoInterest]).toEqual(['row message-card selected', undefined]);
});

test('Tab reaches one card or its tick, and arrows lead to the others', async () => {
  server.lists = { 'A inbox': { messages: [mail('1'), mail('2'), mail('3')] } };
  await load();
  setListSelecting(true);
  const at = () => [
    (document.activeElement as HTMLElement).tagName,
    document.activeElement!.closest<HTMLElement>('.message-card')?.dataset.messageId,
  ];
  const stops = () =>
    cards()
      .flatMap((card) => [card, card.querySelector('input')!])
      .flatMap(({ tabIndex }, index) => (tabIndex === 0 ? [index] : []));
  const press = (key: string) => document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  expect(stops()).toEqual([0, 1]);
  cards()[0]!.focus();
  press('ArrowDown');
  expect([at(), stops()]).toEqual([
    ['DIV', '2'],
    [2, 3],
  ]);
  cards()[1]!.querySelector('input')!.focus();
  press('End');
  press('ArrowDown');
  expect([at(), stops()]).toEqual([
    ['INPUT', '3'],
    [4, 5],
  ]);
  state.messages = state.messages.slice(0, 2);
  services.mail!.renderMessages();
  expect(stops()).toEqual([0, 1]);
});

test('more comes under what is there; when it fails, the button asks again', async () => {
  const page = (count: number) => ({ messages: Array.from({ length: count }, (_, index) => mail(`m${index}`)) });
  server.reply = ({ query }) => ({ body: query.profile === 'A' ? page(Number(query.top)) : page(0) });
  await load();
  document.querySelector<HTMLElement>('.load-more')!.focus();
  await loadMoreMessages();
  expect([cards().length, document.activeElement]).toEqual([120, cards()[60]]);
  const more = document.querySelector<HTMLButtonElement>('.load-more')!;
  server.reply = () => ({ status: 500 });
  await loadMoreMessages();
  expect([cards().length, more.disabled, more.hidden]).toEqual([120, false, false]);
  services.mail!.renderMessages('subject m7');
  expect([cards().length, more.hidden]).toEqual([11, true]);
});

test('more still comes when a message leaves the list meanwhile', async () => {
  const gone = new Set<string>();
  let answered = Promise.resolve();
  server.reply = async ({ query }) => {
    const messages = Array.from({ length: query.profile === 'A' ? Number(query.top) : 0 }, (_, index) => mail(`m${index}`));
    await answered;
    return { body: { messages: messages.filter(({ id }) => !gone.has(id)) } };
  };
  await load();
  const before = cards().length;
  let answer = (): void => {};
  answered = new Promise((resolve) => (answer = resolve));
  const more = loadMoreMessages();
  gone.add('m3');
  dropFromList(['m3']);
  expect(cards()).toHaveLength(before - 1);
  answer();
  await more;
  await vi.waitFor(() => expect(cards()).toHaveLength(before + 59));
});

test('"All" ticks what the search shows, and leaving the choice forgets it', async () => {
  server.lists = {
    'A inbox': { messages: [mail('1', { subject: 'Lease' }), mail('2', { subject: 'Lunch' }), mail('3', { subject: 'Lease' })] },
  };
  await load();
  setListSelecting(true);
  tick('2');
  $('#globalSearch').value = 'lease';
  $('#selectAll').checked = true;
  services.mail!.renderMessages();
  (await import('./list.ts')).tickAll(true);
  expect([...state.selectedIds]).toEqual(['1', '3']);
  expect(openMessage).toHaveBeenCalledTimes(1);
  tick('3');
  expect($('#selectAll').checked).toBe(false);
  setListSelecting(false);
  expect([state.selectedIds.size, $('#selectAll').checked]).toEqual([0, false]);
});

test.each([
  ['inbox', '', 'Inbox is clear'],
  ['trash', '', 'Deleted is clear'],
  ['inbox', 'xyz', 'No matching messages'],
] as const)('an empty %s with the search %j says so', async (folder, words, title) => {
  state.folder = folder;
  $('#globalSearch').value = words;
  await load();
  expect($('#messageList').querySelector('h3')!.textContent).toBe(title);
});

test('cards in Sent name who was written to', async () => {
  state.folder = 'sent';
  server.lists = { 'A sent': { messages: [mail('1', { to: [{ name: 'Zoë', address: 'zoe@x.example' }] }), mail('2')] } };
  await load();
  expect(cards().map((card) => card.querySelector('.title')!.textContent)).toEqual(['Zoë <zoe@x.example>', 'No recipient']);
});
