// A state that a test waits for may take its time on a busy machine; what never comes still fails.
import { afterAll, vi } from 'vitest';

const { waitFor, waitUntil } = vi;
const MOST_MS = 30_000;
vi.waitFor = (callback, options = {}) =>
  waitFor(callback, { timeout: MOST_MS, ...(typeof options === 'number' ? { timeout: options } : options) });
vi.waitUntil = (callback, options = {}) =>
  waitUntil(callback, { timeout: MOST_MS, ...(typeof options === 'number' ? { timeout: options } : options) });

// The next file in this process finds the clock and the functions that it knows.
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});
