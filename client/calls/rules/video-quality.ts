// How much video each connection of a conference sends. A line too weak for it carries speech alone. The browser's estimate follows what
// is sent, so a sender that is held back never looks as if it could do more: once its line has been calm for a while, more is tried.

export type VideoMode = 'voice' | 'low' | 'normal';
interface SenderLimits {
  maxBitrate: number;
  maxFramerate: number;
  scaleResolutionDownBy: number;
}

const RANK: Record<VideoMode, number> = { voice: 0, low: 1, normal: 2 };
const LOW: SenderLimits = { maxBitrate: 110_000, maxFramerate: 8, scaleResolutionDownBy: 4 };
const FIRST_WAIT = 12_000;
const LONGEST_WAIT = 96_000;
const TRY_TIME = 40_000;
const SAMPLE_EVERY = 4000;

/** What a sender may use where nothing holds it back but the device's own line. */
export function normalVideoLimits({ saveData, effectiveType = '' }: { saveData?: boolean; effectiveType?: string } = {}): SenderLimits {
  const constrained = saveData || ['slow-2g', '2g', '3g'].includes(effectiveType);
  return constrained
    ? { maxBitrate: 650_000, maxFramerate: 20, scaleResolutionDownBy: 2 }
    : { maxBitrate: 1_800_000, maxFramerate: 30, scaleResolutionDownBy: 1 };
}

/** The mode that a line bears. `kilobits` a second are 0 without an estimate, `delay` is the round trip in seconds, `loss` goes from 0 to 1. */
export function videoMode(kilobits: number, delay: number, previous: VideoMode = 'normal', loss = 0): VideoMode {
  const below = (limit: number): boolean => kilobits > 0 && kilobits < limit;
  if (below(105) || delay > 1.8 || loss >= 0.18) return 'voice';
  if (previous === 'voice' && (below(170) || delay > 1 || loss > 0.1)) return 'voice';
  if (below(500) || delay > 0.65 || loss >= 0.045) return 'low';
  if (previous === 'low' && (below(650) || delay > 0.5 || loss > 0.025)) return 'low';
  return 'normal';
}

type Encoding = Partial<SenderLimits> & { active?: boolean };
interface VideoSender {
  track: { kind: string } | null;
  getParameters(): { encodings?: Encoding[] };
  setParameters(parameters: { encodings?: Encoding[] }): Promise<unknown>;
}
/** The fields of the browser's statistics that matter here. */
interface Statistic {
  id: string;
  type: string;
  selectedCandidatePairId?: string;
  fractionLost?: number;
  roundTripTime?: number;
  currentRoundTripTime?: number;
  availableOutgoingBitrate?: number;
  state?: string;
  nominated?: boolean;
}

/** A peer connection, and what is remembered about its video. */
export interface AdaptedPeer {
  readonly connectionState: string;
  getSenders(): VideoSender[];
  getStats?(): Promise<{ forEach(look: (statistic: Statistic) => void): void }>;
  videoMode?: VideoMode;
  adjusting?: boolean;
  sampledAt?: number;
  modeSince?: number;
  /** When more was last tried, and how long to wait before the next try. */
  raisedAt?: number;
  raiseWait?: number;
  /** The end of the present try at `normal`. */
  tryUntil?: number;
}

/** Looks at one connection's line, at most every 4 s, and sets what its video may use. Never rejects. */
export async function adaptVideo(peer: AdaptedPeer, normal: SenderLimits, now = Date.now()): Promise<void> {
  if (peer.connectionState !== 'connected' || peer.adjusting) return;
  const sender = peer.getSenders().find(({ track }) => track?.kind === 'video');
  // After speech alone the estimate is low, whatever the line bears.
  if (!sender) peer.tryUntil = now + TRY_TIME;
  // A new line takes a moment to show what it bears.
  peer.sampledAt ??= now;
  if (!sender || !peer.getStats || now - peer.sampledAt < SAMPLE_EVERY) return;
  peer.adjusting = true;
  peer.sampledAt = now;
  try {
    const line = await measure(peer);
    const present = peer.videoMode ?? 'normal';
    const next = line && nextMode(peer, present, line, now);
    if (!next || next === present) return;
    const parameters = sender.getParameters();
    if (!parameters.encodings?.length) return;
    for (const encoding of parameters.encodings) Object.assign(encoding, next === 'normal' ? normal : LOW, { active: next !== 'voice' });
    await sender.setParameters(parameters);
    if (RANK[next] < RANK[present]) {
      const afterTry = now - (peer.raisedAt ?? Number.NEGATIVE_INFINITY) < TRY_TIME + 8000;
      peer.raiseWait = afterTry ? Math.min(LONGEST_WAIT, 2 * (peer.raiseWait ?? FIRST_WAIT)) : FIRST_WAIT;
      peer.tryUntil = 0;
    }
    peer.videoMode = next;
    peer.modeSince = now;
  } catch {
    // A platform without these controls adapts by itself.
  } finally {
    peer.adjusting = false;
  }
}

interface Line {
  kilobits: number;
  delay: number;
  loss: number;
}

async function measure(peer: AdaptedPeer): Promise<Line | undefined> {
  const pairs = new Map<string, Statistic>();
  let selected = '';
  let nominated: Statistic | undefined;
  let reported: { loss: number; delay: number } | undefined;
  (await peer.getStats!()).forEach((one) => {
    if (one.type === 'transport') selected = one.selectedCandidatePairId || selected;
    if (one.type === 'candidate-pair') {
      pairs.set(one.id, one);
      if (one.state === 'succeeded' && one.nominated) nominated = one;
    }
    if (one.type === 'remote-inbound-rtp' && Number.isFinite(one.fractionLost)) {
      reported = { loss: Math.max(reported?.loss ?? 0, one.fractionLost!), delay: Math.max(reported?.delay ?? 0, one.roundTripTime ?? 0) };
    }
  });
  const pair = pairs.get(selected) ?? nominated;
  const bitrate = pair?.availableOutgoingBitrate ?? 0;
  const roundTrip = pair?.currentRoundTripTime ?? 0;
  if (!reported && !(bitrate > 0) && !(roundTrip > 0)) return undefined;
  return { kilobits: bitrate / 1000, delay: Math.max(reported?.delay ?? 0, roundTrip), loss: reported?.loss ?? 0 };
}

function nextMode(peer: AdaptedPeer, present: VideoMode, { kilobits, delay, loss }: Line, now: number): VideoMode {
  /** What delay and loss alone say. */
  const calm = videoMode(0, delay, present, loss);
  let next = videoMode(kilobits, delay, present, loss);
  const isTrying = now < (peer.tryUntil ?? 0);
  if (isTrying && next === present) peer.tryUntil = 0;
  if (present === 'normal' && !isTrying) return next;
  if (RANK[next] <= RANK[present]) next = RANK[calm] < RANK[present] ? calm : present;
  const heldLongEnough = now - (peer.modeSince ?? 0) >= (peer.raiseWait ?? FIRST_WAIT);
  if (next === present && present !== 'normal' && RANK[calm] > RANK[present] && heldLongEnough) {
    next = present === 'voice' ? 'low' : 'normal';
    peer.raisedAt = now;
    peer.tryUntil = next === 'normal' ? now + TRY_TIME : 0;
  }
  return next;
}

/** What a call's count line says about the quality. */
export function qualityNote(peers: Iterable<Pick<AdaptedPeer, 'videoMode'>>): string {
  const modes = new Set([...peers].map((peer) => peer.videoMode));
  return modes.has('voice') ? ' · Prioritising voice' : modes.has('low') ? ' · Low bandwidth' : '';
}
