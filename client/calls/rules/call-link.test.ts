import { expect, test } from 'vitest';
import { callReceipts, drainIceCandidates } from './signals.ts';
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
  expect(modes).toEqual(['4 s low', '16 s normal', '56 s low', '80 s normal']);
  expect(encoding).toMatchObject({ maxBitrate: 1_800_000, active: true });

  line = { kilobits: 300, delay: 2 };
  await adaptVideo(peer, normalVideoLimits(), 1_104_000);
  expect([peer.videoMode, encoding.active]).toEqual(['voice', false]);
  line = { kilobits: 900, delay: 0.1 };
  await adaptVideo(peer, normalVideoLimits(), 1_107_999);
  expect(peer.videoMode).toBe('voice');
  await adaptVideo(peer, normalVideoLimits(), 1_108_000);
  expect(peer.videoMode).toBe('normal');

  // Somebody shows their screen after speech alone.
  const senders = peer.getSenders();
  line = { kilobits: 200, delay: 0.1 };
  await adaptVideo(Object.assign(peer, { getSenders: () => [] }), normalVideoLimits(), 1_200_000);
  await adaptVideo(Object.assign(peer, { getSenders: () => senders }), normalVideoLimits(), 1_204_000);
  expect(peer.videoMode).toBe('normal');
});
