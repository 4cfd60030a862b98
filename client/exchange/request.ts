// Asking the exchange.
import { ApiError, askServer } from '#page/ask-server.ts';
import { state, tell } from './state.ts';

/** A GET, or with a body a POST. Fails in the server's words; a failure without a status never reached it. */
export const api = <Answer>(path: string, body?: unknown, headers: Record<string, string> = {}): Promise<Answer> =>
  ask<Answer>(path, 'The exchange is not available', body === undefined ? {} : { method: 'POST', body, headers });

export const listingCall = <Answer>(url: string, body: unknown = {}, method = 'POST'): Promise<Answer> =>
  ask<Answer>(url, 'The data bank is not available', { method, body });

async function ask<Answer>(
  path: string,
  otherwise: string,
  { method, body, headers }: { method?: string; body?: unknown; headers?: Record<string, string> },
): Promise<Answer> {
  const sent = method ? { method, headers: { 'Content-Type': 'application/json', ...headers }, body: JSON.stringify(body) } : {};
  try {
    return await askServer<Answer>(path, { credentials: 'same-origin', cache: 'no-store', otherwise, ...sent });
  } catch (failure) {
    // An administrator's session is another one.
    if (failure instanceof ApiError && failure.status === 401 && !path.startsWith('/admin')) {
      state.isSignedIn = false;
      tell('signed-out');
    }
    throw failure;
  }
}

/** The server looked at it and did nothing: the next try is another request. After anything else it may have been done. */
export function wasRefused(failure: unknown): boolean {
  const { status } = failure as { status?: number };
  return !!status && status < 500 && status !== 409;
}

/**
 * Numbers the requests for one thing, so that what was read earlier never replaces what was answered later. What a write answers always
 * counts; where writes ran beside each other, their answers can come in any order, so `again` reads once more.
 */
export function answersInOrder<Answer>(use: (answer: Answer) => void, again: () => void) {
  let asked = 0;
  let answered = 0;
  let writing = 0;
  let overlapped = false;
  return {
    async read(work: () => Promise<Answer>): Promise<void> {
      const mine = ++asked;
      const answer = await work();
      if (mine <= answered) return;
      answered = mine;
      use(answer);
    },
    async write<Given extends Answer>(work: () => Promise<Given>): Promise<Given> {
      writing += 1;
      overlapped ||= writing > 1;
      try {
        const answer = await work();
        answered = ++asked;
        use(answer);
        return answer;
      } finally {
        writing -= 1;
        if (!writing && overlapped) {
          overlapped = false;
          again();
        }
      }
    },
  };
}
