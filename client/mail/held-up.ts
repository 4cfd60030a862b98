// A few lines of markup can keep a browser busy for ever, and the newest mail opens by itself: one such mail would close the mailbox
// for good. So the device knows which mail is being drawn. One that was never finished is shown as its words from then on.
import { recall, remember } from '#page/device/device-storage.ts';

const KEY = 'zunt-mail-drawing';
/** Another window may be drawing the same mail at this moment. */
const STILL_DRAWING_MS = 4000;

/** A page that still counts the time is not held up, whatever has not come by then. */
const DRAWN_WITHIN_MS = 3000;

let drawn = '';

function drawings(): Record<string, number> {
  try {
    return JSON.parse(recall(KEY) ?? '{}') as Record<string, number>;
  } catch {
    return {};
  }
}

export function heldUpThePage(id: string, now = Date.now()): boolean {
  const began = drawings()[id];
  return began !== undefined && id !== drawn && Math.abs(now - began) > STILL_DRAWING_MS;
}

/** From here on the page may come to a standstill over this mail. */
export function beginDrawing(id: string): void {
  endDrawing();
  drawn = id;
  remember(KEY, JSON.stringify({ ...drawings(), [id]: Date.now() }));
  setTimeout(() => endDrawing(id), DRAWN_WITHIN_MS);
}

export function endDrawing(id = drawn): void {
  if (!id || id !== drawn) return;
  drawn = '';
  const { [id]: _, ...others } = drawings();
  remember(KEY, Object.keys(others).length > 0 ? JSON.stringify(others) : undefined);
}

// A page that can still say goodbye was not held up.
addEventListener('pagehide', () => endDrawing());
document.addEventListener('visibilitychange', () => document.hidden && endDrawing());
