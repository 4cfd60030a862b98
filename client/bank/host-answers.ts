// Pages around the bank and those that opened it may take something over. One that does not answer in time does not.

const WAIT_MS = 1500;
/** Pages in frames of each other share one thread: what the one around answers at once is heard before this is over, however busy it is. */
const AROUND_MS = 100;

/** Resolves true when `listen` calls back in time; its signal ends it. */
export function answered(
  listen: (taken: () => void, until: { signal: AbortSignal }) => void,
  ask: () => void,
  wait = WAIT_MS,
): Promise<boolean> {
  return new Promise((resolve) => {
    const waiting = new AbortController();
    const end = (isTaken: boolean): void => {
      clearTimeout(late);
      waiting.abort();
      resolve(isTaken);
    };
    const late = setTimeout(() => end(false), wait);
    listen(() => end(true), waiting);
    try {
      ask();
    } catch {
      end(false);
    }
  });
}

export const isFromApp = (data: unknown, type: string): data is { host?: unknown } =>
  !!data && typeof data === 'object' && 'source' in data && data.source === 'zunt-app' && 'type' in data && data.type === type;

/** Asks the page around the bank for something, and resolves true when it says that it has done it. */
export const askHost = (message: object, answer: string): Promise<boolean> =>
  answered(
    (taken, until) => {
      const hear = ({ origin, source, data }: MessageEvent): void => {
        if (origin === location.origin && source === window.parent && isFromApp(data, answer)) taken();
      };
      addEventListener('message', hear, until);
    },
    () => window.parent.postMessage({ source: 'zunt-bank', ...message }, location.origin),
    AROUND_MS,
  );
