// The bookings without an answer as this device keeps them, for all its windows and for the pages after them.
import { recall, recallForTab, remember, rememberedKeys, rememberForTab } from '../device/device-storage.ts';
import { ANSWERS_KEPT_MS } from '../rules/request-life.ts';

/** Each lies by itself, under its request id: windows that write at the same moment would leave out each other's of one list. */
const KEY = 'zunt-unanswered-booking:';
/** What the device has no room for. Pages of the release before, which may still be open, keep all of theirs in such a list there. */
const LIST = 'zunt-unanswered-bookings';
/** By request id, when its answer was heard. */
const ANSWERED = 'zunt-answered-booking:';
/** No window is so late with what it notes. */
const LATE_MS = 24 * 3600_000;

export interface Unanswered {
  id: string;
  /** When it was sent last. */
  at: number;
  /** Its page has given up, or has ended. */
  isLost?: boolean;
  /** The server was asked what became of it, before something else was sent. */
  isHeard?: boolean;
  /** When a page said last that it had been carried out. */
  toldAt?: number;
}

interface DeviceBookings {
  /** Those of all windows, by what was sent and by whom. */
  all(): Map<string, Unanswered>;
  /** Keeps one as it stands now. */
  keep(key: string, unanswered: Unanswered): void;
  /**
   * Its answer was heard. A busy window may put it back that notes something of it late, also when this page has ended: that counts for
   * nothing. Sent again since then, it counts.
   */
  end(key: string, id: string): void;
}

const listed = (kept: string | null): [string, Unanswered][] => JSON.parse(kept ?? '[]');

/** A list in which this one stands as it is now. */
function listWith(kept: string | null, key: string, unanswered?: Unanswered): string | undefined {
  const others = listed(kept).filter(([other]) => other !== key);
  const all = unanswered ? [...others, [key, unanswered]] : others;
  return all.length ? JSON.stringify(all) : undefined;
}

/** Where pages of earlier releases keep it. */
function forgetEarlier(key: string): void {
  remember(KEY + key, undefined);
  remember(LIST, listWith(recall(LIST), key));
}

export function deviceBookings(): DeviceBookings {
  const isOpen = ([, { id, at }]: [string, Unanswered]): boolean =>
    at > Math.max(Number(recall(ANSWERED + id)), Date.now() - ANSWERS_KEPT_MS);
  // These count for nothing any more.
  for (const name of [LIST, ...rememberedKeys(KEY)]) if (!listed(recall(name)).some(isOpen)) remember(name, undefined);
  for (const name of rememberedKeys(ANSWERED)) if (Number(recall(name)) < Date.now() - LATE_MS) remember(name, undefined);
  return {
    all() {
      const kept = [recall(LIST), ...rememberedKeys(KEY).map(recall), recallForTab(LIST)].flatMap(listed);
      // Of the same that was sent anew, the last one.
      return new Map(kept.filter(isOpen).sort(([, one], [, other]) => one.at - other.at));
    },
    keep(key, unanswered) {
      const text = listWith(null, key, unanswered);
      remember(KEY + unanswered.id, text);
      const isKept = recall(KEY + unanswered.id) === text;
      if (isKept) forgetEarlier(key);
      // A device without room has some for the tab, which may be loaded again.
      rememberForTab(LIST, listWith(recallForTab(LIST), key, isKept ? undefined : unanswered));
    },
    end(key, id) {
      remember(KEY + id, undefined);
      remember(ANSWERED + id, String(Date.now()));
      forgetEarlier(key);
      rememberForTab(LIST, listWith(recallForTab(LIST), key));
    },
  };
}
