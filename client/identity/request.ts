import { askServer } from '#page/asking/ask-server.ts';
import { retry } from '#page/waiting/retry.ts';
import { zuntSessionHeaders } from './session-headers.ts';

/** Those of every request. They say which of a device's two sessions is meant; the sign-in page sets that by where it leads. */
export const signInHeaders = zuntSessionHeaders();

/** The line can swallow a question. The server takes the same proof again for a minute, so the second try comes well before that. */
export const ANSWERED_MS = 25_000;
const within = (signal?: AbortSignal): AbortSignal => AbortSignal.any([AbortSignal.timeout(ANSWERED_MS), ...(signal ? [signal] : [])]);

/** Posts to the sign-in routes, for whoever asks again by themselves. */
export const postOnce = <Answer = Record<string, unknown>>(path: string, body: unknown = {}, signal?: AbortSignal): Promise<Answer> =>
  askServer(path, {
    method: 'POST',
    headers: signInHeaders,
    body: JSON.stringify(body),
    signal: within(signal),
    otherwise: 'Sign-in failed',
  });

/** The same, and once more when the answer was lost: the server takes a step twice, and answers the repeat the same way. */
export const post = <Answer = Record<string, unknown>>(path: string, body?: unknown, signal?: AbortSignal): Promise<Answer> =>
  retry(() => postOnce<Answer>(path, body, signal), { waits: [1000], signal });

const OUT_OF_REACH = 'The sign-in service could not be reached. Check your connection and try again.';
/** Says of a request without any answer what was out of reach. */
export const wordsOf = (failure: unknown): string =>
  failure instanceof TypeError || (failure as Error).name === 'TimeoutError' ? OUT_OF_REACH : (failure as Error).message;
