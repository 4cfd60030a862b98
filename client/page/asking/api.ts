import { ADMIN_SESSION, isAdministrationsBook } from '../rules/session-header.ts';
import { takeAhead } from './ask-ahead.ts';
import { ApiError, orReadAgain, type Question, readAnswer, textOf } from './ask-server.ts';

export { ApiError };

/** How a page reacts to refusals that are not the caller's alone. Set once, by the page's session module. */
export const apiRules: {
  /** A 401, with the time at which its request was sent. */
  refused?(sentAt: number, reason: string): void;
  /** The person has no mailbox yet. */
  setupNeeded?(): void;
  /** The mailbox that the page works as is not the person's. */
  mailboxRefused?(): void;
} = {};

export const SETUP_CODE = 'ZUVEDIZUZ_SETUP';
const REFUSED_MAILBOX = 'PROFILE_FORBIDDEN';

/** One call to the server: the parsed answer, or an `ApiError`. Without any answer it fails with a `TypeError`, which has no status. */
export const api = <Answer = Record<string, unknown>>(path: string, options: Question = {}): Promise<Answer> =>
  orReadAgain(options, () => callOnce<Answer>(path, options));

export const usualHeaders = (): Record<string, string> => ({
  'Content-Type': 'application/json',
  ...(isAdministrationsBook(location.search) && ADMIN_SESSION),
});

async function callOnce<Answer>(path: string, options: Question): Promise<Answer> {
  const ahead = (options.method ?? 'GET') === 'GET' ? takeAhead(path) : undefined;
  // A device can set its clock meanwhile.
  const sentAt = ahead ? 0 : performance.now();
  const headers = new Headers(usualHeaders());
  new Headers(options.headers).forEach((value, name) => void headers.set(name, value));
  const { ok, status, data: answer } = await readAnswer(path, { ...options, headers }, ahead);
  if (status === 401) apiRules.refused?.(sentAt, textOf(answer.error) || 'Secure user sign-in required');
  if (answer.code === REFUSED_MAILBOX) apiRules.mailboxRefused?.();
  if (answer.code === SETUP_CODE) {
    setTimeout(() => apiRules.setupNeeded?.(), 0);
    throw new ApiError(status, answer, 'Activate your own email address in the Vadozud Evereravo first.');
  }
  if (!ok) throw new ApiError(status, answer);
  return answer as Answer;
}
