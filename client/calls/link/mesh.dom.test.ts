import { afterEach, expect, test } from 'vitest';
import type { ReceivedSignal } from '../rules/signals.ts';
import { joinMesh, type Mesh } from './mesh.ts';
import { sendTrack } from './send-track.ts';

/** A room's server without a network: whoever asks is answered as soon as there is something new. */
function room() {
  const queues = new Map<string, ReceivedSignal[]>();
  const meshes: Mesh[] = [];
  let ids = 0;
  const roster = () => [...queues.keys()].map((id) => ({ id, name: id }));
  afterEach(() => {
    for (const mesh of meshes) mesh.end();
  });
  function enter(id: string, stream = new MediaStream()): { mesh: Mesh; stream: MediaStream; seen: Map<string, MediaStream> } {
    const queue: ReceivedSignal[] = [];
    queues.set(id, queue);
    const seen = new Map<string, MediaStream>();
    const nothing = (): void => {};
    const mesh = joinMesh(id, {
      iceServers: [],
      sent: () => stream,
      async poll(receipts) {
        const handled = new Set(receipts.split('ack=')[1]!.split(','));
        queue.splice(0, queue.length, ...queue.filter((signal) => !handled.has(String(signal.id))));
        for (let waited = 0; queue.length === 0 && waited < 20; waited += 1) await new Promise((resolve) => setTimeout(resolve, 20));
        return { participants: roster(), signals: [...queue] };
      },
      async send({ participantId, to, type, payload }) {
        ids += 1;
        queues.get(to)?.push({ id: ids, from: participantId, type, payload: structuredClone(payload) });
      },
      show: (participant, received) => void seen.set(participant, received),
      remove: (participant) => void seen.delete(participant),
      showRoster: nothing,
      chat: nothing,
      interrupted: nothing,
      refused: nothing,
    });
    meshes.push(mesh);
    void mesh.start(roster().filter((other) => other.id !== id));
    return { mesh, stream, seen };
  }
  return { enter };
}

function picture(): MediaStreamTrack {
  const canvas = document.createElement('canvas');
  canvas.getContext('2d')!.fillRect(0, 0, 10, 10);
  return canvas.captureStream(5).getVideoTracks()[0]!;
}
const sound = (): MediaStreamTrack => new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0]!;
const isConnected = ({ mesh }: { mesh: Mesh }): boolean =>
  mesh.peers.size > 0 && [...mesh.peers.values()].every(({ connectionState }) => connectionState === 'connected');
const patient = { timeout: 15_000 };

test('two who switch their cameras on at the same moment see each other', async () => {
  const { enter } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  await Promise.all(
    [anna, ben].map(async ({ mesh, stream }) => {
      const [[id, peer]] = [...mesh.peers] as [[string, typeof mesh.peers extends ReadonlyMap<string, infer Peer> ? Peer : never]];
      stream.addTrack(picture());
      peer.addTrack(stream.getVideoTracks()[0]!, stream);
      await mesh.offer(id, peer);
    }),
  );
  const videos = () => [anna.seen.get('b'), ben.seen.get('a')].map((received) => received?.getVideoTracks().length);
  await expect.poll(videos, patient).toEqual([1, 1]);
  await expect.poll(() => [anna, ben].every(({ mesh }) => [...mesh.peers.values()][0]!.signalingState === 'stable'), patient).toBe(true);
});

test('a device that had to begin anew is found again, also by who kept the old connection', async () => {
  const { enter } = room();
  const anna = enter('a', new MediaStream([picture()]));
  const before = enter('b');
  await expect.poll(() => [anna, before].every(isConnected), patient).toBe(true);
  const kept = anna.mesh.peers.get('b');
  // Nobody hears of its end.
  for (const peer of before.mesh.peers.values()) peer.close();
  const after = enter('b');
  await expect.poll(() => isConnected(after) && isConnected(anna) && anna.mesh.peers.get('b') !== kept, patient).toBe(true);
  expect(after.seen.get('a')?.getVideoTracks()).toHaveLength(1);
});

test('camera and microphone that are switched on one right after the other are both sent', async () => {
  const { enter } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  void sendTrack(anna.mesh, 'video', picture());
  setTimeout(() => void sendTrack(anna.mesh, 'audio', sound()), 20);
  const sent = () =>
    [...anna.mesh.peers.values()][0]!
      .getTransceivers()
      .map(({ receiver, currentDirection }) => `${receiver.track.kind} ${currentDirection}`)
      .sort();
  await expect.poll(sent, patient).toEqual(['audio sendonly', 'video sendonly']);
});
