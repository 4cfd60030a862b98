import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import markup from '../../../pages/workstation/step.html?raw';
import { installWorkstation } from './workstation.ts';

const BANK = 'https://desk.example';
let answers: Record<string, { status?: number; [field: string]: unknown }>;
let sent: string[];
const leaving = { open: vi.fn(), replace: vi.fn() };

beforeEach(() => {
  answers = {};
  sent = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (path, options) => {
    const route = String(path).replace('/bank/workstations/', '');
    const { code } = JSON.parse(String(options?.body));
    sent.push(code ? `${route} ${code}` : route);
    const { status = 200, ...answer } = answers[route] ?? {};
    return Response.json(answer, { status });
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  leaving.open.mockReset();
  leaving.replace.mockReset();
});

function open(mode: 'invite' | 'connect', change = (text: string) => text): void {
  document.body.innerHTML = change(markup.replace('{{mode}}', mode).replace('{{bankOrigin}}', BANK));
  installWorkstation(find('mode'), leaving);
}
const find = <Found extends HTMLElement>(mark: string): Found => document.querySelector<Found>(`[data-workstation-${mark}]`)!;
const says = (words: string) => vi.waitFor(() => expect(find('message').textContent).toBe(words));
const context = { label: 'Front desk', deviceName: 'Windows PC', authenticator: true };

async function type(text: string): Promise<HTMLInputElement> {
  const field = document.querySelector<HTMLInputElement>('[name="code"]')!;
  await vi.waitFor(() => expect(document.activeElement).toBe(field));
  for (const sign of text) {
    field.value += sign;
    field.dispatchEvent(new InputEvent('input'));
  }
  return field;
}

test('the sixth digit sends the code; a refused one makes room for the next, and only the bank is opened', async () => {
  answers['connect/context'] = context;
  answers.connect = { status: 403, error: 'This code is not right.' };
  open('connect');
  const field = await type('12345');
  expect(sent).toEqual(['connect/context']);
  await type('6');
  await says('This code is not right.');
  await vi.waitFor(() => expect([field.value, document.activeElement]).toEqual(['', field]));
  expect(sent).toEqual(['connect/context', 'connect 123456']);

  answers.connect = { redirectUrl: `${BANK}/access/start` };
  await type('123456');
  await says('Please start the bank connection again.');
  await vi.waitFor(() => expect(field.value).toBe(''));
  answers.connect = { redirectUrl: `${BANK}/access/complete?code=x` };
  await type('123456');
  await vi.waitFor(() => expect(leaving.open.mock.calls).toEqual([[`${BANK}/access/complete?code=x`]]));
});

test('a person who was signed out meanwhile signs in again; one who was not is told what was wrong', async () => {
  answers['connect/context'] = context;
  answers.connect = { status: 401, error: 'This code is too old.' };
  open('connect');
  await type('123456');
  await says('This code is too old.');
  expect(leaving.replace).not.toHaveBeenCalled();
  answers['connect/context'] = { status: 401 };
  await vi.waitFor(() => expect(document.querySelector<HTMLInputElement>('[name="code"]')!.value).toBe(''));
  await type('123456');
  const here = encodeURIComponent(location.pathname + location.search);
  await vi.waitFor(() => expect(leaving.replace.mock.calls).toEqual([[`/register?only=1&next=${here}#login`]]));
});

test('a code that is typed while the last one is refused stays, and goes out once it is whole', async () => {
  answers['connect/context'] = context;
  answers.connect = { status: 400, error: 'This code is too old.' };
  open('connect');
  const field = await type('');
  for (const code of ['123456', '6543']) {
    field.value = code;
    field.dispatchEvent(new InputEvent('input'));
  }
  await says('This code is too old.');
  expect(field.value).toBe('6543');
  answers.connect = { redirectUrl: `${BANK}/access/complete` };
  await type('21');
  await vi.waitFor(() => expect(leaving.open).toHaveBeenCalledOnce());
});

test('a bank step that cannot begin offers to start again', async () => {
  answers['connect/context'] = { status: 503, error: 'Busy.' };
  open('connect');
  await says('Busy.');
  expect([find('restart').hidden, find('signin').hidden]).toEqual([false, true]);
});

test.each([
  ['on the Mac desktop app a passkey is no way in', { ...context, authenticator: false, biometric: true }],
  ['without any second step there is none', { ...context, authenticator: false }],
])('%s', async (_, answer) => {
  window.zuntDesktop = { desktopShell: true };
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  answers['connect/context'] = answer;
  open('connect');
  await says('Set up Face ID or an authenticator app in your ZUNT security settings.');
  delete window.zuntDesktop;
});

test('a passkey prompt that opened by itself is dismissed in silence, a tapped one with a word, each with a new challenge', async () => {
  answers['connect/context'] = { ...context, biometric: true };
  answers['connect/biometric'] = { token: 't', options: { challenge: '' } };
  vi.spyOn(navigator.credentials, 'get').mockRejectedValue(new DOMException('', 'NotAllowedError'));
  open('connect');
  const button = document.querySelector<HTMLButtonElement>('[data-bank-biometric]')!;
  await vi.waitFor(() => expect([sent.length, button.disabled]).toEqual([3, false]));
  expect(find('message').textContent).toBe('');
  button.click();
  await says('Face ID or fingerprint was cancelled.');
  await vi.waitFor(() => expect(sent.filter((route) => route === 'connect/biometric')).toHaveLength(3));
});

test('an invitation is approved once; a used one is shown as approved', async () => {
  answers['invite/context'] = { ...context, recipient: 'Pavel Novák', state: 'invited' };
  answers['invite/redeem'] = { status: 401, error: 'Please sign in first.' };
  open('invite');
  const form = find<HTMLFormElement>('redeem');
  await vi.waitFor(() => expect(form.hidden).toBe(false));
  expect([find('recipient').textContent, find('device').textContent]).toEqual(['Administrator: Pavel Novák', 'Front desk · Windows PC']);
  form.requestSubmit();
  form.requestSubmit();
  await says('Please sign in first.');
  expect([find('signin').hidden, find('restart').hidden, sent]).toEqual([false, false, ['invite/context', 'invite/redeem']]);
  answers['invite/redeem'] = context;
  form.requestSubmit();
  await says('Front desk is approved.');
  expect([form.hidden, find<HTMLAnchorElement>('open').href]).toEqual([true, `${BANK}/access/start`]);
  expect([find('signin').hidden, find('restart').hidden]).toEqual([true, true]);

  answers['invite/context'] = { ...context, state: 'redeemed' };
  open('invite');
  await says('Front desk is approved.');
  expect(find('redeem').hidden).toBe(true);
});

test('without the bank’s own step, a form connects with or without a code', async () => {
  answers['connect/context'] = context;
  answers.connect = { redirectUrl: `${BANK}/access/complete` };
  open('connect', (text) => text.replace('data-bank-step hidden', '').replace(' required', ''));
  const form = find<HTMLFormElement>('connect');
  await vi.waitFor(() => expect(form.hidden).toBe(false));
  form.requestSubmit();
  await vi.waitFor(() => expect(leaving.open).toHaveBeenCalledWith(`${BANK}/access/complete`));
  expect(sent).toEqual(['connect/context', 'connect']);
});
