// One stay in a room: a connection to every other device there, found and kept through the server's signals. Pictures and sound never
// pass through the server. Both clients of a room use this; what they ask and show is their own.
import { waitOrOnline } from '#page/retry.ts';
import { COMES_BACK, endsStay, isTalking, type LineHealth, mayRestart, pollPause } from '../rules/reconnect.ts';
import type { CallSignal, ConferenceParticipant, IceServer, SignalsAnswer } from '../rules/room.ts';
import { callReceipts, drainIceCandidates, type ReceivedSignal } from '../rules/signals.ts';
import { transmit } from '../rules/transmit.ts';
import { type AdaptedPeer, adaptVideo, normalVideoLimits, qualityNote } from '../rules/video-quality.ts';

export interface ChatLine {
  name?: string;
  text?: string;
}

interface MeshClient {
  iceServers: IceServer[];
  /** What the others see and hear. */
  sent(): MediaStream;
  poll(receipts: string, signal: AbortSignal): Promise<SignalsAnswer>;
  send(body: CallSignal, signal: AbortSignal): Promise<unknown>;
  show(participant: string, stream: MediaStream): void;
  remove(participant: string): void;
  /** Everybody who is in the room now, with a word on the line's quality once it is known. */
  showRoster(participants: readonly ConferenceParticipant[], note: string): void;
  /** A line that is delivered once more, to a page that was loaded again, keeps its id. */
  chat(line: ChatLine, id: ReceivedSignal['id']): void;
  /** The server does not answer. The call goes on, and so does the asking. */
  interrupted(): void;
  /** The server has ended this stay. */
  refused(failure: Error): void;
  /** True when the call ends because the others have gone. */
  isOver?(participants: readonly ConferenceParticipant[]): boolean;
  over?(): void;
}

type Peer = RTCPeerConnection &
  AdaptedPeer &
  LineHealth & {
    /** Candidates that came before the other's description. */
    waiting: RTCIceCandidateInit[];
    /** Addresses of this device that were found while a description is about to go. */
    found?: RTCIceCandidate[];
    received: MediaStream;
    /** An offer is on its way, or its answer. */
    isOffered?: boolean;
    /** What is sent has changed since. */
    hasChanged?: boolean;
    /** Fails once the connection is closed: browsers never end a step that it was still at. */
    whileOpen<Result>(step: Promise<Result>): Promise<Result>;
  };

export interface Mesh {
  readonly participantId: string;
  readonly peers: ReadonlyMap<string, Peer>;
  /** Offers a connection to those who are there, then keeps asking for signals. */
  start(others: readonly ConferenceParticipant[]): Promise<void>;
  /** Tells a peer anew what is sent, after that has changed. */
  offer(participant: string, peer: Peer): Promise<void>;
  end(): void;
  readonly isOver: boolean;
}

/** So long a description waits for the first address at which this device can be reached. */
const FIRST_ADDRESS_MS = 300;
const MORE_ADDRESSES_MS = 15;
const SIGNAL_TIMEOUT = 6000;
const POLL_TIMEOUT = 10_000;
/** As many signals as the server may hold back for the next answer. */
const FULL_ANSWER = 40;

