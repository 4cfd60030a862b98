// How this page came: because its person accepted or began the call on this device a moment ago, or because the page was loaded again.
import { takeAnsweredCall } from '#page/device/answered-calls.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';

const STAY_KEY = 'zunt-call-resume';
const ARRIVAL_KEY = 'zunt-call-arrived';
/** A slow device needs a while; whoever opens the call's link later in this tab is asked again. */
const LONGEST_MS = 30_000;

/** What goes on after the page was loaded again in the midst of a call. */
interface Stay {
  token: string;
  at: number;
  name: string;
  video: boolean;
  audio: boolean;
  /** Somebody else was there. */
  hasMet: boolean;
}

interface Arrival {
  /** Its person is in the call at once, if its address says so. */
  isAnswered: boolean;
  /** It was loaded again before they were in. */
  isAnsweredAgain: boolean;
  stay?: Stay;
}

/** Asked once: it is used up by that. */
export function arrivalAt(token: string): Arrival {
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  const isAgain = (last: { token: string; at: number } | null): boolean =>
    last?.token === token && visit?.type === 'reload' && Date.now() - last.at < LONGEST_MS;
  const taken = <Kept>(key: string): Kept | null => {
    const kept = JSON.parse(recallForTab(key) ?? 'null') as Kept | null;
    rememberForTab(key, undefined);
    return kept;
  };
  const stay = taken<Stay>(STAY_KEY);
  const isAnsweredAgain = isAgain(taken(ARRIVAL_KEY));
  return { isAnswered: takeAnsweredCall(token) || isAnsweredAgain, isAnsweredAgain, stay: stay && isAgain(stay) ? stay : undefined };
}

/** Back is no reload. */
export function forgetArrival(): void {
  for (const key of [STAY_KEY, ARRIVAL_KEY]) rememberForTab(key, undefined);
}

export const rememberStay = (stay: Stay): void => rememberForTab(STAY_KEY, JSON.stringify(stay));

/** For a page that ends while it still rings, or waits for the camera. */
export const rememberArrival = (token: string): void => rememberForTab(ARRIVAL_KEY, JSON.stringify({ token, at: Date.now() }));
