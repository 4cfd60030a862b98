import { afterEach, expect, test, vi } from 'vitest';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';

const own = (name: string) => document.querySelector<HTMLInputElement>(`#addAccountDialog [data-own="${name}"]`)!;
const asked: { path: string; method: string; body: Record<string, unknown> }[] = [];
let answer: (path: string, method: string) => { status?: number; body: object } = () => ({ body: {} });

document.body.innerHTML = mainPage();
vi.spyOn(window, 'fetch').mockImplementation(async (path, { method = 'GET', body } = {}) => {
  asked.push({ path: String(path), method, body: JSON.parse(String(body ?? '{}')) });
  const { status, body: given } = answer(String(path), method);
  return Response.json(given, { status });
});
const mailbox = { id: 'A', mailbox: 'a@zunt.example', displayName: 'A', domain: 'zunt.example' };
Object.assign(state, { profile: 'A', mailboxes: [mailbox] });
const { loadExternalMailAccounts } = await import('./account-list.ts');
const { openAddAccount } = await import('./add-account.ts');

afterEach(() => {
  asked.length = 0;
});

test('the list has the mailbox first, and a paused address can neither be chosen nor paused again', async () => {
  const account = { operative: true, operativeReason: '', inHouse: false };
  const accounts = [
    { ...account, id: '1', email: 'b@far.example', active: true },
    { ...account, id: '2', email: 'c@far.example', active: false },
  ];
  answer = () => ({ body: { accounts, defaultSendAddress: 'b@far.example' } });
  await loadExternalMailAccounts();
  const rows = [...document.querySelectorAll('#externalMailAccountList > div')].map((row) => {
    const choice = row.querySelector('input')!;
    return [row.textContent, choice.checked, choice.disabled, [...row.querySelectorAll('button')].map(({ title }) => title).join()];
  });
  expect(rows).toEqual([
    ['a@zunt.examplePrimary mailbox', false, false, ''],
    ['b@far.exampleMail', true, false, 'Pause,Remove'],
    ['c@far.exampleInactive', false, true, 'Reactivate,Remove'],
  ]);
});

test('an account is activated with what its provider needs, and the person is asked only for what nobody knows', async () => {
  openAddAccount();
  expect(own('form').hidden).toBe(true);
  const choose = (provider: string): void => {
    own('provider').value = provider;
    own('provider').dispatchEvent(new Event('change'));
  };
  const activate = async (fields: Record<string, string>) => {
    for (const [name, value] of Object.entries(fields)) own(name).value = value;
    own('activate').click();
    await vi.waitFor(() => expect(own('activate').disabled).toBe(false));
    return own('status').textContent;
  };
  const login = { email: ' Me@Firm.example', password: 'p', repeat: 'p' };
  choose('exchange');
  expect([own('servers').hidden, own('exchangeHost').checkVisibility(), own('imapHost').checkVisibility()]).toEqual([false, true, false]);
  expect(document.activeElement).toBe(own('email'));
  choose('other');
  expect(await activate({ ...login, repeat: 'q' })).toBe('The two passwords are not the same.');
  expect(asked).toEqual([]);
  answer = (_, method) =>
    method === 'POST'
      ? {
          status: 422,
          body: { error: 'Not found. Tried: x', code: 'needs_server_settings', suggestedServers: { imap: { host: 'in.firm' } } },
        }
      : { body: {} };
  expect(await activate(login)).toBe('Not found.');
  expect([own('imapHost').value, own('imapPort').value, own('smtpPort').value]).toEqual(['in.firm', '993', '587']);
  answer = () => ({ body: {} });
  await activate({ smtpHost: 'out.firm' });
  expect(asked.findLast(({ method }) => method === 'POST')!.body).toEqual({
    email: 'me@firm.example',
    password: 'p',
    servers: { imap: { host: 'in.firm', port: 993 }, smtp: { host: 'out.firm', port: 587 } },
    requestId: expect.any(String),
  });
  expect([$('#addAccountDialog').open, own('password').value, $('#externalMailAccountStatus').textContent]).toEqual([
    false,
    '',
    'Activated me@firm.example',
  ]);
  // The list stands in the address book, which may show something else.
  expect($('#toastRegion').textContent).toBe('Activated me@firm.example');
});
