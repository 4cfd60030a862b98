// How the register page asks the server. What is sent of a step ends its draft.
import type { CorporateState } from '#company/rules/records.ts';
import { askServer } from '#page/ask-server.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { APPLY, COMPANY, GREEN, LISTINGS, page, render } from './page.ts';

/** Saves of a record; what is done with a record has a longer address. */
const SAVES = new RegExp(`^(?:${[APPLY, COMPANY, LISTINGS, GREEN].join('|')})(?:/[^/]+)?$`);
const READ_AGAIN_MS = [700];

export async function api<Answer>(address: string, body?: object, method = body ? 'POST' : 'GET'): Promise<Answer> {
  const token = body && page.drafts?.token();
  const ask = (): Promise<Answer> =>
    askServer<Answer>(address, {
      method,
      cache: 'no-store',
      headers: { 'Content-Type': 'application/json' },
      ...(body && { body: JSON.stringify(body) }),
      otherwise: 'ZUNT XCHG is not available',
    });
  if (!body) return retry(ask, { waits: READ_AGAIN_MS });
  const answer = await ask();
  const { open, created } = answer as { open?: string; created?: string };
  if (SAVES.test(address)) page.drafts?.submitted(open || created || '', token);
  return answer;
}

const ids = requestIds();

/** The same for what must not happen twice: sent again because its answer was lost, it is carried out once. */
export async function sendOnce<Answer>(address: string, body: object, method?: string): Promise<Answer> {
  const answer = await api<Answer>(address, { ...body, requestId: ids.of([address, body]) }, method);
  ids.taken([address, body]);
  return answer;
}

let running = 0;
let overlapped = false;

/**
 * Keeps the register as a change has answered it, and draws it; `then` first chooses what is open. Answers of changes that ran at the same
 * time can come in any order, so the register is read once more after them.
 */
export async function change(sending: () => Promise<CorporateState>, then?: (answer: CorporateState) => void): Promise<CorporateState> {
  running += 1;
  overlapped ||= running > 1;
  try {
    const answer = await sending();
    page.state.corporate = answer;
    then?.(answer);
    render();
    return answer;
  } finally {
    running -= 1;
    if (running === 0 && overlapped) {
      overlapped = false;
      void readAgain();
    }
  }
}

async function readAgain(): Promise<void> {
  const latest = await api<CorporateState>(COMPANY).catch(() => undefined);
  // A change that began meanwhile answers with more.
  if (!latest || running > 0) return;
  page.state.corporate = latest;
  render();
}
