import { unfinished } from '#windows/closing/unfinished.ts';

/** Holds the window's close while a save, send or upload runs, and lets it go on success and failure. */
export async function busy<Result>(work: () => Promise<Result>): Promise<Result> {
  const end = window.zuntWindowClose?.begin();
  try {
    const result = await work();
    end?.();
    return result;
  } catch (failure) {
    end?.(true);
    throw failure;
  }
}

/** The same for many files or records that go one after the other: whoever leaves or reloads the page waits for them, or is asked. */
export async function busyToTheEnd<Result>(work: () => Promise<Result>): Promise<Result> {
  const running = busy(work);
  const ended = unfinished({ finish: () => running, isAtRisk: () => true });
  return running.finally(ended);
}
