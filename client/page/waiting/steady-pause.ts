// Browsers let the timers of a page that nobody looks at run once a minute. What must be noticed in time, such as somebody calling,
// waits with a timer beside the page.

let worker: Worker | undefined;
const waiting = new Map<number, () => void>();
let pauses = 0;

function timer(): Worker | undefined {
  if (worker) return worker;
  try {
    worker = new Worker(new URL('./steady-pause.worker.ts', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data }: MessageEvent<number>) => end(data));
  } catch {
    // The page's own timers remain.
  }
  return worker;
}

function end(pause: number): void {
  waiting.get(pause)?.();
  waiting.delete(pause);
}

/** Waits so many milliseconds, also while the page is hidden. */
export function steadyPause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    pauses += 1;
    const pause = pauses;
    waiting.set(pause, resolve);
    timer()?.postMessage({ pause, milliseconds });
    // Should the timer beside the page be lost, this one ends the pause, however late.
    setTimeout(end, milliseconds + 500, pause);
  });
}
