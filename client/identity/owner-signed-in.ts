import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { isAnothers, OWNER_HEADER } from '#page/rules/page-owner.ts';
import { AGAIN_AFTER, soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { zuntSessionHeaders } from './session-headers.ts';

/** Whether the person for whom the page was opened is signed in. Where the server can't say, nobody knows. */
export async function isOwnerSignedIn(): Promise<boolean | undefined> {
  const ask = (): Promise<Response> => fetchAsOwner('/api/mailboxes', { headers: zuntSessionHeaders(), signal: soonHeard() });
  const answer = await retry(ask, { waits: AGAIN_AFTER }).catch(() => undefined);
  if (answer?.status === 401) return false;
  return answer?.ok ? !isAnothers(document.documentElement.dataset.pageOwner ?? '', answer.headers.get(OWNER_HEADER) ?? '') : undefined;
}
