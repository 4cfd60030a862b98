// Pages around the bank and those that opened it may take something over. One that does not answer in time does not.

const WAIT_MS = 1500;

/** Resolves true when `isAnswer` says so of a message in time. */
export function answered(
  from: EventTarget,
  isAnswer: (message: MessageEvent) => boolean,
  ask: () => void,
  wait = WAIT_MS,
): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (isTaken: boolean): void => {
      clearTimeout(late);
      from.removeEventListener('message', hear);
      resolve(isTaken);
    };
    const hear = (event: Event): void => void (isAnswer(event as MessageEvent) && end(true));
    const late = setTimeout(() => end(false), wait);
    from.addEventListener('message', hear);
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
export const askHost = (message: object, answer: string, wait?: number): Promise<boolean> =>
  answered(
    window,
    ({ origin, source, data }) => origin === location.origin && source === window.parent && isFromApp(data, answer),
    () => window.parent.postMessage({ source: 'zunt-bank', ...message }, location.origin),
    wait,
  );
