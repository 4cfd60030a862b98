// The bookings without an answer as this device keeps them, for all its windows and for the pages after them.
import { recall, recallForTab, remember, rememberedKeys, rememberForTab } from './device-storage.ts';
import { ANSWERS_KEPT_MS } from './rules/request-life.ts';

/** Each lies by itself: windows that write at the same moment would leave out each other's of one list. */
const KEY = 'zunt-unanswered-booking:';
/** What the device has no room for. Pages of the release before, which may still be open, keep all of theirs in such a list there. */
const LIST = 'zunt-unanswered-bookings';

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
  /** Keeps one as it stands now, or no longer. */
  keep(key: string, unanswered?: Unanswered): void;
  /** Its answer was heard here. Another window that writes at the same moment may put it back, which then counts for nothing. */
  end(id: string): void;
}

const listed = (kept: string | null): [string, Unanswered][] => JSON.parse(kept ?? '[]');

/** A list in which this one stands as it is now. */
function listWith(kept: string | null, key: string, unanswered?: Unanswered): string | undefined {
  const others = listed(kept).filter(([other]) => other !== key);
  const all = unanswered ? [...others, [key, unanswered]] : others;
  return all.length ? JSON.stringify(all) : undefined;
}

export function deviceBookings(): DeviceBookings {
  const ended = new Set<string>();
  const isOpen = ([, { id, at }]: [string, Unanswered]): boolean => !ended.has(id) && at > Date.now() - ANSWERS_KEPT_MS;
  // The server knows nothing of these any more.
  for (const name of [LIST, ...rememberedKeys(KEY)]) if (!listed(recall(name)).some(isOpen)) remember(name, undefined);
  addEventListener('storage', ({ key }) => {
    if (key?.startsWith(KEY) && listed(recall(key)).some(([, { id }]) => ended.has(id))) remember(key, undefined);
  });
  return {
    all: () => new Map([recall(LIST), ...rememberedKeys(KEY).map(recall), recallForTab(LIST)].flatMap(listed).filter(isOpen)),
    keep(key, unanswered) {
      const text = listWith(null, key, unanswered);
      remember(KEY + key, text);
      const isKept = recall(KEY + key) === (text ?? null);
      if (isKept) remember(LIST, listWith(recall(LIST), key));
      // A device without room has some for the tab, which may be loaded again.
      rememberForTab(LIST, listWith(recallForTab(LIST), key, isKept ? undefined : unanswered));
    },
    end: (id) => void ended.add(id),
  };
}
