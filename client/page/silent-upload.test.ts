import { afterEach, expect, test, vi } from 'vitest';
import { endWhenSilent } from './silent-upload.ts';

afterEach(() => void vi.useRealTimers());

test('an upload is lost once nothing has gone or come for two minutes, however long it takes', async () => {
  vi.useFakeTimers();
  const request = Object.assign(new EventTarget(), { upload: new EventTarget(), abort: vi.fn() });
  const lost = vi.fn();
  endWhenSilent(request as unknown as XMLHttpRequest, lost);
  for (const way of [request.upload, request.upload, request]) {
    await vi.advanceTimersByTimeAsync(119_000);
    way.dispatchEvent(new Event('progress'));
  }
  await vi.advanceTimersByTimeAsync(119_000);
  expect([lost, request.abort].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  await vi.advanceTimersByTimeAsync(1000);
  expect([lost, request.abort].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
