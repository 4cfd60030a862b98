// The one way in which the panel changes something on the register. Whatever is sent is carried out once, however often it must be sent.
import { answerOrder } from '#page/asking/answer-order.ts';
import { ApiError, api } from '#page/asking/api.ts';
import { thisDay } from '#page/drawing/this-day.ts';
import { toast } from '#page/drawing/toast.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import type { CorporateState } from './rules/records.ts';

const COMPANY_API = '/marketplace/api/corporate';
export const companyAddress = (id: string): string => `${COMPANY_API}/${encodeURIComponent(id)}`;

export type Method = 'POST' | 'PUT';

const ids = requestIds();

/**
 * Sends a change and gives the answer. What adds something carries a request id, and keeps it while it fails: sent again, it is carried
 * out once. `same` tells by what it is known to be the same; the body alone unless it says otherwise.
 */
export async function sendChange<Answer>(address: string, body: object, method: Method = 'POST', same?: string): Promise<Answer> {
  const key = `${address} ${same ?? JSON.stringify(body)}`;
  // A state that is kept comes to the same when it is sent twice; with the id of an earlier one it would not be taken again.
  const isState = method === 'PUT' && same === undefined;
  return sendOnce(ids, key, (requestId) =>
    api<Answer>(address, { method, headers: thisDay(), body: JSON.stringify(isState ? body : { requestId, ...body }) }),
  );
}

/** Without an answer nobody knows whether it was done, until it is read; a conflict, or what is gone, tells of something that is not shown here. */
export const isUnseen = (failure: unknown): boolean =>
  mayRetry(failure) || !(failure instanceof ApiError) || failure.status === 409 || failure.status === 404;

const order = answerOrder();
let show: (state: CorporateState) => void = () => {};

/** The panel draws every answer of the register. */
export function followRegister(follower: typeof show): void {
  show = follower;
}

export async function readRegister(): Promise<void> {
  const isWanted = order.read();
  const state = await api<CorporateState>(COMPANY_API);
  if (isWanted()) show(state);
}

/** What windows call the register when they tell each other that it changed. */
export const REGISTER = 'companies';

/** Sends a change of the register and draws the panel from its answer. */
export async function changeRegister(path: string, body: object, method: Method = 'POST', same?: string): Promise<CorporateState> {
  const ended = order.write();
  try {
    const state = await sendChange<CorporateState>(COMPANY_API + path, body, method, same);
    const isUncertain = ended(true);
    tellOtherWindows('record-saved', { record: REGISTER });
    show(state);
    if (isUncertain) void readRegister().catch(() => {});
    return state;
  } catch (failure) {
    ended(false);
    if (isUnseen(failure)) void readRegister().catch(() => {});
    throw failure;
  }
}

/** The same; a failure is told, and gives null. */
export async function companyCall(path: string, body: object = {}, method: Method = 'POST', same?: string): Promise<CorporateState | null> {
  try {
    return await changeRegister(path, body, method, same);
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return null;
  }
}

/**
 * The same for a reviewer's decision, which takes what was decided out of the list: `done` says that it was made. Where another one's takes
 * the field of the note away, its words stay in sight.
 */
export async function reviewCall(
  path: string,
  body: { note?: string; approve?: boolean; seen?: string },
  field: HTMLInputElement,
  done: string,
): Promise<void> {
  try {
    await changeRegister(path, body);
    field.value = '';
    toast(done);
  } catch (failure) {
    const { message, status } = failure as ApiError;
    const isOther = !!body.note && (status === 404 || status === 409);
    const isGone =
      isOther &&
      (await readRegister().then(
        () => !field.checkVisibility(),
        () => true,
      ));
    if (isGone) toast(`${message} Your note was not sent: ${body.note}`, 'error', 0);
    else toast(message, 'error');
  }
}
