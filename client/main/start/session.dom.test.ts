import { beforeEach, expect, test, vi } from 'vitest';
import { signInWanted } from '#identity/rules/sign-in-wanted.ts';
import { api } from '#page/asking/api.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { hideLogin, loginAsked, openLoginWindow, sessionCalls, signedInAddress } from './session.ts';

const asked = vi.fn((_path: string) => {});
const recognised = vi.fn();

beforeEach(() => {
  document.body.innerHTML = mainPage();
  asked.mockClear();
  vi.stubGlobal('fetch', async (path: string) => {
    asked(path);
    return path === '/auth/locked-out' ? Response.json({}) : Response.json({ error: 'Who are you?' }, { status: 401 });
  });
  window.zuntSignIn = { recognised } as unknown as typeof window.zuntSignIn;
});

test('after the start, refusals report one lock-out, try the known device once and then ask in the header', async () => {
  recognised.mockRejectedValue(new Error('Please sign in.'));
  sessionCalls.mailboxesReady = true;
  const typing = $('#globalSearch');
  typing.value = 'half a word';
  const failures = await Promise.allSettled([api('/api/a'), api('/api/b')]);
  expect(failures.map((one) => one.status === 'rejected' && one.reason.message)).toEqual(['Who are you?', 'Who are you?']);
  await vi.waitFor(() => expect($('#headerLogin').hidden).toBe(false));
  await api('/api/c').catch(() => {});
  expect(recognised).toHaveBeenCalledOnce();
  expect(asked.mock.calls.filter(([path]) => path === '/auth/locked-out')).toHaveLength(1);
  expect([loginAsked, typing.value]).toEqual([true, 'half a word']);
});

test('a refusal that was under way during a sign-in asks for nothing; later ones do, also when the device sets its clock back', async () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(1e9);
  recognised.mockClear();
  const late = api('/api/a');
  now.mockReturnValue(1e9 + 1);
  hideLogin();
  await expect(late).rejects.toMatchObject({ status: 401 });
  expect([recognised.mock.calls.length, loginAsked, $('#headerLogin').hidden]).toEqual([0, false, true]);
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  await api('/api/b').catch(() => {});
  vi.useRealTimers();
  now.mockRestore();
  expect(recognised).toHaveBeenCalledOnce();
});

test('the pages of several panels ask for one sign-in window, and the administration’s book for its own', () => {
  const opened = vi.fn((_address: string) => true);
  window.zuntDesktopWindow = opened;
  const { href } = location;
  for (const place of ['?embed=contacts', '?embed=messages', '?embed=contacts&as=admin']) {
    history.replaceState(null, '', place);
    openLoginWindow();
  }
  history.replaceState(null, '', href);
  delete window.zuntDesktopWindow;
  const [first, second, administration] = opened.mock.calls.map(([address]) => address);
  expect(second).toBe(first);
  expect([first, administration].map((address) => signInWanted(new URL(address!, location.origin).search).forAdministration)).toEqual([
    false,
    true,
  ]);
});

test.each([
  ['/admin?page=bond', { framed: false }, '/admin?page=bond'],
  ['/admin?page=bond', { framed: true }, '/admin?page=bond&embed=1'],
  ['/?app=1', { framed: true, onDesk: true }, '/?app=1&window=1&desk=1'],
  ['/?app=1', { framed: true, onDesk: false }, '/?app=1'],
  ['https://elsewhere.example/x#y', { framed: true }, '/x#y'],
])('a sign-in that leads to %s leads a page (%j) to %s', (redirect, place, address) =>
  expect(signedInAddress(redirect, place)).toBe(address),
);
