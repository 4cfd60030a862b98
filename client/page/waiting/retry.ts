import { waitOrOnline } from '#windows/lost/lost-line.ts';

export { waitOrOnline };

const BUSY = new Set([408, 425, 429, 502, 503, 504]);

/** After these nobody knows whether what was sent was carried out: no answer came, or one that tells of a fault. */
export const isUnsure = (failure: unknown): boolean => mayRetry(failure) || ((failure as { status?: number }).status ?? 0) >= 500;

export const WAITS = [1000, 2000, 5000, 10_000, 30_000] as const;

/** There was no answer at all, or one that says the server was busy or out of reach. */
export function mayRetry(failure: unknown): boolean {
  if (failure instanceof DOMException) return failure.name === 'TimeoutError';
  const { status } = failure as { status?: number };
  return status === undefined ? failure instanceof TypeError : BUSY.has(status);
}

/** Waits for what must not be given up: they grow up to half a minute, and go on. */
export function* waitsWithoutEnd(): Generator<number> {
  yield* WAITS;
  for (;;) yield WAITS.at(-1)!;
}

/**
 * Repeats `work` while it fails in a way that may pass: after waits that grow up to a bound, and at once when the device is
 * online again. Any other failure, and the last one, goes to the caller.
 */
export async function retry<Result>(
  work: () => Promise<Result>,
  { waits = WAITS, signal }: { waits?: Iterable<number>; signal?: AbortSignal } = {},
): Promise<Result> {
  for (const wait of waits) {
    try {
      return await work();
    } catch (failure) {
      if (!mayRetry(failure) || signal?.aborted) throw failure;
    }
    await waitOrOnline(wait, signal);
  }
  return work();
}
