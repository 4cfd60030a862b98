import { beforeEach, expect, test, vi } from 'vitest';
import type { MailServices, MailSummary } from '#mail/services.ts';
import '#mail/install.ts';
import { addToPage } from '#page/add-to-page.ts';
import { $$ } from '#page/dom.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';

document.body.innerHTML = mainPage();
const { enterRows, renderGlobalSearch } = await import('./global-search.ts');

const mail = (id: string, subject: string, profile?: string) =>
  ({ id, subject, profile, from: { address: `${id}@x.example` } }) as MailSummary;
const openMessage = vi.fn();
const openSearchResultMessage = vi.fn();
/** What the server finds, by mailbox and words; answered when the test says so. */
let found: Record<string, MailSummary[] | Promise<MailSummary[]>>;

beforeEach(() => {
  $('#globalSearchResults').replaceChildren();
  vi.resetAllMocks();
  found = {};
  Object.assign(state, { profile: 'p1', allMailboxes: false, mailboxes: [{ id: 'p1' }, { id: 'p2' }], messages: [] });
  services.mail = { renderMessages: vi.fn(), openMessage, openSearchResultMessage } as unknown as MailServices;
  vi.stubGlobal('fetch', async (path: string) => {
    const query = new URL(path, location.href).searchParams;
    const messages = await found[`${query.get('profile')} ${query.get('q')}`];
    return messages ? Response.json({ messages }) : new Response('', { status: 500 });
  });
});

const rows = (): HTMLElement[] => $$('.search-row');
const titles = () => rows().map((row) => row.querySelector('strong')!.textContent);

test('the newest words win, whichever answer comes first', async () => {
  let late = (_messages: MailSummary[]): void => {};
  found['p1 t'] = new Promise((resolve) => {
    late = resolve;
  });
  found['p1 to'] = [mail('b', 'Tower')];
  const first = renderGlobalSearch('t');
  expect($('#globalSearchResults').textContent).toBe('Searching authorised mail, contacts, people and documents…');
  await renderGlobalSearch('to');
  late([mail('a', 'Tea')]);
  await first;
  expect(titles()).toEqual(['Tower']);
  await renderGlobalSearch(' ');
  expect([$('#globalSearchResults').hidden, titles()]).toEqual([true, []]);
});

test('the list comes first, the server adds what is not among the rows, and a mailbox that fails leaves the others', async () => {
  state.allMailboxes = true;
  state.messages = [mail('a', 'Tower lease', 'p1'), mail('b', 'Lunch', 'p1')];
  found['p1 tower'] = [mail('a', 'Tower lease'), mail('b', 'Lunch'), mail('b', 'Lunch')];
  found['p2 tower'] = [mail('a', 'Another tower')];
  await renderGlobalSearch('tower');
  expect(titles()).toEqual(['Tower lease', 'Lunch', 'Another tower']);
  rows()[2]!.click();
  expect(openSearchResultMessage).toHaveBeenCalledExactlyOnceWith('a', 'p2');
  delete found['p1 tower'];
  await renderGlobalSearch('tower');
  expect(titles()).toEqual(['Tower lease', 'Another tower']);
});

test('rows go on meaning their mailbox, and words typed before a change of the mailbox are looked for in the new one', async () => {
  state.messages = [mail('a', 'Tower', 'p1')];
  found['p1 tower'] = [];
  found['p2 tower'] = [mail('z', 'Tower two')];
  await renderGlobalSearch('tower');
  const [old] = rows();
  const searching = renderGlobalSearch('tower');
  Object.assign(state, { profile: 'p2', messages: [mail('a', 'Not this one', 'p2')] });
  await searching;
  expect(titles()).toEqual(['Tower two']);
  old!.click();
  expect([openMessage.mock.calls, openSearchResultMessage.mock.calls]).toEqual([[], [['a', 'p1']]]);
});

test('arrows lead from the field through the rows and back, and what another window saved is found at once', async () => {
  const press = (key: string) =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  state.messages = [mail('a', 'Tower'), mail('b', 'Tower two')];
  found['p1 tower'] = [];
  $('#globalSearch').value = 'tower';
  $('#globalSearch').focus();
  await renderGlobalSearch('tower');
  enterRows();
  press('ArrowDown');
  expect(document.activeElement).toBe(rows()[1]);
  press('ArrowUp');
  press('ArrowUp');
  expect(document.activeElement).toBe($('#globalSearch'));

  found['p1 tower'] = [mail('c', 'A third tower')];
  new BroadcastChannel('zunt-windows').postMessage({ type: 'mail-changed' });
  await vi.waitFor(() => expect(titles()).toEqual(['Tower', 'Tower two', 'A third tower']));
});

test('a full mailbox leaves room for the person of that name', async () => {
  state.messages = Array.from({ length: 20 }, (_, index) => mail(`m${index}`, 'Tower'));
  found['p1 tower'] = [mail('z', 'Far tower')];
  addToPage({ search: { type: 'Contact', symbol: 'i-contact', find: () => [{ title: 'Ann Tower', detail: '', open() {} }] } });
  await renderGlobalSearch('tower');
  expect(titles()).toEqual([...Array(11).fill('Tower'), 'Ann Tower']);
});
