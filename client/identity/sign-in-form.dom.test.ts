import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import type { SignedIn } from './bridges.ts';
import { answerRequests } from './requests.fixture.ts';
import { signInBridge } from './sign-in.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

const secondStep = vi.fn();
const changePassword = vi.fn();
const bridge = signInBridge({ secondStep, changePassword });

function form(onSignedIn: (result: SignedIn) => void = () => {}) {
  const email = h('input', { type: 'email', 'data-signin-email': true });
  const password = h('input', { type: 'password', 'data-signin-password': true });
  const submit = h('button', { 'data-signin-submit': true });
  const forgot = h('button', { type: 'button', 'data-signin-forgot': true });
  const line = h('p', { 'data-signin-msg': true });
  const root = h('div', {}, h('form', { 'data-signin-form': true }, email, password, submit, forgot, line));
  document.body.append(root);
  const bound = bridge.bind(root, { onSignedIn });
  const type = (address: string, word: string) => {
    for (const [field, value] of [
      [email, address],
      [password, word],
    ] as const) {
      field.focus();
      field.value = value;
    }
  };
  const says = () => [line.textContent, line.classList.contains('is-error')];
  const settle = () => vi.advanceTimersByTimeAsync(0);
  return { bound, email, password, submit, forgot, type, says, settle };
}

test('a question for the second step closes once the browser is signed in elsewhere, or somebody signs in by hand', async () => {
  const asked = { name: 'Anna', secondStep: { token: 's' } };
  answerRequests({ '/auth/recognised': [{ body: asked }, { body: { name: 'Anna', redirect: '/?app=1' } }, { body: asked }] });
  secondStep.mockImplementation(
    (_, { until }: { until: AbortSignal }) => new Promise((_, reject) => until.addEventListener('abort', () => reject(new Error('Over.')))),
  );
  const { email, settle } = form();
  vi.useRealTimers();
  const first = bridge.recognised();
  await vi.waitFor(() => expect(secondStep).toHaveBeenCalledTimes(1));
  new BroadcastChannel('zunt-signed-in').postMessage('signed in');
  expect(await first).toMatchObject({ redirect: '/?app=1' });

  const second = bridge.recognised();
  await vi.waitFor(() => expect(secondStep).toHaveBeenCalledTimes(2));
  email.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
  await expect(second).rejects.toThrow('Over.');
  vi.useFakeTimers();
  await settle();
});

test('every failure keeps what was typed and is seen below the edge, and the next try goes out', async () => {
  const posted = answerRequests({
    '/auth/sign-in': [
      { status: 401, body: { error: 'The password is not right.' } },
      'lost',
      'lost',
      { status: 500, body: '<h1>Oops</h1>' },
      { body: { redirect: '/', name: 'Anna' } },
    ],
  });
  const signedIn = vi.fn();
  const { email, password, submit, type, says, settle } = form(signedIn);
  type(' anna@zunt.example ', ' lantern ');
  const line = submit.form!.querySelector('p')!;
  line.style.marginTop = '200vh';
  for (const words of [
    'The password is not right.',
    'The sign-in service could not be reached. Check your connection and try again.',
    'Sign-in failed',
  ]) {
    submit.click();
    expect(says()).toEqual(['Signing in…', false]);
    // What was lost goes once more by itself.
    await vi.advanceTimersByTimeAsync(1000);
    expect([...says(), email.value, password.value, submit.disabled]).toEqual([words, true, 'anna@zunt.example', ' lantern ', false]);
    expect(line.getBoundingClientRect().top).toBeLessThan(innerHeight);
  }
  submit.click();
  await settle();
  expect(signedIn).toHaveBeenCalledWith({ redirect: '/', name: 'Anna' });
  expect(posted.map(({ body }) => body)).toEqual(Array(5).fill({ email: 'anna@zunt.example', password: ' lantern ' }));
});

test('one press signs in once, also when it is pressed again', async () => {
  const posted = answerRequests({ '/auth/sign-in': [{ body: { redirect: '/' } }] });
  const { submit, type, settle } = form();
  type('anna@zunt.example', 'lantern');
  submit.click();
  submit.form!.requestSubmit();
  await settle();
  submit.form!.requestSubmit();
  await settle();
  expect(posted).toHaveLength(1);
  expect(submit.disabled).toBe(true);
});

test('a sign-in goes through the steps that each answer asks for, and keeps the first name', async () => {
  answerRequests({ '/auth/sign-in': [{ body: { name: 'Anna', secondStep: { token: 's' }, changePassword: { token: 'first' } } }] });
  secondStep.mockResolvedValueOnce({ changePassword: { token: 'second' } });
  changePassword.mockResolvedValueOnce({ redirect: '/office' });
  const signedIn = vi.fn();
  const { submit, type, settle } = form(signedIn);
  type('anna@zunt.example', 'lantern');
  submit.click();
  await settle();
  expect(secondStep).toHaveBeenCalledWith({ token: 's' }, expect.anything());
  expect(changePassword.mock.calls).toEqual([[{ token: 'second' }]]);
  expect(signedIn).toHaveBeenCalledWith({ name: 'Anna', redirect: '/office' });
});

test('whom the device knows is not signed in any more once somebody signs in by hand', async () => {
  let know = (_: { body: unknown }) => {};
  answerRequests({
    '/auth/recognised': [new Promise((resolve) => (know = resolve))],
    '/auth/sign-in': [{ body: { name: 'Jonas', redirect: '/office' } }],
  });
  const recognised = bridge.recognised().catch((failure: Error) => failure.name);
  const signedIn = vi.fn();
  const { submit, type, settle } = form(signedIn);
  type('jonas@zunt.example', 'lantern');
  submit.click();
  know({ body: { name: 'Anna', redirect: '/office' } });
  await settle();
  expect([await recognised, signedIn.mock.calls]).toEqual(['AbortError', [[{ name: 'Jonas', redirect: '/office' }]]]);
});

test('a new password is asked for with a whole address only', async () => {
  const posted = answerRequests({ '/auth/password/forgot': [{ body: { message: 'Look into your mail.' } }] });
  const { email, forgot, says, settle } = form();
  for (const [typed, words, isError] of [
    ['  ', 'Type your email above first.', true],
    ['anna@', 'Enter a valid email address.', true],
    ['anna@zunt.example', 'Look into your mail.', false],
  ] as const) {
    email.focus();
    email.value = typed;
    forgot.click();
    await settle();
    expect(says()).toEqual([words, isError]);
  }
  expect(posted.map(({ body }) => body)).toEqual([{ email: 'anna@zunt.example' }]);
});

test('whoever types before pressing into a field writes the address, and then the password', async () => {
  vi.useRealTimers();
  const { email, password } = form();
  await userEvent.keyboard('third@zunt.example');
  email.blur();
  await userEvent.keyboard('secret');
  expect([email.value, password.value]).toEqual(['third@zunt.example', 'secret']);
});

test('what the browser fills in by itself goes, what a person chose stays', async () => {
  const { bound, email, password } = form();
  const fill = () => {
    email.value = 'anna@zunt.example';
    password.value = 'saved';
  };
  fill();
  await vi.advanceTimersByTimeAsync(300);
  expect([email.value, password.value]).toEqual(['', '']);
  email.dispatchEvent(new Event('pointerdown'));
  expect(password.readOnly).toBe(false);
  fill();
  await vi.advanceTimersByTimeAsync(5000);
  expect([email.value, password.value]).toEqual(['anna@zunt.example', 'saved']);
  bound.clear();
  expect(email.value).toBe('');
});