export function joinMesh(participantId: string, client: MeshClient): Mesh {
  const peers = new Map<string, Peer>();
  const receipts = callReceipts();
  const ending = new AbortController();
  const isOver = (): boolean => ending.signal.aborted;
  let pausing = new AbortController();
  let failures = 0;
  let cameBackAt = -Infinity;

  const send = (to: string, type: CallSignal['type'], payload: unknown): Promise<unknown> =>
    transmit(
      (requestId) => client.send({ participantId, to, type, payload, requestId }, AbortSignal.timeout(SIGNAL_TIMEOUT)),
      () => !isOver(),
    );

  function peerFor(id: string): Peer {
    const there = peers.get(id);
    if (there) return there;
    // Without addresses gathered ahead: a busy Chromium now and then never tells of them, and the two would wait for ever.
    const connection = failingOnceClosed(new RTCPeerConnection({ iceServers: client.iceServers }));
    const peer: Peer = Object.assign(connection, { waiting: [], received: new MediaStream() });
    peers.set(id, peer);
    const stream = client.sent();
    for (const track of stream.getTracks()) {
      const sender = peer.addTrack(track, stream);
      if (track.kind === 'video') void limitVideo(sender);
    }
    peer.onicecandidate = ({ candidate }) => {
      if (!candidate) return;
      if (peer.found) peer.found.push(candidate);
      else sendCandidate(id, candidate);
    };
    peer.ontrack = ({ track }) => {
      peer.received.addTrack(track);
      client.show(id, peer.received);
    };
    peer.onconnectionstatechange = () => {
      if (peers.get(id) !== peer) return;
      if (peer.connectionState === 'closed') drop(id);
      // A break counts from its beginning: in a tunnel the server is out of reach as well, and no poll finds it.
      if (peer.connectionState === 'disconnected') peer.unhealthySince ??= Date.now();
      if (peer.connectionState === 'connected') peer.unhealthySince = undefined;
      // A device that leaves closes its line before the server could say so.
      const transport = peer.getSenders()[0]?.transport;
      if (transport)
        transport.onstatechange = () => {
          if (transport.state !== 'closed' || peers.get(id) !== peer) return;
          // Nobody keeps a frozen picture; whoever is only loading their page again comes with a new line.
          drop(id);
          pausing.abort();
        };
    };
    return peer;
  }

  const sendCandidate = (id: string, candidate: RTCIceCandidate): void => void send(id, 'candidate', candidate.toJSON()).catch(() => {});

  function drop(id: string): void {
    peers.get(id)?.close();
    peers.delete(id);
    client.remove(id);
  }

  /** Sends an offer or answer together with the addresses known by then: each that follows alone may wait for a poll of its own. */
  async function describe(id: string, peer: Peer, options?: RTCOfferOptions): Promise<void> {
    const found: RTCIceCandidate[] = [];
    peer.found = found;
    try {
      await peer.setLocalDescription(options && (await peer.createOffer(options)));
      if (!peer.localDescription!.sdp.includes('a=candidate')) await firstAddress(peer);
    } finally {
      peer.found = undefined;
    }
    const description = peer.localDescription!.toJSON() as RTCSessionDescriptionInit;
    if (isOver()) return;
    const answers = description.type === 'answer' ? originOf(peer.remoteDescription) : undefined;
    await send(id, description.type as 'offer' | 'answer', { ...description, answers } satisfies Described);
    for (const candidate of found) if (!holds(description, candidate)) sendCandidate(id, candidate);
  }

  async function offer(id: string, peer: Peer, options?: RTCOfferOptions): Promise<void> {
    // A second offer would replace the one that is being answered, and only one of them would count. A lost connection waits for nothing.
    if (peer.isOffered && !options) {
      peer.hasChanged = true;
      return;
    }
    peer.isOffered = true;
    peer.hasChanged = false;
    // Who sends nothing still asks for the other's picture and sound.
    for (const kind of ['audio', 'video'])
      if (!peer.getTransceivers().some(({ receiver }) => receiver.track.kind === kind))
        peer.addTransceiver(kind, { direction: 'recvonly' });
    try {
      await describe(id, peer, options);
    } catch (failure) {
      peer.isOffered = false;
      peer.hasChanged = true;
      throw failure;
    }
  }

  async function beginAnew(id: string): Promise<void> {
    drop(id);
    if (!isOver()) await offer(id, peerFor(id));
  }

  async function take({ id, from, type, payload }: ReceivedSignal): Promise<void> {
    if (isOver()) return;
    if (type === 'chat') {
      client.chat(payload as ChatLine, id);
      return;
    }
    let peer = peerFor(from);
    if (type === 'candidate') {
      if (peer.remoteDescription) await peer.addIceCandidate(payload as RTCIceCandidateInit);
      else peer.waiting.push(payload as RTCIceCandidateInit);
      return;
    }
    const description = payload as Described;
    // Of an offer that has been replaced since. On a slow line it may come long after, and fits no other.
    if (description.answers && description.answers !== originOf(peer.localDescription)) return;
    // The other side has begun anew, such as after a long silence. A connection cannot go on with another partner.
    const isRenewed = isFromAnother(peer.remoteDescription, description);
    if (type === 'answer') {
      // After a break Firefox may answer in the other role of the encrypted line, which Chromium refuses for good.
      if (peer.signalingState === 'have-local-offer' && (isRenewed || hasGivenUp(peer) || !(await accepts(peer, description))))
        return beginAnew(from);
      peer.isOffered = false;
      await drainIceCandidates(peer, peer.waiting);
      if (peer.hasChanged) await offer(from, peer);
      return;
    }
    if (isRenewed) {
      drop(from);
      peer = peerFor(from);
    }
    // Both changed something at the same moment: the offer of the lower id holds, and the other offers again after it.
    const collides = peer.isOffered || peer.signalingState === 'have-local-offer';
    if (collides && participantId < from) {
      // Theirs may have overtaken their answer, and then they wait for one: only another offer brings the two together.
      peer.hasChanged ||= !!peer.remoteDescription;
      return;
    }
    // Once connected it begins anew, since taking back an offer can leave a picture still.
    if ((collides && peer.remoteDescription) || hasGivenUp(peer)) return beginAnew(from);
    await peer.setRemoteDescription(description);
    await drainIceCandidates(peer, peer.waiting);
    await describe(from, peer);
    if (!collides) return;
    peer.isOffered = false;
    await offer(from, peer);
  }

  /** Brings the connections in line with the roster, and those that were lost back to life. */
  async function recover(participants: readonly ConferenceParticipant[]): Promise<void> {
    const present = new Set(participants.map(({ id }) => id));
    for (const id of peers.keys()) if (!present.has(id)) drop(id);
    for (const id of present) {
      if (isOver()) return;
      if (id === participantId) continue;
      const peer = peerFor(id);
      const now = Date.now();
      if (peer.connectionState === 'connected') {
        void adaptVideo(peer, videoLimits());
        // An offer that never arrived would keep out those of the other side.
        if (peer.hasChanged) void offer(id, peer).catch(() => {});
        continue;
      }
      peer.unhealthySince ??= now;
      if (!mayRestart(participantId, id, peer, now)) continue;
      peer.restartedAt = now;
      // The next poll tries again.
      await offer(id, peer, { iceRestart: true }).catch(() => {});
    }
  }

  async function poll(): Promise<number> {
    try {
      const answer = await client.poll(receipts.query(), AbortSignal.timeout(POLL_TIMEOUT));
      if (isOver()) return 0;
      const { signals } = answer;
      const now = Date.now();
      if (failures > 0) cameBackAt = now;
      // Whose line to the server alone is gone is still seen and heard. After a break of one's own the others may be back a little later.
      const isThere = ({ id }: ConferenceParticipant): boolean =>
        peers.has(id) && (now - cameBackAt < COMES_BACK || isTalking(peers.get(id)!, now));
      const participants = [...answer.participants, ...(answer.silent ?? []).filter(isThere)];
      failures = 0;
      client.showRoster(participants, qualityNote(peers.values()));
      const haveGone = !answer.ringsOn && !!client.isOver?.(participants);
      await receipts.receive(signals, take);
      if (isOver()) return 0;
      if (haveGone) {
        // Their last words may still be on their way.
        if (signals.length < FULL_ANSWER) client.over?.();
        return 0;
      }
      await recover(participants);
      if (!isOver()) client.showRoster(participants, qualityNote(peers.values()));
    } catch (failure) {
      if (isOver()) return 0;
      if (endsStay(failure)) {
        client.refused(failure as Error);
        return 0;
      }
      failures += 1;
      client.interrupted();
    }
    return pollPause(failures);
  }

  async function keepAsking(): Promise<void> {
    while (!isOver()) {
      const pause = await poll();
      if (isOver()) return;
      pausing = new AbortController();
      await waitOrOnline(pause, AbortSignal.any([ending.signal, pausing.signal])).catch(() => {});
    }
  }

  return {
    participantId,
    peers,
    offer,
    get isOver() {
      return isOver();
    },
    async start(others) {
      for (const { id } of others) {
        if (isOver()) return;
        await offer(id, peerFor(id));
      }
      void keepAsking();
    },
    end() {
      ending.abort();
      for (const id of [...peers.keys()]) drop(id);
    },
  };
}

