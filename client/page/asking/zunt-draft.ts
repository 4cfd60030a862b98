import type { ZuntDraftReply, ZuntDraftRequest } from '../rules/zunt-draft.ts';
import { state } from '../state.ts';
import { answerOrder } from './answer-order.ts';
import { api } from './api.ts';

/** A draft takes its time, and replaces nothing that was written meanwhile. */
export const WROTE_ON = 'You went on writing, so your words stay as they are. Please ask again.';

/** Of the answers that the assistant's view shows: several controls ask for one. */
export const { read: askedForView } = answerOrder();

/** Asks the drafting service for a text; fails in the server's words. */
export function requestZuntDraft(asked: Pick<ZuntDraftRequest, 'action' | 'prompt'> & Partial<ZuntDraftRequest>): Promise<ZuntDraftReply> {
  const { action, prompt, context = '', format = '', profile = state.profile, language = 'English' } = asked;
  const body = { action, prompt, context, format, profile, language } satisfies ZuntDraftRequest;
  return api<ZuntDraftReply>('/api/zunt/draft', { method: 'POST', body: JSON.stringify(body) });
}
