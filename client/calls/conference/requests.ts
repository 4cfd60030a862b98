import { api } from '#page/asking/api.ts';
import { soonHeard } from '#page/sending/request-ids.ts';

export const ask = <Answer>(room: string, what: string, options: RequestInit = {}): Promise<Answer> =>
  api<Answer>(`/api/conferences/${encodeURIComponent(room)}/${what}`, options);

export const tell = <Answer>(room: string, what: string, body: object, options: RequestInit = {}): Promise<Answer> =>
  ask<Answer>(room, what, { method: 'POST', signal: soonHeard(), body: JSON.stringify(body), ...options });
