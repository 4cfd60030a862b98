// The request ids of what moves money or units. They lie on the device, with their person, until an answer was heard: the same order is the
// same one also after a reload, in another window, and days later.
import { recall, remember } from './device-storage.ts';
import { newId } from './rules/new-id.ts';
import { ANSWERS_KEPT_MS } from './rules/request-life.ts';
import { ownerOfPage } from './typed-words.ts';

const KEY = 'zunt-unanswered-bookings';

/** Where it goes and what is sent. */
type Wish = readonly [address: string, body: object];
interface Unanswered {
  id: string;
  /** When it was sent last. */
  at: number;
  /** The page that hears of it, until that page ends. */
  page?: string;
  /** That page has given up. */
  isLost?: true;
  /** When its person was told that it had been carried out all the same. */
  toldAt?: number;
}
const THIS_PAGE = newId();
const OPENED_AT = Date.now();
/** A page that was killed says no goodbye. */
const LONGEST_WAIT_MS = 60_000;

/** Another window may have settled one of these meanwhile. Pressed again here, it is still the same. */
const ofThisPage = new Map<string, Unanswered>();

/** What is over. Where two windows write at the same moment, the list of the other one can bring it back. */
const over = new Set<string>();

const ofAllWindows = (): Map<string, Unanswered> =>
  new Map(
    (JSON.parse(recall(KEY) ?? '[]') as [string, Unanswered][]).filter(
      ([, { id, at }]) => at > Date.now() - ANSWERS_KEPT_MS && !over.has(id),
    ),
  );
const keep = (unanswered: Map<string, Unanswered>): void => remember(KEY, unanswered.size ? JSON.stringify([...unanswered]) : undefined);

const personAt = (address: string): string => ownerOfPage(address.startsWith('/admin/') ? 'admin' : 'member');
const keyOf = (wish: Wish): string => JSON.stringify([personAt(wish[0]), wish]);
const wishOf = (key: string): Wish => (JSON.parse(key) as [string, Wish])[1];

/** What no page waits for any more. */
const isLeft = ({ page, at }: Unanswered): boolean => !page || (page !== THIS_PAGE && at < Date.now() - LONGEST_WAIT_MS);

/** What this page has told of. */
const toldHere = new Set<string>();

/** What this page has asked about since it was sent. */
const askedHere = new Set<string>();

/** Only what has this `id`: the same may have been sent anew by the time a late answer comes. */
function forget(key: string, id: string | undefined): void {
  const unanswered = ofAllWindows();
  for (const sent of [ofThisPage, unanswered]) {
    const found = sent.get(key);
    if (!found || (id && found.id !== id)) continue;
    over.add(found.id);
    sent.delete(key);
  }
  keep(unanswered);
}

// From now on the next page tells what became of it.
addEventListener('pagehide', () => {
  const unanswered = ofAllWindows();
  const own = [...unanswered.values()].filter(({ page }) => page === THIS_PAGE);
  for (const sent of own) sent.page = undefined;
  if (own.length) keep(unanswered);
});

export const bookingIds = {
  of(wish: Wish): string {
    const key = keyOf(wish);
    const unanswered = ofAllWindows();
    const id = ofThisPage.get(key)?.id ?? unanswered.get(key)?.id ?? newId();
    const booking = { id, at: Date.now(), page: THIS_PAGE };
    toldHere.delete(id);
    askedHere.delete(id);
    ofThisPage.set(key, booking);
    keep(unanswered.set(key, booking));
    return id;
  },
  /** No answer came, and nobody waits for one: from now on every page that learns of it tells what became of it. */
  lost(wish: Wish): void {
    const key = keyOf(wish);
    const unanswered = ofAllWindows();
    for (const sent of [ofThisPage, unanswered]) {
      const found = sent.get(key);
      if (found) sent.set(key, { ...found, isLost: true });
    }
    keep(unanswered);
  },
  taken: (wish: Wish, id?: string): void => forget(keyOf(wish), id),
  /** When this was sent without an answer, if it was. */
  sentAt(wish: Wish): number | undefined {
    const key = keyOf(wish);
    return (ofThisPage.get(key) ?? ofAllWindows().get(key))?.at;
  },
  /** Whether anything sent to addresses under this one still waits for its answer. */
  areWaiting: (path: string): boolean => [...ofThisPage, ...ofAllWindows()].some(([key]) => wishOf(key)[0].startsWith(path)),
  /** By its id, what this person sent to addresses under `path` and has no answer to, nor was told of. */
  unheard(path: string): Map<string, Wish> {
    const found = new Map<string, Wish>();
    for (const [key, sent] of new Map([...ofAllWindows(), ...ofThisPage])) {
      const wish = wishOf(key);
      const isTheirs = wish[0].startsWith(path) && keyOf(wish) === key;
      // A page that was open by then tells it too: nobody knows which one its person looks at.
      const isTold = toldHere.has(sent.id) || (!!sent.toldAt && sent.toldAt < OPENED_AT);
      if (isTheirs && (sent.isLost || isLeft(sent)) && !isTold) found.set(sent.id, wish);
    }
    return found;
  },
  /** Their person was told that these were carried out. Sent again, each is still the same. */
  told(ids: readonly string[]): void {
    const unanswered = ofAllWindows();
    for (const [key, sent] of unanswered) if (ids.includes(sent.id)) unanswered.set(key, { ...sent, toldAt: Date.now() });
    for (const id of ids) toldHere.add(id);
    keep(unanswered);
  },
  /**
   * What was sent without an answer and is among the `answered` requests that the server tells of. It is over with that: the same again is
   * another. What another page still waits for is left to that page.
   */
  settled<Outcome>(answered: Record<string, Outcome> = {}): { id: string; wish: Wish; outcome: Outcome }[] {
    const found = [...new Map([...ofAllWindows(), ...ofThisPage])]
      .filter(([, sent]) => (sent.page === THIS_PAGE || isLeft(sent)) && Object.hasOwn(answered, sent.id))
      .map(([key, { id }]) => ({ id, wish: wishOf(key), outcome: answered[id]! }));
    for (const { id, wish } of found) forget(keyOf(wish), id);
    return found;
  },
};

/**
 * Before something else goes where something had no answer, `hear` asks what became of that and gives its words: whoever has changed 20 to 21
 * may not want to pay both. What they had heard already holds nothing up, and the next press sends.
 */
export async function hearFirst(wish: Wish, hear: () => Promise<string>): Promise<void> {
  const unheard = [...bookingIds.unheard(wish[0]).keys()].filter((id) => !askedHere.has(id));
  if (!unheard.length || bookingIds.sentAt(wish) !== undefined) return;
  const words = await hear();
  for (const id of unheard) askedHere.add(id);
  if (words) throw new Error(`${words.replace(/\.$/, '')}. What stands here now was not sent yet.`);
}
