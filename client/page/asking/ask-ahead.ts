// Answers that were asked for while this page's script was still on its way; the bootstrap asks for them.
import { recall, remember } from '../device/device-storage.ts';
import { ASKED_FIRST_KEY, isAskedAhead, withAskedFirst } from '../rules/asked-first.ts';

declare global {
  interface Window {
    /** By their addresses. Absent on pages that ask for nothing ahead. */
    zuntAskedAhead?: Map<string, Promise<Response>>;
  }
}

/** After this, or once somebody has pressed anything, a page asks for what that person wants. */
const FIRST_MS = 10_000;

const first = new Set<string>();
let isFirst = true;

function noteFirst(path: string): void {
  if (first.size === 0) for (const turn of ['pointerdown', 'keydown']) addEventListener(turn, () => (isFirst = false), { capture: true });
  if (!isFirst || performance.now() > FIRST_MS || first.has(path) || !isAskedAhead(path)) return;
  first.add(path);
  const kept = recall(ASKED_FIRST_KEY);
  const now = withAskedFirst(kept, new URLSearchParams(location.search), first);
  if (now !== kept) remember(ASKED_FIRST_KEY, now);
}

const LAPSE_MS = 3000;
/** The page has started: whoever asks for something from now on wants it as it is then. */
export function letAheadLapse(): void {
  const lapse = (): void => window.zuntAskedAhead?.clear();
  setTimeout(lapse, LAPSE_MS);
  for (const turn of ['pointerdown', 'keydown']) addEventListener(turn, lapse, { capture: true, once: true });
}

/** The answer that is on its way already, once. */
export function takeAhead(path: string): Promise<Response> | undefined {
  const ahead = window.zuntAskedAhead;
  if (!ahead) return undefined;
  noteFirst(path);
  const answer = ahead.get(path);
  ahead.delete(path);
  // Whoever was not known then may be by now.
  return answer?.then((response) => {
    if (response.status === 401) ahead.clear();
    return response;
  });
}
