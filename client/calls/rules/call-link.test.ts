import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { callReceipts, drainIceCandidates } from './signals.ts';
import { type OutboxRow, type RowStorage, textOutbox } from './text-outbox.ts';
import { callTextKey, transmit } from './transmit.ts';
import { type AdaptedPeer, adaptVideo, normalVideoLimits, type VideoMode, videoMode } from './video-quality.ts';

const refused = (status: number) => Object.assign(new Error(`refused ${status}`), { status });
const lost = () => new TypeError('lost');

test('a signal is acknowledged once it was handled, and 40 at a time', async () => {
  const receipts = callReceipts();
  expect(receipts.query()).toBe('&delivery=ack&ack=');
  const signals = Array.from({ length: 45 }, (_, id) => ({ id: id + 1 }));
  const handled: number[] = [];
  let isBroken = true;
  const handle = async ({ id }: { id: number }) => {
    handled.push(id);
    if (id === 1 && isBroken) throw new Error('not yet');
  };
  await receipts.receive(signals, handle);
  expect(receipts.query()).toBe(`&delivery=ack&ack=${signals.slice(1, 41).map(({ id }) => id)}`);
  isBroken = false;
  await receipts.receive([{ id: 1 }, { id: 45 }], handle);
  expect([handled.slice(45), receipts.query()]).toEqual([[1], '&delivery=ack&ack=45,1']);
});

test('candidates that came early are applied in order, without outdated ones', async () => {
  const applied: number[] = [];
  const connection = {
    async addIceCandidate(candidate: number) {
      if (candidate === 2) throw Object.assign(new Error(), { name: 'OperationError' });
      if (candidate === 4) throw new TypeError('broken');
      applied.push(candidate);
    },
  };
  const waiting = [1, 2, 3, 4, 5];
  await expect(drainIceCandidates(connection, waiting)).rejects.toThrow('broken');
  expect([applied, waiting]).toEqual([
    [1, 3],
    [4, 5],
  ]);
});

test('a send is tried six times with one id, and not after the call', async () => {
  const ids = new Set<string>();
  const waits: number[] = [];
  const wait = async (milliseconds: number) => void waits.push(milliseconds);
  const fails = (failure: Error) => async (id: string) => {
    ids.add(id);
    throw failure;
  };
  await expect(transmit(fails(lost()), () => true, { wait, random: () => 0 })).rejects.toThrow('lost');
  expect([waits, ids.size]).toEqual([[350, 700, 1400, 2800, 5000], 1]);
  await expect(transmit(fails(refused(404)), () => true, { wait })).rejects.toThrow('refused 404');
  expect(waits).toHaveLength(5);
  await expect(transmit(fails(lost()), () => waits.length < 6, { wait })).rejects.toMatchObject({
    message: 'Conversation closed',
    status: 410,
  });

  const line = { chatRetry: { participantId: 'p', text: 'Hello', id: 'first' } };
  expect([callTextKey(line, 'p', 'Hello'), callTextKey(line, 'p', 'Hello!') === 'first']).toEqual(['first', false]);
});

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

test.each<[Parameters<typeof videoMode>, VideoMode]>([
  [[104, 0.1], 'voice'],
  [[105, 0.1], 'low'],
  [[0, 0.7], 'low'],
  [[0, 1.8], 'low'],
  [[0, 0.1, 'normal', 0.18], 'voice'],
  [[150, 0.1, 'voice'], 'voice'],
  [[150, 0.1, 'low'], 'low'],
  [[600, 0.4, 'low', 0.03], 'low'],
  [[600, 0.4, 'normal', 0.03], 'normal'],
  [[0, 0.1, 'low', 0.025], 'normal'],
])('a line of %j bears %s', (line, mode) => expect(videoMode(...line)).toBe(mode));

test('a held back sender is given more once its line was calm, and longer waits after a failed try', async () => {
  const encoding: Record<string, unknown> = {};
  let line = { kilobits: 300, delay: 0.1 };
  const peer: AdaptedPeer = {
    connectionState: 'connected',
    getSenders: () => [{ track: { kind: 'video' }, getParameters: () => ({ encodings: [encoding] }), setParameters: async () => {} }],
    getStats: async () => [
      {
        id: 'a',
        type: 'candidate-pair',
        state: 'succeeded',
        nominated: true,
        availableOutgoingBitrate: line.kilobits * 1000,
        currentRoundTripTime: line.delay,
      },
    ],
  };
  const modes: string[] = [];
  for (let second = 0; second <= 100; second += 4) {
    const before = peer.videoMode;
    await adaptVideo(peer, normalVideoLimits(), 1_000_000 + second * 1000);
    if (peer.videoMode !== before) modes.push(`${second} s ${peer.videoMode}`);
  }
  expect(modes).toEqual(['0 s low', '12 s normal', '52 s low', '76 s normal']);
  expect(encoding).toMatchObject({ maxBitrate: 1_800_000, active: true });

  line = { kilobits: 300, delay: 2 };
  await adaptVideo(peer, normalVideoLimits(), 1_104_000);
  expect([peer.videoMode, encoding.active]).toEqual(['voice', false]);
  line = { kilobits: 900, delay: 0.1 };
  await adaptVideo(peer, normalVideoLimits(), 1_107_999);
  expect(peer.videoMode).toBe('voice');
  await adaptVideo(peer, normalVideoLimits(), 1_108_000);
  expect(peer.videoMode).toBe('normal');
});
