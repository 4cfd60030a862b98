import { askServer } from '#page/ask-server.ts';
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
