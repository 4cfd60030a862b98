import { beforeEach, expect, test, vi } from 'vitest';
import '#mail/install.ts';
import { addToPage } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { initMailboxes } from './mailboxes.ts';
import { noteSignIn, sessionCalls } from './session.ts';
import { start, startSteps } from './start.ts';

const MAILBOXES = [
  { id: 'p1', mailbox: 'anna@x.example', displayName: 'Anna Berg' },
  { id: 'p2', mailbox: 'office@x.example', displayName: 'Office' },
];
const loadMessages = vi.spyOn(services.mail!, 'loadMessages');
const renderMailbox = vi.spyOn(services.mail!, 'renderMailbox');
const reports: { message: string; where: string }[] = [];
let mailboxes: () => Response | Promise<Response>;

beforeEach(() => {
  document.body.innerHTML = mainPage();
  reports.length = 0;
  loadMessages.mockClear();
  sessionCalls.mailboxesReady = false;
  mailboxes = () => Response.json({ mailboxes: MAILBOXES, identity: { id: 'anna', name: 'Anna', emails: [], productSeller: true } });
  vi.stubGlobal('fetch', async (path: string, { body }: { body?: string } = {}) => {
    if (path === '/api/client-errors') reports.push(JSON.parse(body!));
    return path === '/api/mailboxes' ? mailboxes() : Response.json({});
  });
});

const listed = () => [$('#messageList').textContent, $('#messageTotal').textContent];

test('a step that fails is reported, and the mailboxes still load', async () => {
  const steps = startSteps.filter(({ name }) => name === 'renderSectors' || name === 'initMailboxes');
  $('#sectorGrid').remove();
  start(steps);
  await vi.waitFor(() => expect(loadMessages).toHaveBeenCalledOnce());
  expect(reports).toEqual([expect.objectContaining({ where: expect.stringMatching(/^startup renderSectors: .+/) })]);
  expect($('.profile-copy strong')!.textContent).toBe('Anna');
  expect($('#productAdminLauncher').hidden).toBe(false);
});

test.each([
  [() => Response.json({ mailboxes: [] }), 'Secure sign-in requiredNo authorised mailboxes are configured', 'Not connected'],
  [() => new Response('', { status: 500 }), 'Secure sign-in requiredRequest failed (500)', 'Not connected'],
  [
    () => Promise.reject(new TypeError('Failed to fetch')),
    'No connectionThe service could not be reached. Check your connection and try again.',
    'Offline',
  ],
  [
    () => Response.json({ code: 'ZUVEDIZUZ_SETUP' }),
    'Your ZUVEdizuzActivate your own email address in the Vadozud Evereravo to send and receive emails.',
    'Not activated yet',
  ],
  [
    () => Response.json({ code: 'MAILBOX_CLOSED', error: 'Your mailbox was closed.', mailboxes: [] }),
    'Your ZUVEdizuzYour mailbox was closed.',
    'No mailbox',
  ],
])('without mailboxes the list says why, and so does a window that has none (%#)', async (answer, list, total) => {
  mailboxes = answer;
  document.body.insertAdjacentHTML('beforeend', '<div class="zunt-window-wait"><p>This window did not open. <button></button></p></div>');
  await initMailboxes();
  expect(listed()).toEqual([list, total]);
  expect(list).toContain($('.zunt-window-wait')!.textContent.trim());
  expect(loadMessages).not.toHaveBeenCalled();
  services.mail!.renderMessages('a search');
  expect(listed()).toEqual([list, total]);
});

test('a subsystem that fails does not keep the others from starting', async () => {
  renderMailbox.mockImplementationOnce(() => {
    throw new Error('no sender');
  });
  const started = vi.fn();
  addToPage({ started });
  await initMailboxes();
  expect([loadMessages.mock.calls.length, started.mock.calls.length]).toEqual([1, 1]);
  expect(reports.map(({ message }) => message)).toEqual(['no sender']);
});

test('a known device starts without a word about signing in', async () => {
  const answers = [new Response('{}', { status: 401 }), mailboxes()];
  mailboxes = () => answers.shift()!;
  const said = vi.fn();
  new MutationObserver(() => said($('#messageTotal').textContent)).observe($('#messageTotal'), { childList: true });
  window.zuntSignIn = { recognised: async () => ({ redirect: '/?app=1' }) } as unknown as typeof window.zuntSignIn;
  await initMailboxes();
  await vi.waitFor(() => expect(loadMessages).toHaveBeenCalledOnce());
  expect(said).not.toHaveBeenCalledWith('Not connected');
  window.zuntSignIn = undefined;
});

test('a page that was refused before somebody signed in in another tab starts all the same', async () => {
  const answer = mailboxes;
  mailboxes = async () => {
    mailboxes = answer;
    const askedAt = performance.now();
    await vi.waitUntil(() => performance.now() > askedAt, { interval: 1 });
    noteSignIn();
    return new Response('{}', { status: 401 });
  };
  await initMailboxes();
  expect(loadMessages).toHaveBeenCalledOnce();
});

test('a late failure leaves what a newer run shows, and a later run only refreshes', async () => {
  let fail = (_reason: Error): void => {};
  const answer = mailboxes;
  mailboxes = () => new Promise((_, reject) => (fail = reject));
  const early = initMailboxes();
  mailboxes = answer;
  await initMailboxes();
  fail(new TypeError('Failed to fetch'));
  await early;
  expect(listed()).toEqual(['Inbox is clearThere are no messages in this folder.', '0 messages']);
  await initMailboxes();
  expect(loadMessages).toHaveBeenCalledOnce();
});

test('the list that a missing sign-in took away comes back with the sign-in', async () => {
  const answer = mailboxes;
  await initMailboxes();
  mailboxes = () => Response.json({ error: 'Please sign in.' }, { status: 401 });
  await initMailboxes();
  expect(listed()).toEqual(['Secure sign-in requiredPlease sign in.', 'Not connected']);
  expect($('#headerLogin').hidden).toBe(false);
  mailboxes = answer;
  await initMailboxes();
  await vi.waitFor(() => expect(listed()[1]).toBe('0 messages'));
  expect($('#headerLogin').hidden).toBe(true);
});
