import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { changePassword } from './forced-password.ts';
import { answerRequests } from './requests.fixture.ts';
import { secondStep } from './second-step.ts';

const get = vi.fn();
const both = { token: 't', biometric: true, authenticator: true };
const challenge = (token: string) => ({ body: { token, options: { challenge: 'AQ' } } });
const bytes = new Uint8Array([1]).buffer;
const credential = {
  id: 'AQ',
  rawId: bytes,
  type: 'public-key',
  response: { clientDataJSON: bytes, authenticatorData: bytes, signature: bytes },
};
const dismissed = new DOMException('The prompt was dismissed.', 'NotAllowedError');

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(navigator.credentials, 'get').mockImplementation(get);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  get.mockReset();
  delete window.zuntDesktop;
  document.body.replaceChildren();
});

const shown = <Element extends HTMLElement>(selector: string) => document.querySelector<Element>(`dialog ${selector}`)!;
const passkey = () => shown<HTMLButtonElement>('[data-second-step-biometric]');
const message = () => shown('[role="status"]').textContent;
const settle = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);
const press = (name: string) =>
  [...document.querySelectorAll('dialog button')].find(({ textContent }) => textContent === name) as HTMLElement;

test('the passkey prompt opens within the tap, and every try has a challenge of its own', async () => {
  const posted = answerRequests({
    '/auth/sign-in/biometric/options': [challenge('a'), challenge('b'), challenge('c')],
    '/auth/sign-in/biometric': [
      { status: 403, body: { error: 'Face ID or fingerprint was not accepted.' } },
      'lost',
      { body: { redirect: '/' } },
    ],
  });
  const answer = secondStep(both);
  await settle();
  get.mockRejectedValueOnce(dismissed).mockResolvedValue(credential);
  passkey().click();
  expect(get).toHaveBeenCalledTimes(1);
  expect(passkey().disabled).toBe(true);
  await settle();
  expect([message(), passkey().disabled]).toEqual(['Face ID or fingerprint was cancelled.', false]);
  passkey().click();
  await settle();
  expect(message()).toBe('Face ID or fingerprint was not accepted.');
  passkey().click();
  await settle(1000);
  expect(await answer).toEqual({ redirect: '/' });
  const tries = posted.filter(({ path }) => path === '/auth/sign-in/biometric').map(({ body }) => [body.token, body.challengeToken]);
  expect(tries).toEqual([
    ['t', 'b'],
    ['t', 'c'],
    ['t', 'c'],
  ]);
  expect(document.querySelector('dialog')).toBeNull();
});

test('a start by itself that the browser refuses says nothing; an unanswered prompt ends after a minute', async () => {
  answerRequests({ '/auth/sign-in/biometric/options': [challenge('a'), challenge('b'), challenge('c')] });
  get.mockRejectedValueOnce(dismissed);
  void secondStep(both, { auto: true }).catch(() => {});
  await settle();
  expect([get.mock.calls.length, message(), passkey().disabled]).toEqual([1, '', false]);
  get.mockImplementationOnce(({ signal }) => new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))));
  passkey().click();
  await settle(59_999);
  expect(message()).toBe('');
  await settle(1);
  expect([message(), passkey().disabled]).toEqual(['No answer from Face ID or fingerprint. Try again.', false]);
});

test('passkeys of another address cannot help; the code still does, and is sent as typed, also when an answer is lost', async () => {
  const posted = answerRequests({
    '/auth/sign-in/biometric/options': [{ status: 400, body: { error: 'Face ID or fingerprint is not set up for this address.' } }],
    '/auth/sign-in/second-step': [{ status: 401, body: { error: 'This code is not right.' } }, 'lost', { body: { redirect: '/' } }],
  });
  const answer = secondStep(both);
  await settle(30);
  expect(message()).toMatch(/^This device needs a new passkey for ZUNT Land\./);
  expect(passkey().disabled).toBe(true);
  const code = shown<HTMLInputElement>('[data-second-step-code]');
  expect(document.activeElement).toBe(code);
  code.value = '123 456';
  press('Confirm').click();
  press('Confirm').click();
  await settle();
  expect([message(), code.selectionStart, code.selectionEnd]).toEqual(['This code is not right.', 0, 7]);
  press('Confirm').click();
  await settle(1000);
  expect(await answer).toEqual({ redirect: '/' });
  expect(posted.slice(1).map(({ body }) => body)).toEqual(Array(3).fill({ token: 't', code: '123 456' }));
});

