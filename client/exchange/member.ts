// The member's account at the exchange: reading it, and everything that changes it.

import { requestIds } from '#page/request-ids.ts';
import { answersInOrder, api } from './request.ts';
import type { OrderAnswer, XchgMember } from './rules/records.ts';
import { config, listen, state, tell } from './state.ts';

const ME = '/marketplace/api/xchg/me';
const SIGNED_OUT: XchgMember = { signedIn: false, registered: false };

/** What was answered takes the place of all that was known. */
export function applyMe(account: XchgMember): void {
  state.me = account;
  tell('member');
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
  // Whatever failed, the account stays as it was; a session that ended tells so by itself.
  await accounts.read(() => api<XchgMember>(ME)).catch(() => {});
}

const change = (path: string, body: unknown = {}): Promise<XchgMember> => accounts.write(() => api<XchgMember>(`${ME}/${path}`, body));

export const placeOrder = (order: object, key: string): Promise<OrderAnswer> =>
  accounts.write(() => api<OrderAnswer>(`${ME}/orders`, order, { 'Idempotency-Key': key }));
export const cancelOrder = (id: string): Promise<XchgMember> => change(`orders/${encodeURIComponent(id)}/cancel`);
export const pay = (way: string, payment: { account: string; amount: string; requestId: string }): Promise<XchgMember> =>
  change(way === 'in' ? 'deposits' : 'withdrawals', payment);

const actions = requestIds();
/** Pressed again after its answer was lost, it is still the same dividend or issue. */
async function act(symbol: string, work: string, body: object): Promise<XchgMember> {
  const path = `listings/${encodeURIComponent(symbol)}/${work}`;
  const sent = { path, body };
  const account = await accounts.write(() => api<XchgMember>(`${ME}/${path}`, body, { 'Idempotency-Key': actions.of(sent) }));
  actions.taken(sent);
  return account;
}
export const payDividend = (symbol: string, perUnit: string): Promise<XchgMember> => act(symbol, 'dividend', { perUnit });
export const issueUnits = (symbol: string, qty: string): Promise<XchgMember> => act(symbol, 'issue', { qty });

export const bindMember = (): void => listen('signed-out', () => applyMe(SIGNED_OUT));
