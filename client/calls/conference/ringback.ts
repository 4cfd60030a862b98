// Rings while somebody waits alone in a room, for a minute at most.
import { services } from '#page/services.ts';

const LONGEST_MS = 60_000;

let isWanted = false;
let stop: (() => void) | undefined;
let ending: ReturnType<typeof setTimeout> | undefined;

export async function startConferenceRingback(): Promise<void> {
  stopConferenceRingback();
  isWanted = true;
  ending = setTimeout(stopConferenceRingback, LONGEST_MS);
  const tones = await services.loadCallTones?.().catch(() => undefined);
  if (isWanted && !stop) stop = tones?.ring(undefined, { ringback: true });
}

export function stopConferenceRingback(): void {
  isWanted = false;
  stop?.();
  stop = undefined;
  clearTimeout(ending);
}
