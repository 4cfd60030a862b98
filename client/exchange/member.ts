// The member's account at the exchange: reading it, and everything that changes it.

import type {} from '#bank/services.ts';
import { HEARD_WITHIN_MS } from '#page/rules/patience.ts';
import { type Arrived, bookingIds, hearFirst } from '#page/sending/booking-ids.ts';
import { sendOnce } from '#page/sending/request-ids.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { answeredEarlier } from './earlier.ts';
import { answersInOrder, api } from './request.ts';
import type { OrderAnswer, OrderOutcome, XchgMember } from './rules/records.ts';
import { settledWords } from './rules/settled.ts';
import { config, listen, state, tell } from './state.ts';

const ME = '/marketplace/api/xchg/me';
const SIGNED_OUT: XchgMember = { signedIn: false, registered: false };

/** The account as it was answered last. */
let shown = '';

/** What was answered takes the place of all that was known. */
function applyMe(account: XchgMember): void {
  const answer = JSON.stringify(account);
  if (!state.me || answer !== shown) {
    shown = answer;
    state.me = account;
    tell('member');
  }
  hearOf(account);
}

const accounts = answersInOrder<XchgMember>(
  (account) => {
    state.isSignedIn = true;
    applyMe(account);
  },
  () => void loadMe(),
);

/** A page that was opened by a visitor asks for no account. */
export async function loadMe(): Promise<void> {
  if (!config.signedIn) {
    applyMe(SIGNED_OUT);
    return;
  }
  // An account that is there stays as it was; a session that ended tells so by itself.
  await accounts
    .read(() => api<XchgMember>(ME))
    .catch((failure: Error) => {
      if (state.me) return;
      state.meFailure = failure.message;
      tell('member');
    });
}

/**
 * Hears what became of something that was sent: at once, or as soon as the account tells of it where the answer was lost. Where its sender
 * had given up by then, `late` names it.
 */
type Told = (outcome: OrderOutcome | null, late?: string) => void;
const sent = new Map<string, Told>();
/** Hears of what another page had sent. */
let toldLater: (arrived: Arrived[]) => void = () => {};
export const hearLater = (told: typeof toldLater): void => {
  toldLater = told;
};

/** What became of something that had no answer is told where it was sent. */
function hearOf({ answered = {} }: XchgMember): void {
  const others = bookingIds.news(ME, answered).filter(({ id }) => !sent.has(id));
  for (const [id, told] of sent) {
    if (!Object.hasOwn(answered, id)) continue;
    sent.delete(id);
    told(answered[id]!);
  }
  if (others.length) toldLater(others);
}

/** Told at another press, it leaves what stands in the form alone. */
function wordsOf(arrived: Arrived): string {
  sent.delete(arrived.id);
  return settledWords(arrived);
}

/** Sends what must be carried out once. Sent again while nobody knows what became of it, it is still the same. */
async function carryOut(path: string, body: object, tellHere: Told): Promise<void> {
  const address = `${ME}/${path}`;
  const told: Told = (outcome, late) => {
    tellHere(outcome, late);
    tellOtherWindows('bank-changed');
  };
  await hearFirst(address, answeredEarlier, wordsOf, true).catch((failure) => {
    // What was carried out shows in the account.
    void loadMe();
    throw failure;
  });
  let id = '';
  try {
    const answer = await sendOnce(bookingIds, [address, body], (requestId) => {
      if (!id) sent.set(requestId, told);
      id = requestId;
      return accounts.write(() => api<OrderAnswer>(address, { ...body, requestId }, { 'Idempotency-Key': requestId }));
    });
    // Of what was answered long ago the account no longer tells.
    if (sent.delete(id)) told(answer);
  } catch (failure) {
    if (!bookingIds.sentAt([address, body])) {
      sent.delete(id);
      // Somebody else may have been quicker: the account shows how it stands.
      void loadMe();
      throw failure;
    }
    // On a line that swallows everything the next reading tells.
    await Promise.race([loadMe(), new Promise((resolve) => setTimeout(resolve, HEARD_WITHIN_MS))]);
    // The account has told by now: that was its answer.
    if (!sent.has(id)) {
      bookingIds.taken([address, body], id);
      return;
    }
    sent.set(id, (outcome) => told(outcome, settledWords({ wish: [address, body], outcome })));
    throw failure;
  }
}

export const cancelOrder = (id: string): Promise<void> => carryOut(`orders/${encodeURIComponent(id)}/cancel`, {}, () => {});
export const placeOrder = (order: object, told: (outcome: OrderOutcome, late?: string) => void): Promise<void> =>
  carryOut('orders', order, (outcome, late) => outcome && told(outcome, late));
export const pay = (way: string, payment: { account: string; amount: string }, told: Told): Promise<void> =>
  carryOut(way === 'in' ? 'deposits' : 'withdrawals', payment, told);

const act = (symbol: string, work: string, body: object, told: Told): Promise<void> =>
  carryOut(`listings/${encodeURIComponent(symbol)}/${work}`, body, told);
export const payDividend = (symbol: string, perUnit: string, told: Told): Promise<void> => act(symbol, 'dividend', { perUnit }, told);
export const issueUnits = (symbol: string, qty: string, told: Told): Promise<void> => act(symbol, 'issue', { qty }, told);

export function bindMember(): void {
  listen('signed-out', () => applyMe(SIGNED_OUT));
  hearOtherWindows('bank-changed', () => void loadMe());
}
