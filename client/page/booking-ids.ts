// The request ids of what moves money or units. They lie on the device, with their person, until an answer was heard: the same order is the
// same one also after a reload, in another window, and days later.
import { recall, remember } from './device-storage.ts';
import { newId } from './rules/new-id.ts';
import { ANSWERS_KEPT_MS } from './rules/request-life.ts';

const KEY = 'zunt-unanswered-bookings';

/** Where it goes and what is sent. */
export type Wish = readonly [address: string, body: object];
interface Unanswered {
  id: string;
  /** When it was sent last. */
  at: number;
}

/** Another window may have settled one of these meanwhile. Pressed again here, it is still the same. */
const ofThisPage = new Map<string, Unanswered>();

const ofAllWindows = (): Map<string, Unanswered> =>
  new Map((JSON.parse(recall(KEY) ?? '[]') as [string, Unanswered][]).filter(([, { at }]) => at > Date.now() - ANSWERS_KEPT_MS));
const keep = (unanswered: Map<string, Unanswered>): void => remember(KEY, unanswered.size ? JSON.stringify([...unanswered]) : undefined);

/** A device can hold a member's session and an administrator's at once. */
function personAt(address: string): string {
  const owners = new URLSearchParams(document.documentElement.dataset.pageOwner);
  return owners.get(address.startsWith('/admin/') ? 'admin' : 'member') ?? '';
}
const keyOf = (wish: Wish): string => JSON.stringify([personAt(wish[0]), wish]);
const wishOf = (key: string): Wish => (JSON.parse(key) as [string, Wish])[1];

function forget(key: string): void {
  const unanswered = ofAllWindows();
  ofThisPage.delete(key);
  unanswered.delete(key);
  keep(unanswered);
}

export const bookingIds = {
  of(wish: Wish): string {
    const key = keyOf(wish);
    const unanswered = ofAllWindows();
    const id = ofThisPage.get(key)?.id ?? unanswered.get(key)?.id ?? newId();
    const booking = { id, at: Date.now() };
    ofThisPage.set(key, booking);
    keep(unanswered.set(key, booking));
    return id;
  },
  taken: (wish: Wish): void => forget(keyOf(wish)),
  /** When this was sent without an answer, if it was. */
  sentAt(wish: Wish): number | undefined {
    const key = keyOf(wish);
    return (ofThisPage.get(key) ?? ofAllWindows().get(key))?.at;
  },
  /** Whether anything sent to addresses under this one still waits for its answer. */
  areWaiting: (path: string): boolean => [...ofThisPage, ...ofAllWindows()].some(([key]) => wishOf(key)[0].startsWith(path)),
  /**
   * What was sent without an answer and is among the `answered` requests that the server tells of. It is over with that: the same again is
   * another.
   */
  settled<Outcome>(answered: Record<string, Outcome> = {}): { id: string; wish: Wish; outcome: Outcome }[] {
    const found = [...new Map([...ofAllWindows(), ...ofThisPage])]
      .filter(([, { id }]) => Object.hasOwn(answered, id))
      .map(([key, { id }]) => ({ id, wish: wishOf(key), outcome: answered[id]! }));
    for (const { wish } of found) forget(keyOf(wish));
    return found;
  },
};
