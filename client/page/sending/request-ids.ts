// What must happen once goes out under one request id, however often it is sent: the server carries a repeated one out once and gives its
// first answer again. What moves money or units takes `bookingIds`, which outlast the page.
import { ApiError } from '../asking/ask-server.ts';
import { newId } from '../rules/new-id.ts';
import { heardWithin } from '../rules/patience.ts';
import { isUnsure, mayRetry, retry } from '../waiting/retry.ts';
import { busy } from './busy.ts';

interface RequestIds {
  /** The id of this wish. Another wish has another one, and so has the same one after it was taken. */
  of(wish: unknown): string;
  /** Its answer was heard: who wishes the same again means another. With its `id`, one that was sent since then stays. */
  taken(wish: unknown, id?: string): void;
  /** It failed for now. What was refused at once was not carried out. */
  failed?(wish: unknown, isRefused: boolean): void;
}

/** The ids of this page. */
export function requestIds(makeId = newId): RequestIds {
  const waiting = new Map<string, string>();
  const key = (wish: unknown): string => (typeof wish === 'string' ? wish : JSON.stringify(wish));
  return {
    of(wish) {
      const text = key(wish);
      const id = waiting.get(text) ?? makeId();
      waiting.set(text, id);
      return id;
    },
    taken(wish, id) {
      if (!id || waiting.get(key(wish)) === id) waiting.delete(key(wish));
    },
  };
}

/** Said of money and units, which may have arrived: only this device knows that the same again is the same one. */
export const TRY_HERE =
  'The service could not be reached. Check your connection and try again here. From another device it could go twice.';

/** After that the person hears of it, and has what they wrote. */
export const AGAIN_AFTER = [700, 2000];

/** For what may go again: what the line has swallowed gets no answer, however long somebody waits. What is large says its `size`. */
export const soonHeard = (size = 0): AbortSignal => AbortSignal.timeout(heardWithin(size));

/** Sends what may arrive twice, since it says how something is to be: a setting, or that it is to go. Holds the window's close meanwhile. */
export const sendUntilHeard = <Answer>(send: () => Promise<Answer>, waits: Iterable<number> = AGAIN_AFTER): Promise<Answer> =>
  busy(() => retry(send, { waits }));

/**
 * Sends what must happen once. Where the answer is lost it asks again and hears the first one; pressed again after a failure it is still
 * the same. The window's close is held meanwhile. `wish` is whatever tells it from others: what is sent, and where to.
 */
export async function sendOnce<Answer>(
  ids: RequestIds,
  wish: unknown,
  send: (requestId: string) => Promise<Answer>,
  /** Longer ones for what takes long itself. */
  waits?: readonly number[],
): Promise<Answer> {
  const id = ids.of(wish);
  let tries = 0;
  const trySending = (): Promise<Answer> => {
    tries += 1;
    return send(id);
  };
  try {
    const answer = await sendUntilHeard(trySending, waits);
    ids.taken(wish, id);
    return answer;
  } catch (failure) {
    // Refused at a later try, such as by a session that has ended, it may have been carried out at the first.
    ids.failed?.(wish, tries === 1 && !isUnsure(failure));
    const isUnheard = mayRetry(failure) && !(failure instanceof ApiError);
    throw ids.failed && isUnheard ? new TypeError(TRY_HERE, { cause: failure }) : failure;
  }
}
