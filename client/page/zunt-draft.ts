import { api } from './api.ts';
import type { ZuntDraftReply, ZuntDraftRequest } from './rules/zunt-draft.ts';
import { state } from './state.ts';

/** Asks the drafting service for a text; fails in the server's words. */
export function requestZuntDraft(asked: Pick<ZuntDraftRequest, 'action' | 'prompt'> & Partial<ZuntDraftRequest>): Promise<ZuntDraftReply> {
  const { action, prompt, context = '', format = '', profile = state.profile, language = 'English' } = asked;
  const body = { action, prompt, context, format, profile, language } satisfies ZuntDraftRequest;
  return api<ZuntDraftReply>('/api/zunt/draft', { method: 'POST', body: JSON.stringify(body) });
}
