// One stay in a room: connections to every other device there, found and kept through the server's signals. Pictures and sound never
// pass through the server. Both clients of a room use this; what they ask and show is their own.
import { waitOrOnline } from '#page/waiting/retry.ts';
import { COMES_BACK, endsStay, isTalking, pollPause } from '../rules/reconnect.ts';
import type { CallSignal, ConferenceParticipant, SignalsAnswer } from '../rules/room.ts';
import { callReceipts, type ReceivedSignal } from '../rules/signals.ts';
import { transmit } from '../rules/transmit.ts';
import { qualityNote } from '../rules/video-quality.ts';
import { callPeers, type Peer, type PeerClient } from './peers.ts';

export interface ChatLine {
  name?: string;
  text?: string;
}

interface MeshClient extends PeerClient {
  poll(receipts: string, signal: AbortSignal): Promise<SignalsAnswer>;
  send(body: CallSignal, signal: AbortSignal): Promise<unknown>;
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

const SIGNAL_TIMEOUT = 6000;
const POLL_TIMEOUT = 10_000;
/** As many signals as the server may hold back for the next answer. */
const FULL_ANSWER = 40;

export function joinMesh(participantId: string, client: MeshClient): Mesh {
  const receipts = callReceipts();
  const ending = new AbortController();
  const isOver = (): boolean => ending.signal.aborted;
  let pausing = new AbortController();
  let failures = 0;
  let cameBackAt = -Infinity;

  const peers = callPeers(client, {
    participantId,
    isOver,
    signal: (to, type, payload) =>
      transmit(
        (requestId) => client.send({ participantId, to, type, payload, requestId }, AbortSignal.timeout(SIGNAL_TIMEOUT)),
        () => !isOver(),
      ),
    hungUp: () => pausing.abort(),
  });

  async function take(signal: ReceivedSignal): Promise<void> {
    if (isOver()) return;
    if (signal.type === 'chat') client.chat(signal.payload as ChatLine, signal.id);
    else await peers.take(signal);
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
        peers.all.has(id) && (now - cameBackAt < COMES_BACK || isTalking(peers.all.get(id)!, now));
      const participants = [...answer.participants, ...(answer.silent ?? []).filter(isThere)];
      failures = 0;
      client.showRoster(participants, qualityNote(peers.all.values()));
      const haveGone = !answer.ringsOn && !!client.isOver?.(participants);
      await receipts.receive(signals, take);
      if (isOver()) return 0;
      if (haveGone) {
        // Their last words may still be on their way.
        if (signals.length < FULL_ANSWER) client.over?.();
        return 0;
      }
      await peers.follow(participants);
      if (!isOver()) client.showRoster(participants, qualityNote(peers.all.values()));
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
    peers: peers.all,
    offer: peers.offer,
    get isOver() {
      return isOver();
    },
    async start(others) {
      for (const { id } of others) {
        if (isOver()) return;
        await peers.meet(id);
      }
      void keepAsking();
    },
    end() {
      ending.abort();
      peers.end();
    },
  };
}
