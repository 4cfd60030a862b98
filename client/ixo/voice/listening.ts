// His ear: one session of the browser's speech recognition at a time, begun again whenever the browser ends it. It is closed while he speaks.
import { canHearOn, type SpeechRecognizer, speechRecognizer } from '#page/device/speech-recognition.ts';
import { writeBubble } from '../bubble.ts';
import { isSignInShown } from '../conversation.ts';
import { isAtRest, setState } from '../mode.ts';
import { parts } from '../parts.ts';
import { voice } from './voice.ts';

let session: SpeechRecognizer | undefined;
let isPaused = false;
let isDenied = false;
let heard = (_text: string): void => {};

/** Who takes each finished phrase. */
export const whenHeard = (take: typeof heard): void => {
  heard = take;
};

const isDormant = (): boolean => parts.character.matches('.is-dormant');
/** A page that nobody sees hears nothing. */
const mayListen = (): boolean => voice.active && !isPaused && !document.hidden && !isDormant() && !isSignInShown();

/** A session that fails at once is not begun again at once: the next waits longer each time. */
const QUICK_MS = 1000;
const LONGEST_WAIT_MS = 30_000;
let wait = 0;
let nextStart: ReturnType<typeof setTimeout> | undefined;

export function startListening(): void {
  clearTimeout(nextStart);
  const Recognizer = speechRecognizer();
  if (session || !Recognizer || !mayListen()) {
    updateMicBadge();
    return;
  }
  isDenied = false;
  const own = new Recognizer();
  session = own;
  Object.assign(own, { lang: voice.locale, interimResults: true, continuous: canHearOn() });
  const startedAt = performance.now();
  let hasFailed = false;
  let isTaken = false;
  own.onresult = ({ resultIndex, results }) => {
    if (own !== session || !mayListen()) return;
    wait = 0;
    let phrase = '';
    for (const result of [...Array.from(results)].slice(resultIndex)) {
      const { transcript } = result[0]!;
      if (result.isFinal) phrase += `${transcript} `;
      else writeBubble(transcript, 'user');
    }
    if (phrase.trim()) heard(phrase.trim());
  };
  own.onerror = ({ error }) => {
    if (own !== session) return;
    hasFailed = true;
    // Browsers have one session for all their pages. Begun anew at once, it would end the one that ended it.
    isTaken = error === 'aborted';
    if (error !== 'not-allowed' && error !== 'service-not-allowed') return;
    isDenied = true;
    updateMicBadge();
  };
  own.onend = () => {
    if (own !== session) return;
    session = undefined;
    updateMicBadge();
    if (isDenied || !mayListen()) return;
    wait = isTaken || (hasFailed && performance.now() - startedAt < QUICK_MS) ? Math.min(LONGEST_WAIT_MS, wait * 2 || 1000) : 0;
    if (wait) nextStart = setTimeout(startListening, wait);
    else startListening();
  };
  try {
    own.start();
  } catch {
    if (session === own) session = undefined;
  }
  updateMicBadge();
}

export function stopListening(): void {
  clearTimeout(nextStart);
  const ended = session;
  session = undefined;
  try {
    ended?.abort();
  } catch {
    // Ended already.
  }
  updateMicBadge();
}

/** Somebody turned to him: what failed before counts no more. */
export function listenAtOnce(): void {
  wait = 0;
  startListening();
}

export function listenInSight(): void {
  if (document.hidden) stopListening();
  else if (voice.active && !isDenied) {
    startListening();
    // Phones open the microphone within a press only.
    armGestureFallback();
  }
}

/** In another language from now on. */
export function listenAnew(): void {
  if (!session || isPaused) return;
  stopListening();
  startListening();
}

export function pauseListeningForSpeech(): void {
  isPaused = true;
  stopListening();
}

/** He is silent. Whoever only silenced him decides themselves whether he listens again. */
export function speechIsOver({ listens }: { listens: boolean }): void {
  isPaused = false;
  if (listens) startListening();
  else updateMicBadge();
}

export const isListening = (): boolean => !!session && !isDenied;

export function updateMicBadge(): void {
  const { micBadge } = parts;
  const { classList } = micBadge;
  const listens = voice.active && isListening() && !isPaused;
  classList.toggle('is-listening', listens);
  classList.toggle('is-speaking', isPaused);
  classList.toggle('is-muted', !voice.active);
  micBadge.ariaPressed = String(!voice.active);
  micBadge.hidden = !speechRecognizer();
  if (isAtRest() && !parts.character.matches('.is-walking')) setState(listens ? 'listen' : 'idle');
}

/** A refused microphone is asked for again with the person's next press. */
export function armGestureFallback(): void {
  const armed = new AbortController();
  for (const gesture of ['click', 'keydown', 'touchstart'])
    document.addEventListener(
      gesture,
      () => {
        armed.abort();
        startListening();
      },
      { signal: armed.signal, passive: true },
    );
}
