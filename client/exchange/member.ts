// The member's account at the exchange: reading it, and everything that changes it.

import type {} from '#bank/services.ts';
import { requestIds } from '#page/request-ids.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { answersInOrder, api, wasRefused } from './request.ts';
import type { OrderOutcome, XchgMember } from './rules/records.ts';
import { config, listen, state, tell } from './state.ts';

const ME = '/marketplace/api/xchg/me';
const SIGNED_OUT: XchgMember = { signedIn: false, registered: false };

/** What was answered takes the place of all that was known. */
export function applyMe(account: XchgMember): void {
  state.me = account;
  tell('member');
  settle(account);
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

const change = (path: string): Promise<XchgMember> => accounts.write(() => api<XchgMember>(`${ME}/${path}`, {}));
export const cancelOrder = (id: string): Promise<XchgMember> => change(`orders/${encodeURIComponent(id)}/cancel`);

/** Hears what became of something that was sent: at once, or as soon as the account tells of it where the answer was lost. */
type Told = (outcome: OrderOutcome | null) => void;
const ids = requestIds();
const sent = new Map<string, { body: unknown; told: Told }>();

/** What the account shows was carried out. Whoever sends the same again means another one. */
function settle({ answered = {} }: XchgMember): void {
  for (const [id, outcome] of Object.entries(answered)) {
    const settled = sent.get(id);
    if (!settled) continue;
    sent.delete(id);
    ids.taken(settled.body);
    settled.told(outcome);
  }
}

/** Sends what must be carried out once. Sent again while nobody knows what became of it, it is still the same. */
async function carryOut(path: string, body: object, told: Told): Promise<void> {
  const named = { path, body };
  const id = ids.of(named);
  sent.set(id, { body: named, told });
  try {
    await accounts.write(() => api<XchgMember>(`${ME}/${path}`, { ...body, requestId: id }, { 'Idempotency-Key': id }));
  } catch (failure) {
    if (wasRefused(failure)) {
      sent.delete(id);
      ids.taken(named);
      throw failure;
    }
    await loadMe();
    if (sent.has(id)) throw failure;
  }
}

export const placeOrder = (order: object, told: (outcome: OrderOutcome) => void): Promise<void> =>
  carryOut('orders', order, (outcome) => outcome && told(outcome));
export const pay = (way: string, payment: { account: string; amount: string }, told: () => void): Promise<void> =>
  carryOut(way === 'in' ? 'deposits' : 'withdrawals', payment, () => {
    told();
    tellOtherWindows('bank-changed');
  });

const act = (symbol: string, work: string, body: object, told: () => void): Promise<void> =>
  carryOut(`listings/${encodeURIComponent(symbol)}/${work}`, body, told);
export const payDividend = (symbol: string, perUnit: string, told: () => void): Promise<void> => act(symbol, 'dividend', { perUnit }, told);
export const issueUnits = (symbol: string, qty: string, told: () => void): Promise<void> => act(symbol, 'issue', { qty }, told);

export function bindMember(): void {
  listen('signed-out', () => applyMe(SIGNED_OUT));
  hearOtherWindows('bank-changed', () => void loadMe());
}
