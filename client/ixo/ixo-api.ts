import { askServer } from '#page/ask-server.ts';

/** One request of the assistant's. He asks for no sign-in and tries nothing twice: a refusal is what he says. */
export const ixoApi = <Answer = Record<string, unknown>>(path: string, options: RequestInit = {}): Promise<Answer> =>
  askServer<Answer>(path, {
    credentials: 'same-origin',
    ...options,
    headers: { 'Content-Type': 'application/json', ...(options.headers as Record<string, string>) },
  });

export const posted = (body: object): RequestInit => ({ method: 'POST', body: JSON.stringify(body) });

export const reasonOf = (failure: unknown): string => (failure instanceof Error ? failure.message : String(failure));
