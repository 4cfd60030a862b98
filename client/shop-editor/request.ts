import { askServer } from '#page/asking/ask-server.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { config } from './config.ts';

/** Asks one of the editor's routes. Its failure says why, for the seller. */
export const api = <Answer>(method: string, body?: unknown, path = '', signal?: AbortSignal): Promise<Answer> =>
  askServer<Answer>(config.api + path, {
    method,
    signal,
    cache: 'no-store',
    headers: { 'Content-Type': 'application/json' },
    body: body === undefined ? undefined : JSON.stringify(body),
    otherwise: 'The page is not available',
  });

/** For each try of what may arrive twice. The line may have swallowed the first one, which gives up soon; the next has its usual time. */
export function soonFirst(): () => AbortSignal | undefined {
  const signals = [soonHeard()];
  return () => signals.pop();
}

/** Writes how something is to be: again where the answer was lost. What is posted may take the server its time. */
export function write<Answer>(method: string, body?: unknown, path = ''): Promise<Answer> {
  const signal = method === 'POST' ? undefined : soonFirst();
  return sendUntilHeard(() => api<Answer>(method, body, path, signal?.()));
}

const wanted = requestIds();

/** Has the server do something once; `what` tells this wish from others. */
export function doOnce<Answer>(body: object, path: string, what: string): Promise<Answer> {
  const signal = soonFirst();
  return sendOnce(wanted, `${path} ${what}`, (requestId) => api<Answer>('POST', { ...body, requestId }, path, signal()));
}
