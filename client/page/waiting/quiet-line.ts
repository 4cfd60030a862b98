import { pause } from './pause.ts';

const QUIET_MS = 600;

/**
 * Waits until the page is there and nothing more has come over the line for a moment. What nobody waits for must not slow down what
 * somebody does.
 */
export async function quietLine(): Promise<void> {
  if (document.readyState !== 'complete') await new Promise((loaded) => addEventListener('load', loaded, { once: true }));
  for (;;) {
    const last = performance.getEntriesByType('resource').at(-1) as PerformanceResourceTiming | undefined;
    const quietFor = performance.now() - (last?.responseEnd ?? 0);
    if (quietFor >= QUIET_MS) return;
    await pause(QUIET_MS - quietFor);
  }
}
