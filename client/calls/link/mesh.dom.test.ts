import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ReceivedSignal } from '../rules/signals.ts';
import { joinMesh, type Mesh } from './mesh.ts';
import { sendTrack } from './send-track.ts';

/**
 * A room's server without a network: whoever asks is answered as soon as there is something new. One that `isSlow` holds the first offer
 * until there is another.
 */
function room({ isSlow = false } = {}) {
  let held: (() => void) | undefined;
  let offers = 0;
  let lastAnswer: unknown;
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
        const deliver = (): void => {
          ids += 1;
          queues.get(to)?.push({ id: ids, from: participantId, type, payload: asOthersWrite(payload) });
        };
        if (type === 'offer') offers += 1;
        if (type === 'answer') lastAnswer = payload;
        // The answer to an earlier offer comes late.
        else if (type === 'offer' && lastAnswer)
          queues.get(participantId)!.push({ id: `late ${ids}`, from: to, type: 'answer', payload: lastAnswer });
        if (isSlow && type === 'offer' && offers === 1) held = deliver;
        else deliver();
        if (offers < 2) return;
        held?.();
        held = undefined;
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
  return { enter, offers: () => offers };
}

/** Browsers name themselves in what they send. */
const asOthersWrite = (payload: unknown): unknown => JSON.parse(JSON.stringify(payload).replace('o=-', 'o=firefox'));

function picture(): MediaStreamTrack {
  const canvas = document.createElement('canvas');
  const drawing = canvas.getContext('2d')!;
  const moving = setInterval(() => {
    drawing.fillStyle = `hsl(${performance.now() % 360} 50% 50%)`;
    drawing.fillRect(0, 0, canvas.width, canvas.height);
  }, 50);
  afterEach(() => clearInterval(moving));
  return canvas.captureStream(20).getVideoTracks()[0]!;
}
const sound = (): MediaStreamTrack => new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0]!;
const isConnected = ({ mesh }: { mesh: Mesh }): boolean =>
  mesh.peers.size > 0 && [...mesh.peers.values()].every(({ connectionState }) => connectionState === 'connected');
/** Both pictures move. */
async function seeEachOther(...people: { seen: Map<string, MediaStream> }[]): Promise<boolean> {
  const moves = people.map(async ({ seen }) => {
    const video = document.createElement('video');
    video.muted = true;
    video.srcObject = new MediaStream([...seen.values()].flatMap((stream) => stream.getVideoTracks()));
    void video.play().catch(() => {});
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const { totalVideoFrames } = video.getVideoPlaybackQuality();
    video.srcObject = null;
    return totalVideoFrames > 2;
  });
  return (await Promise.all(moves)).every(Boolean);
}
const patient = { timeout: 15_000 };

test('two who switch camera and microphone on at the same moment see each other', async () => {
  const { enter } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const switchOn = async ({ mesh, stream }: typeof anna, track: MediaStreamTrack): Promise<void> => {
    stream.addTrack(track);
    await sendTrack(mesh, track.kind as 'audio' | 'video', track);
  };
  await Promise.all([switchOn(anna, picture()), switchOn(ben, picture()), switchOn(anna, sound()), switchOn(ben, sound())]);
  await expect.poll(() => seeEachOther(anna, ben), patient).toBe(true);
  await expect.poll(() => [anna, ben].every(({ mesh }) => [...mesh.peers.values()][0]!.signalingState === 'stable'), patient).toBe(true);
});

test('two whose first offers cross see each other', async () => {
  const { enter } = room({ isSlow: true });
  const [anna, ben] = [enter('a', new MediaStream([picture()])), enter('b', new MediaStream([picture()]))];
  await expect.poll(() => anna.mesh.peers.has('b'), patient).toBe(true);
  await anna.mesh.offer('b', anna.mesh.peers.get('b')!);
  await expect.poll(() => seeEachOther(anna, ben), patient).toBe(true);
});

test('a device that had to begin anew is found again at once, also by who kept the old connection', async () => {
  const { enter, offers } = room();
  const anna = enter('a', new MediaStream([picture()]));
  const before = enter('b');
  await expect.poll(() => [anna, before].every(isConnected), patient).toBe(true);
  const kept = anna.mesh.peers.get('b');
  // Nobody hears of its end.
  for (const peer of before.mesh.peers.values()) peer.close();
  const after = enter('b');
  await expect.poll(() => isConnected(after) && isConnected(anna) && anna.mesh.peers.get('b') !== kept, patient).toBe(true);
  expect(after.seen.get('a')?.getVideoTracks()).toHaveLength(1);
  expect(offers()).toBe(2);
});

