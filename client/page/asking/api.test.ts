import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pause } from '../waiting/pause.ts';
import { mayRetry } from '../waiting/retry.ts';
import { ApiError, api, apiRules } from './api.ts';
import { askServer } from './ask-server.ts';

const asked = vi.fn<(path: string, options: { headers: Headers }) => Response>();
const answer = (status: number, body: unknown = ''): void =>
  void asked.mockImplementation(
    () => new Response(status === 204 ? null : typeof body === 'string' ? body : JSON.stringify(body), { status }),
  );

beforeEach(() => {
  const document = { documentElement: { dataset: {} } };
  vi.stubGlobal('window', { document });
  vi.stubGlobal('document', document);
  vi.stubGlobal('location', { search: '' });
  vi.stubGlobal('fetch', async (path: string, options: { headers: Headers }) => asked(path, options));
  apiRules.refused = vi.fn();
  apiRules.setupNeeded = vi.fn();
});
afterEach(() => void vi.useRealTimers());

test.each([
  [{ detail: 'a', error: 'b' }, { message: 'a' }],
  [
    { error: 'b', code: 'BUSY', requestId: 'r1' },
    { message: 'b', code: 'BUSY', requestId: 'r1' },
  ],
  ['', { message: 'Request failed (500)', code: '', requestId: '', payload: {} }],
  ['<h1>Bad gateway</h1>', { message: 'Request failed (500)' }],
])('a refusal with %j fails in its words', async (body, failure) => {
  answer(500, body);
  const failed = await api('/api/x').catch((reason: unknown) => reason);
  expect(failed).toBeInstanceOf(ApiError);
  expect(failed).toMatchObject({ status: 500, ...failure });
});

test('success without JSON is an empty record', async () => {
  answer(204);
  expect(await api('/api/x')).toEqual({});
});

test.each([
  [
    'a body that breaks off',
    new ReadableStream({
      start(stream) {
        stream.enqueue(new TextEncoder().encode('{"messages":['));
        stream.error(new TypeError('network error'));
      },
    }),
    'application/json',
    200,
  ],
  ["the page of a hotel's network", '<h1>Welcome</h1>', 'text/html; charset=utf-8', 200],
  ['the page of a proxy whose server is gone', '<h1>Bad gateway</h1>', 'text/html', 502],
  ['its plain word', 'no healthy upstream', 'text/plain', 503],
  ['its empty answer', null, '', 504],
])('%s is no answer: it fails in words for people, and may be asked for again', async (_, body, type, status) => {
  asked.mockImplementation(() => new Response(body, { status, headers: { 'Content-Type': type } }));
  const failure = await api('/api/x', { method: 'POST' }).catch((reason: unknown) => reason);
  expect(failure).toMatchObject({ message: 'The service could not be reached. Check your connection and try again.' });
  expect(mayRetry(failure)).toBe(true);
});

test('whoever waits for an answer that the line swallowed hears of it, and may ask again; what is large has longer', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  const heard: string[] = [];
  const send = (name: string, body: string | Blob): Promise<unknown> =>
    api('/api/x', { method: 'POST', body }).catch((failure: unknown) => heard.push(`${name} ${mayRetry(failure)}`));
  void send('words', '{}');
  void send('a document', 'x'.repeat(1_000_000));
  void send('a film', new Blob(['x'.repeat(1_000_000)]));
  await vi.advanceTimersByTimeAsync(61_000);
  expect(heard).toEqual(['words true']);
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(heard.toSorted()).toEqual(['a document true', 'a film true', 'words true']);
});

test('what its sender sends again is given up after 10 s without a sign, and a long answer may still take its time', async () => {
  vi.useFakeTimers();
  const body = new ReadableStream({
    async pull(answer) {
      await pause(30_000);
      answer.enqueue(new TextEncoder().encode('{"here":true}'));
      answer.close();
    },
  });
  const answers = [new Promise<Response>(() => {}), new Response(body)];
  vi.stubGlobal('fetch', async () => answers.shift());
  const send = () => askServer('/api/x', { method: 'POST', body: '{}', goesAgain: true }).catch(({ message }: Error) => message);
  const [lost, heard] = [send(), send()];
  await vi.advanceTimersByTimeAsync(10_001);
  expect(await lost).toMatch(/^The service could not be reached/);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await heard).toEqual({ here: true });
});