/** Whoever waits for a step that never ends would not ask the server any more. */
function failingOnceClosed(connection: RTCPeerConnection): RTCPeerConnection & Pick<Peer, 'whileOpen'> {
  const close = connection.close.bind(connection);
  const closed = new Promise<never>((_, fail) => {
    connection.close = () => {
      close();
      fail(new Error('Connection closed'));
    };
  });
  closed.catch(() => {});
  const whileOpen = <Result>(step: Promise<Result>): Promise<Result> => Promise.race([step, closed]);
  for (const name of ['createOffer', 'setLocalDescription', 'setRemoteDescription', 'addIceCandidate'] as const) {
    const take = connection[name].bind(connection) as (...given: unknown[]) => Promise<unknown>;
    Object.assign(connection, { [name]: (...given: unknown[]) => whileOpen(take(...given)) });
  }
  return Object.assign(connection, { whileOpen });
}

interface Described extends RTCSessionDescriptionInit {
  /** Which offer this is the answer to. */
  answers?: string;
}

/** Makes out a description among all others: its session, and how often that has changed. Browsers write the name before it anew. */
const originOf = (description: RTCSessionDescriptionInit | null): string | undefined =>
  /^o=\S+ (\S+ \S+)/m.exec(description?.sdp ?? '')?.[1];

