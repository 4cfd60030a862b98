// One part of the site has the microphone at a time, in whichever window: what is said to one is not heard by another.
import { type Channel, openChannel, tellOnce } from '#windows/channel.ts';

/** What takes it, as the others hear it. Pages of earlier releases let go at any word. */
type Taker = 'taken' | 'taken by a call';
type LetGo = (taker: Taker) => unknown;

let holder: LetGo | undefined;
function pass(taker: Taker, to?: LetGo): void {
  const before = holder;
  holder = to;
  if (before !== to) before?.(taker);
}

let channel: Channel<Taker> | undefined;
/** One for each script, which does not hear itself. */
function news(): Channel<Taker> {
  if (!channel) {
    channel = openChannel<Taker>('zunt-microphone');
    channel.hear((taker) => pass(taker ?? 'taken'));
  }
  return channel;
}

/** Said before the microphone is opened or switched on. `letGo` ends that, if it still goes on when another part takes the microphone. */
export function takeMicrophone(letGo: LetGo, taker: Taker = 'taken'): void {
  const others = news();
  pass(taker, letGo);
  others.tell(taker);
}

/** A channel of its own: on the other one, pages of earlier releases let go at any word. */
const FREE = 'zunt-microphone-free';

/** Said with what takes it once that has ended. What fell silent for it may tell its person so. */
export function leaveMicrophone(letGo: LetGo): void {
  if (holder !== letGo) return;
  holder = undefined;
  tellOnce(FREE, {});
}

export const whenMicrophoneIsFree = (work: () => unknown): void => openChannel(FREE).hear(work);
