import { askServer } from '#page/ask-server.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/request-ids.ts';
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

/** Writes how something is to be: again where the answer was lost. What is posted may take the server its time. */
export const write = <Answer>(method: string, body?: unknown, path = ''): Promise<Answer> =>
  sendUntilHeard(() => api<Answer>(method, body, path, method === 'POST' ? undefined : soonHeard()));

const wanted = requestIds();

/** Has the server do something once; `what` tells this wish from others. */
export const doOnce = <Answer>(body: object, path: string, what: string): Promise<Answer> =>
  sendOnce(wanted, `${path} ${what}`, (requestId) => api<Answer>('POST', { ...body, requestId }, path));