test('in the Mac app the phone confirms: codes are renewed, troubles pass, and closing ends the questions', async () => {
  window.zuntDesktop = { desktopShell: true };
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  const waiting = { body: { waiting: true } };
  const posted = answerRequests({
    '/auth/sign-in/phone': [{ status: 503, body: { error: 'Busy.' } }, { body: { id: 'a b' } }, { body: { id: 'c' } }],
    '/auth/sign-in/phone/status': [waiting, 'lost', waiting, { status: 401, body: { error: 'This code has expired.' } }, waiting],
  });
  const answer = secondStep(both);
  const outcome = expect(answer).rejects.toThrow('Sign-in cancelled.');
  const picture = () => new URL(shown<HTMLImageElement>('[data-second-step-phone]').src).search;
  expect(passkey()).toBeNull();
  await settle(1);
  expect(message()).toBe('Busy.');
  await settle(5000);
  expect([message(), picture()]).toEqual(['', '?c=a%20b']);
  await settle(4000);
  expect(message()).toBe('The service could not be reached. Check your connection and try again.');
  await settle(2000);
  expect(message()).toBe('');
  await settle(2000);
  expect(picture()).toBe('?c=c');
  await settle(2000);
  shown('[data-second-step-code]').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  await outcome;
  await settle(10_000);
  expect(posted).toHaveLength(8);
});

test('where the passkey is on the phone alone, the phone confirms beside it', async () => {
  answerRequests({
    '/auth/sign-in/biometric/options': [challenge('a')],
    '/auth/sign-in/phone': [{ body: { id: 'a' } }],
    '/auth/sign-in/phone/status': [{ body: { redirect: '/' } }],
  });
  const answer = secondStep({ token: 't', biometric: true });
  await settle();
  press('Use my phone').click();
  await settle(2001);
  expect(await answer).toEqual({ redirect: '/' });
});

test('an own password has 8 characters at least, stays through a failure, and ends with a sign-in that is over', async () => {
  const posted = answerRequests({
    '/auth/sign-in/change-password': [
      { status: 400, body: { error: 'Choose another one.' } },
      { status: 401, body: { error: 'This sign-in took too long.' } },
    ],
  });
  const answer = changePassword({ token: 't' });
  const outcome = expect(answer).rejects.toMatchObject({ message: 'This sign-in took too long.', status: 401 });
  const field = shown<HTMLInputElement>('[data-change-password-new]');
  field.value = '1234567';
  press('Save and continue').click();
  expect(posted).toEqual([]);
  field.value = '12345678';
  press('Save and continue').click();
  await settle();
  expect([message(), field.value]).toEqual(['Choose another one.', '12345678']);
  press('Save and continue').click();
  await outcome;
  expect(posted[1]?.body).toEqual({ token: 't', password: '12345678', passwordRepeat: '12345678' });
});

test('a window moves by its heading and keeps within reach', async () => {
  void secondStep({ token: 't' }).catch(() => {});
  const dialog = document.querySelector<HTMLDialogElement>('dialog')!;
  const heading = shown('h2');
  heading.setPointerCapture = () => {};
  const { left, top, width } = dialog.getBoundingClientRect();
  expect(left + width / 2).toBeCloseTo(innerWidth / 2, 0);
  // Nor does what it holds slide sideways in it.
  expect(getComputedStyle(dialog.querySelector('.sign-in-card')!).overflowX).toBe('hidden');
  const send = (type: string, x: number, y: number) =>
    heading.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, buttons: 1, pointerId: 1 }));
  const moved = async (x: number, y: number) => {
    send('pointermove', x, y);
    await settle(20);
    const place = dialog.getBoundingClientRect();
    return [Math.round(place.left), Math.round(place.top)];
  };
  send('pointerdown', 0, 0);
  expect(await moved(10, 20)).toEqual([Math.round(left + 10), Math.round(top + 20)]);
  expect(await moved(5000, 5000)).toEqual([innerWidth - 60, innerHeight - 40]);
  expect(await moved(-5000, -5000)).toEqual([0, 0]);
});

test('a question that nobody asked for leaves the keyboard with whoever writes, also after its answer', async () => {
  answerRequests({ '/auth/sign-in/second-step': [{ body: { redirect: '/' } }] });
  const mail = document.createElement('textarea');
  document.body.append(mail);
  mail.focus();
  const answer = secondStep({ token: 't', biometric: false, authenticator: true }, { byItself: true });
  await settle(100);
  expect([shown<HTMLDialogElement>('#signInCode').checkVisibility(), document.activeElement]).toEqual([true, mail]);
  shown('#signInCode').focus();
  shown<HTMLInputElement>('#signInCode').value = '123456';
  press('Confirm').click();
  await answer;
  expect(document.activeElement).toBe(mail);

  mail.blur();
  void secondStep({ token: 't', biometric: false, authenticator: true }, { byItself: true }).catch(() => {});
  await settle(100);
  expect(document.activeElement?.id).toBe('signInCode');
});
