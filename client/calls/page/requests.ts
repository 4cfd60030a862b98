// What the call page asks of the server, under the call's own code.

import { askServer, type Question } from '#page/asking/ask-server.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { newId } from '#page/rules/new-id.ts';
import { soonHeard } from '#page/sending/request-ids.ts';
import { inputs } from './call.ts';

/** Names this tab to the room, also after the page was loaded again. */
export const clientId: string = recallForTab('zunt-guest-id') ?? newId();
rememberForTab('zunt-guest-id', clientId);

const family = `/conference/guest-api/${encodeURIComponent(inputs.token)}`;
const headers = { 'Content-Type': 'application/json' };

export const ask = <Answer>(what: string, options: Question = {}): Promise<Answer> => askServer<Answer>(`${family}/${what}`, options);

export const tell = <Answer>(what: string, body: object, options: RequestInit = {}): Promise<Answer> =>
  ask<Answer>(what, { method: 'POST', signal: soonHeard(), headers, body: JSON.stringify({ clientId, ...body }), ...options });
