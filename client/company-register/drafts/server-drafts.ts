// What the server is asked about one person's drafts. Somebody else may have signed in meanwhile, in another window.
import { askServer } from '#page/asking/ask-server.ts';
import type { DraftAnswer, DraftBody, DraftsAnswer } from '../rules/drafts.ts';
import { withSession } from '../session.ts';

const DRAFTS = '/exchange/register/drafts';
const SAVE_WITHIN = 12_000;
/** Browsers send no more than this after their page has gone. */
const MOST_AFTER_PAGE = 60_000;

/** `refused` is said in place of the server's own words. */
export async function readDrafts(owner: string, refused: string): Promise<DraftsAnswer['drafts']> {
  const answer = await askServer<DraftsAnswer>(DRAFTS, { cache: 'no-store' }).catch((failure: Error & { status?: number }) => {
    throw failure.status ? new Error(refused) : failure;
  });
  if (answer.owner !== owner) throw new Error('Registration identity changed');
  return answer.drafts;
}

export function saveDraft(owner: string, draft: DraftBody): Promise<DraftAnswer> {
  const body = JSON.stringify(draft);
  return withSession(
    askServer<DraftAnswer>(`${DRAFTS}?${new URLSearchParams({ owner })}`, {
      method: 'PUT',
      body,
      headers: { 'Content-Type': 'application/json' },
      signal: AbortSignal.timeout(SAVE_WITHIN),
      keepalive: new TextEncoder().encode(body).length < MOST_AFTER_PAGE,
      otherwise: 'Save is unavailable',
    }),
  );
}
