// A booking whose answer was lost keeps its request id until it succeeds, also when the page was loaded again meanwhile: the bank then
// knows that it is the same one.
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { bank } from './page.ts';

const KEY = 'zunt-bank-unanswered';
let unanswered: Map<string, string> | undefined;

function waiting(): Map<string, string> {
  if (unanswered) return unanswered;
  const { owner, ids } = JSON.parse(recallForTab(KEY) ?? '{}') as { owner?: string; ids?: [string, string][] };
  unanswered = new Map(owner === bank.owner ? ids : []);
  return unanswered;
}

const keep = (): void => rememberForTab(KEY, waiting().size ? JSON.stringify({ owner: bank.owner, ids: [...waiting()] }) : undefined);

/** Browsers give random ids to secure pages alone. */
const newId = (): string =>
  crypto.randomUUID?.() ??
  Date.now().toString(36) + Array.from(crypto.getRandomValues(new Uint8Array(10)), (byte) => (byte % 36).toString(36)).join('');

/** The id of a booking with these details: a new one when any of them changes, and after it has succeeded. */
export function bookingId(body: unknown): string {
  const key = JSON.stringify(body);
  const id = waiting().get(key) ?? newId();
  waiting().set(key, id);
  keep();
  return id;
}

export function forgetBooking(body: unknown): void {
  waiting().delete(JSON.stringify(body));
  keep();
}
