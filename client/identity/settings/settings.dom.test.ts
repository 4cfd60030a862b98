import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { isAtRisk } from '#windows/closing/unfinished.ts';
import { watchHands } from '#windows/keyboard/writing-on.ts';
import type { SignInBridge } from '../bridges.ts';
import { mount as mountPasswords } from './passwords.ts';
import { mount as mountSecurity } from './second-step.ts';

/** What the server answers, by path; a text refuses with these words. */
let answers: Record<string, unknown>;
let sent: { path: string; body: unknown }[];
const root = h('div');

beforeEach(() => {
  answers = {};
  sent = [];
  document.body.replaceChildren(root);
  vi.spyOn(window, 'fetch').mockImplementation(async (path, options) => {
    if (options?.body) sent.push({ path: String(path), body: JSON.parse(String(options.body)) });
    const answer = answers[String(path)];
    return typeof answer === 'string' ? Response.json({ error: answer }, { status: 403 }) : Response.json(answer);
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  delete window.zuntSignIn;
});

const find = <Found extends HTMLElement = HTMLElement>(mark: string): Found => {
  const found = root.querySelector<Found>(`[data-${mark}]`);
  if (!found) throw new Error(`There is no ${mark}.`);
  return found;
};
const says = (mark: string, words: string) => vi.waitFor(() => expect(find(mark).textContent).toBe(words));
const OFF = { authenticator: false, backupCodesLeft: 0 };

test('the key stays after a wrong code, and backup codes until they are saved, whatever else is set up meanwhile', async () => {
  const webauthn = { available: () => true, options: () => ({}), json: () => ({}) };
  window.zuntSignIn = { webauthn } as unknown as SignInBridge;
  vi.spyOn(navigator.credentials, 'create').mockResolvedValue({} as Credential);
  answers['/auth/security'] = OFF;
  const view = h('div', { style: 'height: 320px; overflow: auto' }, root);
  document.body.append(view);
  await mountSecurity(root, { buttonClass: 'secondary-button' });
  answers['/auth/security/authenticator/start'] = { qr: 'data:,', secret: 'KEY' };
  find('security-authenticator-setup').click();
  await says('security-secret', 'KEY');
  expect([document.activeElement, view.scrollTop]).toEqual([find('security-code'), 0]);

  answers['/auth/security/authenticator/confirm'] = 'This code is not right.';
  find('security-authenticator-confirm').click();
  await says('security-msg', 'This code is not right.');
  expect(find('security-secret').textContent).toBe('KEY');
  const code = find<HTMLInputElement>('security-code');
  expect([document.activeElement, code.getAttribute('aria-describedby')]).toEqual([code, find('security-msg').id]);
  expect(find('security-authenticator').nextElementSibling).toBe(find('security-msg'));
  const isSeen = () => find('security-msg').getBoundingClientRect().bottom <= view.getBoundingClientRect().bottom;
  await vi.waitFor(() => expect(isSeen()).toBe(true));

  answers['/auth/security/authenticator/confirm'] = { backupCodes: ['one', 'two'] };
  find('security-authenticator-confirm').click();
  await says('security-backup-codes', 'onetwo');
  await vi.waitFor(() => expect(document.activeElement).toBe(find('security-backup-codes')));
  answers['/auth/security/biometric/options'] = { token: 't', options: {} };
  answers['/auth/security/biometric'] = {
    authenticator: true,
    backupCodesLeft: 2,
    biometrics: [{ id: 'a', label: 'Mac', createdAt: '2026-03-02' }],
  };
  find('security-biometric-add').click();
  await says('security-msg', 'Face ID / fingerprint is on for this device.');
  expect(find('security-biometric-list').textContent).toContain('Mac - added ');
  expect(find('security-backup-codes').textContent).toBe('onetwo');
  vi.spyOn(window, 'confirm').mockReturnValue(false);
  const mayClose = () => document.dispatchEvent(new CustomEvent('zunt:before-close', { cancelable: true, detail: { root: document } }));
  expect([isAtRisk(), mayClose()]).toEqual([true, false]);

  answers['/auth/security'] = { authenticator: true, backupCodesLeft: 0 };
  find('security-backup-saved').click();
  expect([isAtRisk(), mayClose()]).toEqual([false, true]);
  await says(
    'security-authenticator-state',
    'On. Every sign-in asks for the 6-digit code from your authenticator app. Backup codes left: 0.',
  );
  vi.spyOn(window, 'prompt').mockReturnValue('');
  sent = [];
  find('security-authenticator-off').click();
  expect(sent).toEqual([]);
});

test('whoever goes on with a password meanwhile keeps the keyboard, whatever the answers to a code are', async () => {
  answers['/auth/security'] = OFF;
  await mountSecurity(root);
  const password = h('input', { type: 'password' });
  document.body.append(password);
  watchHands();
  await userEvent.type(password, 'lantern');
  answers['/auth/security/authenticator/start'] = { qr: 'data:,', secret: 'KEY' };
  find('security-authenticator-setup').click();
  await says('security-secret', 'KEY');
  answers['/auth/security/authenticator/confirm'] = 'This code is not right.';
  find('security-authenticator-confirm').click();
  await says('security-msg', 'This code is not right.');
  answers['/auth/security/authenticator/confirm'] = { backupCodes: ['one'] };
  find('security-authenticator-confirm').click();
  await says('security-backup-codes', 'one');
  expect(document.activeElement).toBe(password);
});

test('the last passkey goes only once it has confirmed that; beside an authenticator app it goes at once', async () => {
  const confirm = vi.fn().mockRejectedValueOnce(new DOMException('', 'NotAllowedError')).mockResolvedValueOnce('credential');
  window.zuntSignIn = { webauthn: { available: () => true, confirm } } as unknown as SignInBridge;
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  const mac = { ...OFF, biometrics: [{ id: 'mac', label: 'Mac', createdAt: '2026-03-02' }] };
  answers = {
    '/auth/security': mac,
    '/auth/security/biometric/remove/options': { token: 't', options: {} },
    '/auth/security/biometric/remove': { ...mac, authenticator: true },
  };
  const removals = () => sent.filter(({ path }) => path.endsWith('/remove')).map(({ body }) => body);
  await mountSecurity(root);
  find('security-biometric-remove').click();
  await says('security-msg', 'Face ID or fingerprint was cancelled.');
  expect(removals()).toEqual([]);
  find('security-biometric-remove').click();
  await vi.waitFor(() => expect(removals()).toEqual([{ id: 'mac', token: 't', credential: 'credential' }]));
  await vi.waitFor(() => expect(find('security-authenticator-state').dataset.securityAuthenticatorState).toBe('on'));
  await vi.waitFor(() => expect(document.activeElement).toBe(find('security-biometric-add')));
  find('security-biometric-remove').click();
  await vi.waitFor(() => expect(removals().slice(1)).toEqual([{ id: 'mac' }]));
});

test.each([
  ['NotAllowedError', 'Face ID or fingerprint was cancelled.'],
  ['InvalidStateError', 'Face ID or fingerprint is already on for this account on this device.'],
])('a browser that makes no passkey (%s) says why, and can be asked again', async (name, words) => {
  window.zuntSignIn = { webauthn: { available: () => true, options: () => ({}) } } as unknown as SignInBridge;
  vi.spyOn(navigator.credentials, 'create').mockRejectedValue(new DOMException('', name));
  answers = { '/auth/security': OFF, '/auth/security/biometric/options': { token: 't', options: {} } };
  await mountSecurity(root);
  const add = find<HTMLButtonElement>('security-biometric-add');
  add.click();
  await says('security-msg', words);
  expect([add.disabled, document.activeElement]).toEqual([false, add]);
});

test('a password form sends only what was typed twice, and keeps it when it is refused', async () => {
  const linked = [
    { id: 'in', email: 'press@zunt.example', inHouse: true },
    { id: 'out', email: 'me@post.example', active: false, requiresAppPassword: true },
  ];
  answers['/auth/passwords'] = { signIn: { addresses: ['a@zunt.example', 'b@zunt.example'] }, linked };
  await mountPasswords(root);
  expect([...root.querySelectorAll('[data-passwords-row]')].map((card) => card.textContent)).toEqual([
    'a@zunt.example · b@zunt.exampleYour sign-inChange password',
    'press@zunt.exampleLinked · opens with your sign-in, no own password',
    'me@post.exampleLinked · changed with its provider? Type the new one · inactiveChange password',
  ]);
  find('passwords-sign-in').click();
  await vi.waitFor(() => find('passwords-current'));
  find('passwords-linked').click();
  await vi.waitFor(() => expect(root.querySelectorAll('form')).toHaveLength(1));
  const [password, repeat] = root.querySelectorAll('input');
  expect(password!.parentElement!.textContent).toBe('New app password');

  password!.value = 'Secret';
  repeat!.value = 'secret';
  find('passwords-linked-save').click();
  await says('passwords-msg', 'The two new passwords are not the same.');
  expect(sent).toEqual([]);

  repeat!.value = 'Secret';
  answers['/auth/passwords/linked'] = 'me@post.example does not open with this password.';
  find('passwords-linked-save').click();
  await says('passwords-msg', 'me@post.example does not open with this password.');
  expect([password!.value, find('passwords-msg').className]).toEqual(['Secret', 'settings-message is-error']);

  answers['/auth/passwords/linked'] = { signIn: { addresses: ['a@zunt.example'] } };
  find('passwords-linked-save').click();
  await says('passwords-msg', 'The new password of me@post.example works and is saved.');
  expect(sent.at(-1)!.body).toEqual({ id: 'out', password: 'Secret', passwordRepeat: 'Secret' });
  expect([root.querySelector('form'), root.querySelectorAll('[data-passwords-row]').length]).toEqual([null, 1]);
});