const fingerprint = (description: RTCSessionDescriptionInit): string | undefined =>
  /a=fingerprint:\S+ (\S+)/.exec(description.sdp ?? '')?.[1];

/** Each connection proves itself by a key of its own. */
const isFromAnother = (before: RTCSessionDescription | null, now: RTCSessionDescriptionInit): boolean =>
  !!before && fingerprint(before) !== fingerprint(now);

/** After a long break Firefox sends nothing on a connection any more, also where it calls it connected again. Chromium goes on with it. */
const hasGivenUp = (peer: RTCPeerConnection): boolean => peer.getSenders()[0]?.transport?.state === 'failed';

const accepts = (peer: RTCPeerConnection, description: RTCSessionDescriptionInit): Promise<boolean> =>
  peer.setRemoteDescription(description).then(
    () => true,
    () => false,
  );

/** How the others reach this device. The first comes within milliseconds, unless the device is busy. */
function firstAddress(peer: RTCPeerConnection): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, FIRST_ADDRESS_MS);
    peer.addEventListener('icecandidate', ({ candidate }) => candidate?.protocol !== 'tcp' && setTimeout(resolve, MORE_ADDRESSES_MS));
  });
}

/** A description may be read a moment before it knows of what was found. Kind, protocol and place make out an address. */
const holds = ({ sdp = '' }: RTCSessionDescriptionInit, { candidate }: RTCIceCandidate): boolean =>
  sdp.includes(candidate.split(' ').slice(0, 6).join(' '));

const videoLimits = () =>
  normalVideoLimits((navigator as Navigator & { connection?: { saveData?: boolean; effectiveType?: string } }).connection);

async function limitVideo(sender: RTCRtpSender): Promise<void> {
  try {
    const parameters = sender.getParameters();
    parameters.degradationPreference = 'balanced';
    parameters.encodings = [{ ...parameters.encodings[0], ...videoLimits() }];
    await sender.setParameters(parameters);
  } catch {
    // The browser keeps its own limits.
  }
}
