import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../asking/api.ts';
import { askServer } from '../asking/ask-server.ts';
import { onFirstUse, whileMeant } from '../waiting/on-first-use.ts';
import { retry } from '../waiting/retry.ts';
import { requestIds } from './request-ids.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const busyServer = new ApiError(503, {});

test('a body keeps its request id until it was taken', () => {
  let next = 0;
  const ids = requestIds(() => `id${++next}`);
  const booking = { amount: 100 };
  expect([ids.of(booking), ids.of({ amount: 100 }), ids.of({ amount: 200 })]).toEqual(['id1', 'id1', 'id2']);
  ids.taken(booking);
  expect(ids.of(booking)).toBe('id3');
});

test('retry waits longer each time, and not at all once the device is online again', async () => {
  const work = vi.fn().mockRejectedValueOnce(new TypeError('no answer')).mockRejectedValueOnce(busyServer).mockResolvedValue('done');
  const result = retry(work, { waits: [1000, 5000] });
  await vi.advanceTimersByTimeAsync(999);
  expect(work).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(work).toHaveBeenCalledTimes(2);
  window.dispatchEvent(new Event('online'));
  expect(await result).toBe('done');
});

test.each([
  ['a refusal', new ApiError(403, { error: 'No.' }), 1],
  ['a server that stays busy', busyServer, 3],
])('retry hands on %s', async (_, failure, calls) => {
  const work = vi.fn().mockRejectedValue(failure);
  const result = retry(work, { waits: [10, 10] }).catch((reason: unknown) => reason);
  await vi.runAllTimersAsync();
  expect(await result).toBe(failure);
  expect(work).toHaveBeenCalledTimes(calls);
});

test('a module comes although its sheet was lost at first, and does what was asked meanwhile in order', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('Unable to preload CSS')).mockResolvedValue('module');
  const module = onFirstUse(load);
  const done: string[] = [];
  void module().then(() => done.push('first'));
  void module().then(() => done.push('second'));
  await vi.runAllTimersAsync();
  expect([done, load.mock.calls.length]).toEqual([['first', 'second'], 2]);
});

test('a microphone whose script comes a minute after the press stays off', async () => {
  const opens = vi.fn();
  const late = new Promise((resolve) => setTimeout(resolve, 60_000));
  const pressed = whileMeant(late).then(opens, ({ message }: Error) => message);
  await vi.runAllTimersAsync();
  expect([await pressed, opens.mock.calls.length]).toEqual(['It came too late', 0]);
});

test('a page that waits for its person asks nothing of the next one’s, and once what it would have asked all night', async () => {
  const fetched = vi.fn(async (_path: string) => Response.json({ of: 'Marta' }));
  vi.stubGlobal('fetch', fetched);
  const { dataset } = document.documentElement;
  dataset.covered = '';
  const answers = Promise.all([askServer('/api/money'), askServer('/api/money')]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fetched).not.toHaveBeenCalled();
  delete dataset.covered;
  await vi.advanceTimersByTimeAsync(1000);
  expect(await answers).toEqual([{ of: 'Marta' }, { of: 'Marta' }]);
  expect(fetched).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