test('a connection that broke while the server was out of reach begins anew with its first answer', async () => {
  const { enter, offers } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const peer = anna.mesh.peers.get('b')!;
  await expect.poll(() => peer.unhealthySince, patient).toBeUndefined();
  const turn = (connectionState: RTCPeerConnectionState): void => {
    Object.defineProperty(peer, 'connectionState', { value: connectionState, configurable: true });
    peer.dispatchEvent(new Event('connectionstatechange'));
  };
  turn('disconnected');
  // No answer comes in between.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 10_000);
  onTestFinished(() => clock.mockRestore());
  await expect.poll(offers, patient).toBe(2);
  // The next break counts anew.
  turn('connected');
  expect(peer.unhealthySince).toBeUndefined();
});

test('whose connection is closed while they take an offer still hear what comes next', async () => {
  const { enter } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const peer = ben.mesh.peers.get('a')!;
  const take = peer.setRemoteDescription.bind(peer);
  vi.spyOn(peer, 'setRemoteDescription').mockImplementation((description) => {
    const taken = take(description);
    peer.close();
    peer.dispatchEvent(new Event('connectionstatechange'));
    return taken;
  });
  await anna.mesh.offer('b', anna.mesh.peers.get('b')!);
  await expect.poll(() => peer.signalingState, patient).toBe('closed');
  await expect.poll(() => ben.mesh.peers.has('a'), patient).toBe(true);
});

test('a camera button is free again when a line closes while it is given another picture, which Firefox never ends', async () => {
  const { enter } = room();
  const [anna, ben] = [enter('a', new MediaStream([picture()])), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const peer = anna.mesh.peers.get('b')!;
  vi.spyOn(peer.getSenders()[0]!, 'replaceTrack').mockReturnValue(new Promise(() => {}));
  const sent = sendTrack(anna.mesh, 'video', picture());
  peer.close();
  await expect(sent).resolves.toBeUndefined();
});

test('what could not be offered is offered again', async () => {
  const { enter, offers } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const peer = anna.mesh.peers.get('b')!;
  vi.spyOn(peer, 'setLocalDescription').mockRejectedValueOnce(new TypeError());
  await expect(anna.mesh.offer('b', peer)).rejects.toThrow();
  await expect.poll(offers, patient).toBe(2);
});

test('an offer that overtook an answer is made up for', async () => {
  const { enter } = room();
  const [anna, ben] = [enter('a'), enter('b')];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const peer = anna.mesh.peers.get('b')!;
  peer.isOffered = true;
  await ben.mesh.offer('a', ben.mesh.peers.get('a')!);
  await expect.poll(() => peer.hasChanged, patient).toBe(true);
  // Now the answer comes.
  peer.isOffered = false;
  await expect.poll(() => ben.mesh.peers.get('a')?.signalingState, patient).toBe('stable');
});

const giveUp = (peer: RTCPeerConnection): unknown => Object.defineProperty(peer.getSenders()[0]!.transport!, 'state', { value: 'failed' });

test.each<[string, (asking: RTCPeerConnection, answering: RTCPeerConnection) => unknown]>([
  ['refuses an answer', (asking) => vi.spyOn(asking, 'setRemoteDescription').mockRejectedValue(new DOMException())],
  ['has given up the connection that it offers anew', giveUp],
  ['has given up the connection that it is offered anew', (_, answering) => giveUp(answering)],
])('where a browser %s, both begin anew', async (_, fail) => {
  const { enter } = room();
  const [anna, ben] = [enter('a', new MediaStream([picture()])), enter('b', new MediaStream([picture()]))];
  await expect.poll(() => [anna, ben].every(isConnected), patient).toBe(true);
  const peer = anna.mesh.peers.get('b')!;
  fail(peer, ben.mesh.peers.get('a')!);
  await anna.mesh.offer('b', peer);
  await expect.poll(() => anna.mesh.peers.get('b') !== peer && [anna, ben].every(isConnected), patient).toBe(true);
  await expect.poll(() => seeEachOther(anna, ben), patient).toBe(true);
});

test.each(['is lost', 'has hung up'])('after a break of both, a call waits for the other one, and ends where that one %s', async (end) => {
  const nothing = (): void => {};
  const [anna, ben] = [
    { id: 'a', name: 'Anna' },
    { id: 'b', name: 'Ben' },
  ];
  let silent = [ben];
  const poll = vi.fn(async () => ({ participants: [anna], silent, signals: [] })).mockRejectedValueOnce(new TypeError());
  const mesh = joinMesh('a', {
    iceServers: [],
    sent: () => new MediaStream(),
    poll,
    send: async () => {},
    show: nothing,
    remove: nothing,
    showRoster: nothing,
    chat: nothing,
    interrupted: nothing,
    refused: nothing,
    isOver: (participants) => participants.length === 1,
    over: () => mesh.end(),
  });
  onTestFinished(() => mesh.end());
  await mesh.start([ben]);
  await expect.poll(() => poll.mock.calls.length, patient).toBe(4);
  expect(mesh.isOver).toBe(false);
  if (end === 'has hung up') silent = [];
  else {
    const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 20_000);
    onTestFinished(() => clock.mockRestore());
  }
  await expect.poll(() => mesh.isOver, patient).toBe(true);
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