/** An answer that stops in its middle. */
const half = (): Response => new Response(new ReadableStream({ start: (stream) => stream.enqueue(new TextEncoder().encode('{"he')) }));
test.each<[string, RequestInit | undefined, () => unknown, number]>([
  ['a question', undefined, () => new Promise(() => {}), 2],
  ['a question with half an answer', undefined, half, 2],
  ['a booking', { method: 'POST', body: JSON.stringify({ amount: 5, requestId: 'r1' }) }, half, 2],
  ['a note without a name', { method: 'POST', body: JSON.stringify({ text: '"requestId":"r1"' }) }, () => new Promise(() => {}), 1],
])(
  '%s that the line swallowed goes a second time, beside the first, unless it would be carried out twice',
  async (_, options, first, times) => {
    vi.useFakeTimers();
    const sent: AbortSignal[] = [];
    vi.stubGlobal('fetch', async (_path: string, { signal }: { signal: AbortSignal }) =>
      sent.push(signal) === 1 ? first() : Response.json({ here: true }),
    );
    const answer = api('/api/x', options).catch(() => 'lost');
    await vi.advanceTimersByTimeAsync(11_000);
    expect(sent).toHaveLength(times);
    if (times === 1) return;
    expect(await answer).toEqual({ here: true });
    expect(sent[0]!.aborted).toBe(true);
  },
);

test.each(['TimeoutError', 'AbortError'])('time that is up is told in words for people, where the browser fails with %s', async (name) => {
  asked.mockImplementation(() => {
    throw new DOMException('signal timed out', name);
  });
  const signal = AbortSignal.abort(new DOMException('', 'TimeoutError'));
  const failure = await api('/api/x', { method: 'POST', signal }).catch((reason: unknown) => reason);
  expect(failure).toMatchObject({
    name: 'TimeoutError',
    message: 'The service could not be reached. Check your connection and try again.',
  });
  expect(mayRetry(failure)).toBe(true);
});

test('what is asked for and lost on the line is asked for once more, what is sent is not', async () => {
  vi.useFakeTimers();
  for (const listen of ['addEventListener', 'removeEventListener']) vi.stubGlobal(listen, vi.fn());
  asked.mockClear();
  asked.mockImplementation(() => {
    if (asked.mock.calls.length % 2) throw new TypeError('Failed to fetch');
    return Response.json({ here: true });
  });
  const read = api('/api/x');
  await vi.runAllTimersAsync();
  expect(await read).toEqual({ here: true });
  await expect(api('/api/x', { method: 'POST' })).rejects.toThrow();
  expect(asked).toHaveBeenCalledTimes(3);
});

test.each([200, 409])('a person without a mailbox is led to the set-up, at status %i too', async (status) => {
  vi.useFakeTimers();
  answer(status, { code: 'ZUVEDIZUZ_SETUP' });
  await expect(api('/api/x')).rejects.toMatchObject({
    message: 'Activate your own email address in the Vadozud Evereravo first.',
    code: 'ZUVEDIZUZ_SETUP',
    status,
  });
  expect(apiRules.setupNeeded).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(apiRules.setupNeeded).toHaveBeenCalledOnce();
});

test('a refused person is told of with the time of sending', async () => {
  vi.useFakeTimers();
  vi.advanceTimersByTime(5000);
  answer(401);
  const failed = api('/api/x');
  vi.advanceTimersByTime(4000);
  await expect(failed).rejects.toMatchObject({ status: 401 });
  expect(apiRules.refused).toHaveBeenCalledExactlyOnceWith(5000, 'Secure user sign-in required');
});

test("the administration's address book speaks for the administrator, and a caller's content type holds", async () => {
  answer(200, {});
  await api('/api/x', { headers: { 'content-type': 'application/zip' } });
  vi.stubGlobal('location', { search: '?embed=contacts&as=admin' });
  await api('/api/x');
  expect(asked.mock.calls.map(([, { headers }]) => [headers.get('Content-Type'), headers.get('X-Zunt-Session')]).slice(-2)).toEqual([
    ['application/zip', null],
    ['application/json', 'admin'],
  ]);
});
