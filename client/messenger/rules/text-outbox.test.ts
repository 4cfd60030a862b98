import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type OutboxRow, type RowStorage, textOutbox } from './text-outbox.ts';

const refused = (status: number) => Object.assign(new Error(`refused ${status}`), { status });
const lost = () => new TypeError('lost');

function memoryStorage(): RowStorage {
  const kept = new Map<string, string>();
  return {
    get length() {
      return kept.size;
    },
    key: (index) => [...kept.keys()][index] ?? null,
    getItem: (key) => kept.get(key) ?? null,
    setItem: (key, value) => void kept.set(key, value),
    removeItem: (key) => void kept.delete(key),
  };
}

interface Text {
  body: string;
}
/** An outbox whose line is played by `answers`, one after the other; afterwards everything arrives. */
function playedOutbox({ storage = memoryStorage() as RowStorage | undefined, answers = [] as (Error | object)[] } = {}) {
  const played = { owner: 'anna', isOnline: true, sent: [] as [string, string][], answers };
  const outbox = textOutbox<Text>({
    storage,
    owner: () => played.owner,
    online: () => played.isOnline,
    changed: () => {},
    random: () => 0,
    async send({ body }, id) {
      played.sent.push([body, id]);
      const answer = played.answers.shift() ?? { message: { id: 'stored' } };
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
  return { outbox, played };
}
const errors = (rows: OutboxRow<Text>[]) => rows.map(({ message, error }) => [message.body, error]);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('texts arrive in order and once, over a line that loses answers, and after a reload', async () => {
  const storage = memoryStorage();
  const { outbox, played } = playedOutbox({ storage, answers: [lost(), {}, refused(401), refused(503), lost(), lost(), lost()] });
  for (const body of ['one', 'two', 'three']) await outbox.enqueue({ body });
  const tries: number[] = [];
  let at = 0;
  for (let count = played.sent.length; tries.length < 6; at += 100) {
    await vi.advanceTimersByTimeAsync(100);
    if (played.sent.length > count) tries.push(at + 100);
    count = played.sent.length;
  }
  expect(tries.map((time, index) => time - (tries[index - 1] ?? 0))).toEqual([1000, 2000, 4000, 8000, 16_000, 32_000]);
  expect(new Set(played.sent.map(([, id]) => id)).size).toBe(1);

  const after = playedOutbox({ storage });
  await after.outbox.flush();
  await vi.advanceTimersByTimeAsync(0);
  expect(after.played.sent.map(([body]) => body)).toEqual(['one', 'two', 'three']);
  expect(after.played.sent[0]).toEqual(played.sent[0]);
  expect(after.outbox.items()).toEqual([]);
});

test('a refused text waits for its writer and holds back nobody', async () => {
  const { outbox, played } = playedOutbox({ answers: [refused(403)] });
  await outbox.enqueue({ body: 'one' });
  await outbox.enqueue({ body: 'two' });
  await vi.advanceTimersByTimeAsync(10);
  expect(errors(outbox.items())).toEqual([['one', 'refused 403']]);
  outbox.retry(outbox.items()[0]!);
  await vi.advanceTimersByTimeAsync(10);
  expect([outbox.items(), played.sent.map(([body]) => body)]).toEqual([[], ['one', 'two', 'one']]);
  expect(played.sent[2]![1]).toBe(played.sent[0]![1]);
});

test('nothing is sent for somebody else, and a full outbox says so', async () => {
  const { outbox, played } = playedOutbox();
  played.isOnline = false;
  for (let number = 0; number < 100; number += 1) await outbox.enqueue({ body: String(number) });
  await expect(outbox.enqueue({ body: 'one more' })).rejects.toThrow('The outbox is full. Reconnect to send the queued messages.');
  played.owner = 'jonas';
  played.isOnline = true;
  await outbox.flush();
  expect([played.sent, outbox.items()]).toEqual([[], []]);
  played.owner = '';
  await expect(outbox.enqueue({ body: 'nobody' })).rejects.toThrow('Open your mailbox to send this message.');
  played.owner = 'anna';
  await outbox.flush();
  expect(played.sent.map(([body]) => body)).toEqual(Array.from({ length: 100 }, (_, number) => String(number)));
});

test('without storage a text is sent at once, with one id until it arrives', async () => {
  const closed: RowStorage = {
    ...memoryStorage(),
    setItem() {
      throw Object.assign(new Error(), { name: 'SecurityError' });
    },
  };
  const { outbox, played } = playedOutbox({ storage: closed, answers: [lost(), {}] });
  await expect(outbox.enqueue({ body: 'one' })).rejects.toThrow('lost');
  await expect(outbox.enqueue({ body: 'one' })).rejects.toThrow('Waiting for a delivery acknowledgement.');
  await outbox.enqueue({ body: 'one' });
  await outbox.enqueue({ body: 'one' });
  const [first, second, third, fourth] = played.sent.map(([, id]) => id);
  expect([second, third, fourth === first]).toEqual([first, first, false]);
  played.isOnline = false;
  await expect(outbox.enqueue({ body: 'two' })).rejects.toThrow('Reconnect to send this draft.');
});
