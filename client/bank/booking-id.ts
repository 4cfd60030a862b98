// A booking whose answer was lost keeps its request id until it succeeds, also when the page was loaded again or the person goes on in
// another window: the bank then knows that it is the same one.
import { recall, remember } from '#page/device-storage.ts';
import { newId } from '#page/rules/new-id.ts';
import { bank } from './page.ts';

const KEY = 'zunt-bank-unanswered';
/** The rent of next month has the same details, and is another booking. */
const KEPT_MS = 24 * 3600_000;

interface Unanswered {
  id: string;
  at: number;
}

/** Another window may have settled one of these meanwhile. Pressed again here, it is still the same. */
const ofThisPage = new Map<string, Unanswered>();

const isRecent = ({ at }: Unanswered): boolean => at > Date.now() - KEPT_MS;
const ofAllWindows = (): Map<string, Unanswered> =>
  new Map((JSON.parse(recall(KEY) ?? '[]') as [string, Unanswered][]).filter(([, booking]) => isRecent(booking)));
const keep = (unanswered: Map<string, Unanswered>): void => remember(KEY, unanswered.size ? JSON.stringify([...unanswered]) : undefined);

const keyOf = (body: unknown): string => JSON.stringify([bank.owner, body]);

/** The id of a booking with these details: a new one when any of them changes, and after it has succeeded. */
export function bookingId(body: unknown): string {
  const key = keyOf(body);
  const unanswered = ofAllWindows();
  const own = ofThisPage.get(key);
  const booking = (own && isRecent(own) && own) || unanswered.get(key) || { id: newId(), at: Date.now() };
  ofThisPage.set(key, booking);
  keep(unanswered.set(key, booking));
  return booking.id;
}

export function forgetBooking(body: unknown): void {
  const key = keyOf(body);
  const unanswered = ofAllWindows();
  ofThisPage.delete(key);
  unanswered.delete(key);
  keep(unanswered);
}
