// How long whoever asks for something waits for a line that may be gone.

/** What the line has swallowed gets no answer, however long somebody waits. */
export const HEARD_WITHIN = 10_000;

/** Waits so many milliseconds, or until the device is online again. */
export function waitOrOnline(wait: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = (): void => {
      clearTimeout(timer);
      removeEventListener('online', done);
      signal?.removeEventListener('abort', aborted);
    };
    const done = (): void => {
      stop();
      resolve();
    };
    const aborted = (): void => {
      stop();
      reject(signal?.reason);
    };
    const timer = setTimeout(done, wait);
    addEventListener('online', done);
    signal?.addEventListener('abort', aborted);
    if (signal?.aborted) aborted();
  });
}
