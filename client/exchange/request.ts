// Asking the exchange.
import { answerOrder } from '#page/asking/answer-order.ts';
import { ApiError, askServer } from '#page/asking/ask-server.ts';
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
  const sent = method
    ? {
        method,
        headers: { 'Content-Type': 'application/json', ...headers },
        body: JSON.stringify(body),
        goesAgain: !!headers?.['Idempotency-Key'],
      }
    : {};
  // Whoever watches a market mostly has its newest answer. With a cache equal questions wait behind a late one, so all else goes without.
  const cache = path.startsWith('/api/xchg/') ? 'no-cache' : 'no-store';
  try {
    return await askServer<Answer>(path, { credentials: 'same-origin', cache, otherwise, ...sent });
  } catch (failure) {
    // An administrator's session is another one.
    if (failure instanceof ApiError && failure.status === 401 && !path.startsWith('/admin')) {
      state.isSignedIn = false;
      tell('signed-out');
    }
    throw failure;
  }
}

/** Said before anybody looked at what was sent: who signs in again means the same one still. */
const BEFORE_ALL = new Set([401, 403, 408, 412, 425, 429]);

/** The server looked at it and did nothing: the next try is another request. After anything else it may have been done. */
export function wasRefused(failure: unknown): boolean {
  const { status } = failure as { status?: number };
  return !!status && status < 500 && status !== 409 && !BEFORE_ALL.has(status);
}

/** Reads and writes of one thing: `use` takes each answer that still counts, and `again` reads once more where nobody knows which that is. */
export function answersInOrder<Answer>(use: (answer: Answer) => void, again: () => void) {
  const order = answerOrder();
  return {
    async read(work: () => Promise<Answer>): Promise<void> {
      const isWanted = order.read();
      const answer = await work();
      if (isWanted()) use(answer);
    },
    async write<Given extends Answer>(work: () => Promise<Given>): Promise<Given> {
      const end = order.write();
      let isAnswered = false;
      try {
        const answer = await work();
        isAnswered = true;
        use(answer);
        return answer;
      } finally {
        if (end(isAnswered)) again();
      }
    },
  };
}
