// The request ids of what moves money or units. They lie on the device, with their person, until an answer was heard: the same order is the
// same one also after a reload, in another window, and days later.
import { ownerOfPage } from '../asking/page-owner.ts';
import { newId } from '../rules/new-id.ts';
import { HEARD_WITHIN_MS } from '../rules/patience.ts';
import { deviceBookings, type Unanswered } from './device-bookings.ts';

/** Where it goes and what is sent. */
type Wish = readonly [address: string, body: object];
export interface Sent extends Unanswered {
  wish: Wish;
}
/** What had no answer and was carried out all the same. */
export interface Arrived<Outcome = unknown> extends Sent {
  outcome: Outcome;
}
/** By request id, what the server has carried out. */
type Answered<Outcome> = Record<string, Outcome> | undefined;

/** Most answers are there by then. */
const USUAL_WAIT_MS = 3000;
const OPENED_AT = Date.now();

/** Another window may have heard the answer to one of these. Pressed again here, it is still the same. */
const ofThisPage = new Map<string, Unanswered>();
const onDevice = deviceBookings();

const personAt = (address: string): string => ownerOfPage(address.startsWith('/admin/') ? 'admin' : 'member');
const keyOf = (wish: Wish): string => JSON.stringify([personAt(wish[0]), wish]);
const wishOf = (key: string): Wish => (JSON.parse(key) as [string, Wish])[1];

/** Notes something about what was sent, or forgets it. With an `id` only that one: the same may have been sent anew since then. */
function change(key: string, id: string | undefined, note?: Partial<Unanswered>): void {
  const ofAllWindows = onDevice.all();
  for (const sent of [ofThisPage, ofAllWindows]) {
    const found = sent.get(key);
    if (!found || (id && found.id !== id)) continue;
    if (!note) {
      sent.delete(key);
      onDevice.end(key, found.id);
      continue;
    }
    const noted = { ...found, ...note };
    sent.set(key, noted);
    if (sent === ofAllWindows) onDevice.keep(key, noted);
  }
}

/** Nobody waits for an answer any more. It may have been carried out since somebody asked. */
const LOST = { isLost: true, isHeard: false };
addEventListener('pagehide', () => {
  for (const [key, { id, isLost }] of ofThisPage) if (!isLost) change(key, id, LOST);
});

const arrivedOf = <Outcome>(sent: Sent[], answered: Answered<Outcome> = {}): Arrived<Outcome>[] =>
  sent.filter(({ id }) => Object.hasOwn(answered, id)).map((one) => ({ ...one, outcome: answered[one.id]! }));

/** What this page has told of since it was sent. */
const toldHere = new Set<string>();
function told(arrived: Arrived[]): void {
  for (const { wish, id } of arrived) {
    toldHere.add(id);
    change(keyOf(wish), id, { toldAt: Date.now() });
  }
}

export const bookingIds = {
  of(wish: Wish): string {
    const key = keyOf(wish);
    const { id = newId(), isLost } = ofThisPage.get(key) ?? onDevice.all().get(key) ?? {};
    const sent = { id, at: Date.now(), isLost };
    ofThisPage.set(key, sent);
    onDevice.keep(key, sent);
    toldHere.delete(id);
    // Ends with its page, too. Until then other windows take it for one that is under way.
    void navigator.locks?.request(id, { mode: 'shared' }, () => new Promise((end) => setTimeout(end, HEARD_WITHIN_MS)));
    return id;
  },
  /** Its answer was heard: the same again is another. */
  taken: (wish: Wish, id?: string): void => change(keyOf(wish), id),
  /** What was refused has its answer, unless an earlier press had none. */
  failed(wish: Wish, isRefused: boolean): void {
    const key = keyOf(wish);
    change(key, undefined, isRefused && !ofThisPage.get(key)?.isLost ? undefined : LOST);
  },
  /** When this was sent without an answer, if it was. */
  sentAt(wish: Wish): number | undefined {
    const key = keyOf(wish);
    return (ofThisPage.get(key) ?? onDevice.all().get(key))?.at;
  },
  /** What this person sent to addresses under `path`, from whatever window, has no answer to, and was not told of at a press. */
  unanswered: (path: string): Sent[] =>
    [...new Map([...ofThisPage, ...onDevice.all()])]
      .map(([key, sent]) => ({ ...sent, key, wish: wishOf(key) }))
      .filter(({ key, wish }) => wish[0].startsWith(path) && keyOf(wish) === key)
      .filter(({ at, isLost, isHeard, toldAt }) => !(isHeard && toldAt) && (isLost || at < Date.now() - USUAL_WAIT_MS)),
  /** What a reading tells of these, once in each page that is open by then. Nobody knows who looks there, so nothing is settled by it. */
  news<Outcome>(path: string, answered: Answered<Outcome>): Arrived<Outcome>[] {
    const longAgo = Date.now() - HEARD_WITHIN_MS;
    const arrived = arrivedOf(bookingIds.unanswered(path), answered).filter(
      ({ id, at, isLost, toldAt = OPENED_AT }) => (isLost || at < longAgo) && !toldHere.has(id) && toldAt >= OPENED_AT,
    );
    told(arrived);
    return arrived;
  },
};

/** Such as to cancel one order: sent again it is the same, whatever became of the first. */
const isAddressAlone = ([, body]: Wish): boolean => !Object.keys(body).length;

/** Where the device has no room left to note it, the next press goes all the same. */
const namedHere = new Set<string>();

/** What had no answer there and was not asked about. On a slow line another window's may just be on its way. */
async function unheardAt(address: string): Promise<Sent[]> {
  const unheard = bookingIds
    .unanswered(address)
    .filter(({ id, wish, isHeard }) => wish[0] === address && !isHeard && !namedHere.has(id) && !isAddressAlone(wish));
  const locks = unheard.length ? await navigator.locks?.query() : undefined;
  const underWay = new Set(locks?.held?.map(({ name }) => name));
  return unheard.filter(({ id, isLost }) => isLost || !underWay.has(id));
}

/**
 * Before something goes to an address, the server is asked what became of all that had no answer there: whoever has changed 20 to 21 may
 * not want to pay both. What was carried out is named in place of the press, and the next press sends.
 */
export async function hearFirst<Outcome>(
  address: string,
  ask: (unheard: readonly Sent[]) => Promise<Answered<Outcome>>,
  wordsOf: (arrived: Arrived<Outcome>) => string,
  /** The same again is another from then on. */
  isOver = false,
): Promise<void> {
  const unheard = await unheardAt(address);
  if (!unheard.length) return;
  const arrived = arrivedOf(unheard, await ask(unheard));
  for (const { wish, id } of unheard) change(keyOf(wish), id, { isHeard: true });
  if (!arrived.length) return;
  told(arrived);
  for (const { wish, id } of arrived) {
    namedHere.add(id);
    if (isOver) bookingIds.taken(wish, id);
  }
  throw new Error(
    `${arrived.map(wordsOf).join(' ').replace(/\.$/, '')}. What stands here now was not sent: press again to send it as well.`,
  );
}
