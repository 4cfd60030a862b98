import { askServer } from '#page/asking/ask-server.ts';
import { ANSWERED_WITHIN_MS } from './rules/records.ts';

/** A file is on its way for longer. */
export const FILE_ANSWER_MS = 5 * ANSWERED_WITHIN_MS;

/** One request of the assistant's. He asks for no sign-in and tries nothing twice: a refusal is what he says. */
export const ixoApi = <Answer = Record<string, unknown>>(path: string, options: RequestInit = {}): Promise<Answer> =>
  askServer<Answer>(path, {
    credentials: 'same-origin',
    ...options,
    signal: options.signal ?? AbortSignal.timeout(ANSWERED_WITHIN_MS),
    headers: { 'Content-Type': 'application/json', ...(options.headers as Record<string, string>) },
  });

export const posted = (body: object): RequestInit => ({ method: 'POST', body: JSON.stringify(body) });

export const reasonOf = (failure: unknown): string => (failure instanceof Error ? failure.message : String(failure));
