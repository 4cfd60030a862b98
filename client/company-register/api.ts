// How the register page asks the server. What is sent of a step ends its draft.
import type { CorporateState } from '#company/rules/records.ts';
import { answerOrder } from '#page/asking/answer-order.ts';
import { type ApiError, askServer } from '#page/asking/ask-server.ts';
import { thisDay } from '#page/drawing/this-day.ts';
import { newId } from '#page/rules/new-id.ts';
import { AGAIN_AFTER, requestIds } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { APPLY, COMPANY, corporate, GREEN, goOnWith, LISTINGS, page, render } from './page.ts';
import { anotherNew, type DraftToken, draftKey, type RegisterDraftEntry, requestIn, tabOf } from './rules/drafts.ts';
import { withSession } from './session.ts';

/** Saves of a record; what is done with a record has a longer address. */
const SAVES = new RegExp(`^(?:${[APPLY, COMPANY, LISTINGS, GREEN].join('|')})(?:/([^/]+))?$`);

/** New records on their way to the register, by their steps. */
const making = new Set<string>();
/** So begin, before their request ids, the locks that tell other windows of them: each is answered where it was sent. */
const MAKING = 'zunt-register-making:';
/** What they said when they were first sent, by their request ids: it may have arrived though no answer came. */
const firstSent = new Map<string, DraftToken>();

interface Sending {
  /** Ends the repetition of a change that a newer one has overtaken. */
  isWanted?(): boolean;
  /** The step of a new record, which need not be the open one any more. */
  step?: string;
}

export async function api<Answer>(
  address: string,
  body?: object,
  method = body ? 'POST' : 'GET',
  { isWanted = () => true, step }: Sending = {},
): Promise<Answer> {
  const ask = async (): Promise<Answer> => {
    if (!isWanted()) throw new Error('Something else was chosen since');
    return withSession(
      askServer<Answer>(address, {
        method,
        cache: 'no-store',
        headers: { 'Content-Type': 'application/json', ...thisDay() },
        ...(body && { body: JSON.stringify(body) }),
        otherwise: 'ZUNT XCHG is not available',
      }),
    );
  };
  if (!body) return ask();
  const save = SAVES.exec(address);
  const record = method === 'PUT' && save?.[1] && decodeURIComponent(save[1]);
  const isIt = (key: string): boolean => (record ? key.endsWith(`|${record}`) : key === step);
  const token = page.drafts?.token(record || step ? isIt : undefined);
  const made = save && !record && token?.key;
  const { requestId = '' } = body as { requestId?: string };
  if (made) making.add(made);
  if (made && token && !firstSent.has(requestId)) firstSent.set(requestId, token);
  try {
    // What carries a request id is carried out once, and a state that is put twice is the same: both go again by themselves when their
    // answer was lost.
    const sending = 'requestId' in body || method === 'PUT' ? retry(ask, { waits: AGAIN_AFTER }) : ask();
    if (made) void navigator.locks?.request(MAKING + requestId, { mode: 'shared' }, () => sending.catch(() => {}));
    const answer = await sending;
    const { open, created } = answer as { open?: string; created?: string };
    if (save) page.drafts?.submitted(open || created || '', token);
    return answer;
  } finally {
    if (made) making.delete(made);
  }
}

/** What "New" opens: the new record that somebody has begun, and never one that is on its way. */
export function newRecord(tab: string): string {
  const begun = page.drafts?.unsaved().find(({ key }) => tabOf(key) === tab && !making.has(key));
  return begun?.record ?? (making.has(draftKey(tab, '')) ? anotherNew(newId()) : '');
}

/** Opens new records whose answer was lost as what they have become. `made` names them by their request ids. */
export async function takeMade(made: Readonly<Record<string, string | null>> = {}): Promise<void> {
  const isMade = (entry: RegisterDraftEntry): boolean => !!made[requestIn(entry)];
  if (!page.drafts?.unsaved().some(isMade)) return;
  const locks = await navigator.locks?.query();
  const underway = new Set(locks?.held?.map(({ name }) => name));
  for (const entry of page.drafts.unsaved()) {
    const request = requestIn(entry);
    const id = made[request];
    if (!id || making.has(entry.key) || underway.has(MAKING + request)) continue;
    // After a reload nobody knows what went with it, so all that was typed there goes on as a draft.
    page.drafts.submitted(id, firstSent.get(request) ?? { key: entry.key, record: entry.record, signature: '[]' });
    goOnWith(tabOf(entry.key), entry.record, id);
  }
}

const ids = requestIds();

/**
 * The same for what must not happen twice: sent again because its answer was lost, it is carried out once. A step that can come again, such
 * as a review after something came back, is known by when its record last changed (`updatedAt`).
 */
export async function changeOnce<Answer>(address: string, body: object, method?: string, updatedAt?: string): Promise<Answer> {
  const wish = [address, body, updatedAt];
  const answer = await api<Answer>(address, { ...body, requestId: ids.of(wish) }, method);
  ids.taken(wish);
  return answer;
}

const order = answerOrder();

/** What windows call the register when they tell each other that it changed. */
export const REGISTER = 'companies';

/** Keeps the register as a change has answered it. Changes that ran at the same time can be answered in any order, so it is read again. */
export async function keep(sending: () => Promise<CorporateState>): Promise<CorporateState> {
  const end = order.write();
  let answer: CorporateState | undefined;
  try {
    answer = await sending();
    page.state.corporate = answer;
    tellOtherWindows('record-saved', { record: REGISTER });
    return answer;
  } catch (failure) {
    // A conflict tells of something that is not shown here.
    if ((failure as Partial<ApiError>).status === 409) void readAgain();
    throw failure;
  } finally {
    if (end(!!answer)) void readAgain();
  }
}

/** The same, and draws it; `then` first chooses what is open. */
export async function change(sending: () => Promise<CorporateState>, then?: (answer: CorporateState) => void): Promise<void> {
  const answer = await keep(sending);
  then?.(answer);
  render();
}

/** Reads the register once more, and draws it. */
export const readAgain = (): Promise<void> => readLatest().catch(() => {});

async function readLatest(): Promise<void> {
  const isWanted = order.read();
  const latest = await api<CorporateState>(COMPANY);
  if (!isWanted()) return;
  page.state.corporate = latest;
  render();
}

/** What there is: a change is answered with the record that it made as well, a read is not. */
export const listedIn = (answer: object | undefined): string =>
  JSON.stringify({ ...answer, open: undefined, created: undefined, made: undefined });

/** Each reads a part of what the page shows, and says whether it is something else than before. */
const learners = [
  async (): Promise<boolean> => {
    if (!corporate()) return false;
    const before = listedIn(page.state.corporate);
    await retry(readLatest);
    return listedIn(page.state.corporate) !== before;
  },
];
export const learnWith = (learner: () => Promise<boolean>): void => void learners.push(learner);

/** After an answer that was lost: shows how things stand, as soon as the server can be reached. True when something has changed. */
export const learnOutcome = async (): Promise<boolean> => (await Promise.all(learners.map((learn) => learn()))).includes(true);
