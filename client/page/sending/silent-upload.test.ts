import { afterEach, expect, test, vi } from 'vitest';
import { endWhenSilent } from './silent-upload.ts';

afterEach(() => void vi.useRealTimers());

/** A request that browsers know, and what hears that it is lost. */
function begin(size?: number) {
  const request = Object.assign(new EventTarget(), { upload: new EventTarget(), abort: () => request.dispatchEvent(new Event('loadend')) });
  const lost = vi.fn();
  endWhenSilent(request as unknown as XMLHttpRequest, lost, size);
  return { request, lost };
}

test.each([
  ['two minutes', undefined, 120_000],
  ['20 s, where it is small,', 20_000, 20_000],
])('an upload is lost once nothing has gone or come for %s however long it takes', async (_, size, silence) => {
  vi.useFakeTimers();
  const { request, lost } = begin(size);
  for (const way of [request.upload, request.upload, request]) {
    await vi.advanceTimersByTimeAsync(silence - 1000);
    way.dispatchEvent(new Event('progress'));
  }
  await vi.advanceTimersByTimeAsync(silence - 1000);
  expect(lost).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(lost).toHaveBeenCalledOnce();
});

test('an upload waits on while answers to others come, which share its line', async () => {
  vi.useFakeTimers();
  const [{ lost }, { request: other }] = [begin(), begin()];
  await vi.advanceTimersByTimeAsync(119_000);
  for (const end of ['progress', 'loadend']) other.dispatchEvent(new Event(end));
  await vi.advanceTimersByTimeAsync(119_000);
  expect(lost).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(lost).toHaveBeenCalledOnce();
});

test('an upload is lost at once where the browser gives it up, of which some tell nothing but the end', () => {
  const { request, lost } = begin();
  request.dispatchEvent(new Event('loadend'));
  expect(lost).toHaveBeenCalledOnce();
});
