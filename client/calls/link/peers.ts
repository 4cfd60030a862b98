// The connections of one device to all others in a room, and how the two at the ends of each agree on it: one offers what it sends, the
// other answers, both by signals through the server.
import { type LineHealth, mayRestart } from '../rules/reconnect.ts';
import type { CallSignal, ConferenceParticipant, IceServer } from '../rules/room.ts';
import { drainIceCandidates, type ReceivedSignal } from '../rules/signals.ts';
import { type AdaptedPeer, adaptVideo } from '../rules/video-quality.ts';
import {
  type Connection,
  firstAddress,
  hasGivenUp,
  holds,
  isFromAnother,
  limitVideo,
  openConnection,
  originOf,
  takeDescription,
  videoLimits,
} from './connection.ts';

export type Peer = Connection &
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
  };

interface Described extends RTCSessionDescriptionInit {
  /** Which offer this is the answer to. */
  answers?: string;
}

export interface PeerClient {
  iceServers: IceServer[];
  /** What the others see and hear. */
  sent(): MediaStream;
  show(participant: string, stream: MediaStream): void;
  remove(participant: string): void;
}

interface Stay {
  participantId: string;
  isOver(): boolean;
  signal(to: string, type: CallSignal['type'], payload: unknown): Promise<unknown>;
  /** Another device has closed its line, before the server could say that it has left. */
  hungUp(): void;
}

interface Peers {
  all: ReadonlyMap<string, Peer>;
  /** Tells a peer anew what is sent, after that has changed. */
  offer(id: string, peer: Peer): Promise<void>;
  /** Offers a connection to somebody who is there already. */
  meet(id: string): Promise<void>;
  take(signal: ReceivedSignal): Promise<void>;
  /** Brings the connections in line with the roster, and those that were lost back to life. */
  follow(participants: readonly ConferenceParticipant[]): Promise<void>;
  end(): void;
}

export function callPeers(client: PeerClient, { participantId, isOver, signal, hungUp }: Stay): Peers {
  const peers = new Map<string, Peer>();

  function peerFor(id: string): Peer {
    const there = peers.get(id);
    if (there) return there;
    const peer: Peer = Object.assign(openConnection(client.iceServers), { waiting: [], received: new MediaStream() });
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
      const transport = peer.getSenders()[0]?.transport;
      if (transport)
        transport.onstatechange = () => {
          if (transport.state !== 'closed' || peers.get(id) !== peer) return;
          // Nobody keeps a frozen picture; whoever is only loading their page again comes with a new line.
          drop(id);
          hungUp();
        };
    };
    return peer;
  }

  const sendCandidate = (id: string, candidate: RTCIceCandidate): void => void signal(id, 'candidate', candidate.toJSON()).catch(() => {});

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
    await signal(id, description.type as 'offer' | 'answer', { ...description, answers } satisfies Described);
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

  const meet = (id: string): Promise<void> => offer(id, peerFor(id));

  async function beginAnew(id: string): Promise<void> {
    drop(id);
    if (!isOver()) await meet(id);
  }

  async function take({ from, type, payload }: ReceivedSignal): Promise<void> {
    const peer = peerFor(from);
    if (type === 'candidate') {
      if (peer.remoteDescription) await peer.addIceCandidate(payload as RTCIceCandidateInit);
      else peer.waiting.push(payload as RTCIceCandidateInit);
      return;
    }
    const description = payload as Described;
    // Of an offer that has been replaced since. On a slow line it may come long after, and fits no other.
    if (description.answers && description.answers !== originOf(peer.localDescription)) return;
    if (type === 'answer') await takeAnswer(from, peer, description);
    else await takeOffer(from, peer, description);
  }

  async function takeAnswer(from: string, peer: Peer, answer: Described): Promise<void> {
    const isRenewed = isFromAnother(peer.remoteDescription, answer);
    // After a break Firefox may answer in the other role of the encrypted line, which Chromium refuses for good.
    if (peer.signalingState === 'have-local-offer' && (isRenewed || hasGivenUp(peer) || !(await takeDescription(peer, answer))))
      return beginAnew(from);
    peer.isOffered = false;
    await drainIceCandidates(peer, peer.waiting);
    if (peer.hasChanged) await offer(from, peer);
  }

  async function takeOffer(from: string, known: Peer, offered: Described): Promise<void> {
    // The other side has begun anew, such as after a long silence. A connection cannot go on with another partner.
    const isRenewed = isFromAnother(known.remoteDescription, offered);
    if (isRenewed) drop(from);
    const peer = isRenewed ? peerFor(from) : known;
    // Both changed something at the same moment: the offer of the lower id holds, and the other offers again after it.
    const collides = peer.isOffered || peer.signalingState === 'have-local-offer';
    if (collides && participantId < from) {
      // Theirs may have overtaken their answer, and then they wait for one: only another offer brings the two together.
      peer.hasChanged ||= !!peer.remoteDescription;
      return;
    }
    // Once connected it begins anew, since taking back an offer can leave a picture still.
    if ((collides && peer.remoteDescription) || hasGivenUp(peer)) return beginAnew(from);
    await peer.setRemoteDescription(offered);
    await drainIceCandidates(peer, peer.waiting);
    await describe(from, peer);
    if (!collides) return;
    peer.isOffered = false;
    await offer(from, peer);
  }

  async function follow(participants: readonly ConferenceParticipant[]): Promise<void> {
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

  return {
    all: peers,
    offer,
    meet,
    take,
    follow,
    end() {
      for (const id of [...peers.keys()]) drop(id);
    },
  };
}
