import { afterEach, expect, test, vi } from 'vitest';
import { fetchFile } from './fetch-file.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const { setTimeout: inTruth } = globalThis;

/** The clock is made up, and the browser's streams are not: what they tell comes in a turn of its own. */
async function pass(seconds: number): Promise<void> {
  for (let passed = 0; passed < seconds; passed += 5) {
    await vi.advanceTimersByTimeAsync(5000);
    await new Promise((told) => inTruth(told));
  }
}

test('a file takes as long as its line needs, and one that stops coming is asked for a second time beside the first', async () => {
  vi.useFakeTimers();
  /** Sends a byte every 9 seconds, as often as it is told. */
  const slowly =
    (times: number, ends: boolean) =>
    (_: unknown, { signal }: RequestInit) => {
      const body = new ReadableStream<Uint8Array>({
        async start(file) {
          signal!.addEventListener('abort', () => file.error(signal!.reason));
          for (let sent = 0; sent < times; sent += 1) {
            await new Promise((passed) => setTimeout(passed, 9000));
            file.enqueue(new Uint8Array([sent]));
          }
          if (ends) file.close();
        },
      });
      return Promise.resolve(new Response(body));
    };
  const asked = vi.fn(slowly(10, true)).mockImplementationOnce(slowly(1, false));
  vi.stubGlobal('fetch', asked);
  const file = fetchFile('/large');
  await pass(15);
  expect(asked).toHaveBeenCalledTimes(1);
  await pass(120);
  expect([(await file).length, asked.mock.calls.length]).toEqual([10, 2]);
  vi.unstubAllGlobals();
});
