import { afterEach, expect, test, vi } from 'vitest';
import { post } from './request.ts';
import { settingsRequest } from './settings/parts.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  ['a step of a sign-in', post],
  ['a changed password', settingsRequest],
])('%s that the line swallowed goes again while the server still takes the repeat', async (_, send) => {
  vi.useFakeTimers();
  // The browser's own doesn't follow a made-up clock.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((within) => {
    const late = new AbortController();
    setTimeout(() => late.abort(new DOMException('', 'TimeoutError')), within);
    return late.signal;
  });
  const sent = vi.spyOn(window, 'fetch').mockResolvedValue(Response.json({ isDone: true }));
  sent.mockImplementationOnce(
    (_, options) => new Promise((_, lose) => options!.signal!.addEventListener('abort', () => lose(options!.signal!.reason))),
  );
  const answer = send('/auth/x', { password: 'new' });
  await vi.advanceTimersByTimeAsync(59_000);
  expect(await answer).toEqual({ isDone: true });
  expect(sent).toHaveBeenCalledTimes(2);
});
