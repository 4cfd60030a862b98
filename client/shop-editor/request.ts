import { askServer } from '#page/ask-server.ts';
import { busy } from '#page/busy.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { config } from './config.ts';

/** Asks one of the editor's routes. Its failure says why, for the seller. */
export const api = <Answer>(method: string, body?: unknown, path = ''): Promise<Answer> =>
  askServer<Answer>(config.api + path, {
    method,
    cache: 'no-store',
    headers: { 'Content-Type': 'application/json' },
    body: body === undefined ? undefined : JSON.stringify(body),
    otherwise: 'The page is not available',
  });

const WAITS = [700, 2000];
const wanted = requestIds();

/**
 * Has the server do something once, though it must be asked again because an answer was lost. `what` tells this wish from others: until it
 * is answered, the same one is never carried out twice.
 */
export async function doOnce<Answer>(body: object, path: string, what: string): Promise<Answer> {
  const wish = `${path} ${what}`;
  const answer = await busy(() => retry(() => api<Answer>('POST', { ...body, requestId: wanted.of(wish) }, path), { waits: WAITS }));
  wanted.taken(wish);
  return answer;
}
