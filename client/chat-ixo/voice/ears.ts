// IXO listens: to write down what is said, or to interpret between two people. Only a press begins it, and a page that nobody sees hears nothing.
import { leaveMicrophone, takeMicrophone } from '#page/device/microphone.ts';
import { speechRecognizer } from '#page/device/speech-recognition.ts';
import { nativeApp } from '#windows/apps/native-app.ts';
import { turn as boxTurn, field, write } from '../box.ts';
import { language, nameOf, type Side } from '../languages.ts';
import { joined, orderIn } from '../rules/spoken.ts';
import { serverStatus } from '../server.ts';
import { note } from '../status.ts';
import { appEars } from './app-ears.ts';
import { deviceEars } from './device-ears.ts';
import { ear } from './say.ts';
import { serverEars } from './server-ears.ts';

export type Mode = 'dictate' | 'interpret';
export interface Ears {
  /** Hears nothing for a while. */
  hold(quiet: boolean): void;
  stop(): void;
}
/** What each way of hearing is told, and where it brings what it heard. */
export interface Hearing {
  mode: Mode;
  /** The language's tag, or empty. */
  code: string;
  /** Words that may still change. */
  hears(words: string): void;
  /** A finished utterance. */
  heard(words: string): void;
  /** It hears no more; with words, why. */
  failed(words: string): void;
  /** The browser can't hear by itself after all. */
  lostService(): void;
}

const NOT_HERE = 'This device cannot hear by itself, and speech to text is not set up on this server yet.';

let ears: Ears | undefined;
let earsMode: Mode | '' = '';
export let turn: Side | '' = '';
/** Numbers the starts: one that is overtaken ends itself. */
let starts = 0;

export const isHearing = (mode: Mode): boolean => earsMode === mode;
ear.hold = (quiet) => ears?.hold(quiet);

/** Where finished utterances go, and who shows that he listens. */
const around = { take: (_words: string): void => {}, mark: (): void => {} };
export function connect(take: (words: string) => void, mark: () => void): void {
  Object.assign(around, { take, mark });
}

export function listeningNote(): string {
  const mine = nameOf('mine');
  if (earsMode === 'dictate') return `Listening in ${mine}… Say "IXO" and what he should do. Press again to stop.`;
  if (earsMode !== 'interpret') return '';
  return `Interpreting ${mine} ⇄ ${nameOf('other') || 'the other language'}${turn ? ` - listening for ${nameOf(turn)}` : ''}… Press again to stop.`;
}

/** Without words the note stays as it is. */
export function stopListening(words?: string): void {
  starts += 1;
  const ended = ears;
  ears = undefined;
  earsMode = turn = '';
  ended?.stop();
  leaveMicrophone(letGo);
  around.mark();
  if (words !== undefined) note(words);
}

const LATE_MS = 8000;
const letGo = (): void => stopListening('IXO stopped listening.');

type Way = 'app' | 'device' | 'server';

async function wayFor(mode: Mode, canServer: boolean): Promise<Way> {
  const app = nativeApp()?.SpeechRecognition;
  if (
    await app?.available().then(
      ({ available }) => available,
      () => false,
    )
  )
    return 'app';
  return speechRecognizer() && !(mode === 'interpret' && canServer) ? 'device' : 'server';
}

export async function listen(
  mode: Mode,
  { again = false, speaker = 'mine' as Side, way: forced = undefined as Way | undefined } = {},
): Promise<void> {
  if (isHearing(mode) && !again) {
    stopListening('IXO stopped listening.');
    return;
  }
  stopListening();
  const own = starts;
  // By then people speak of something else, and have not pressed for that.
  const late = setTimeout(() => own === starts && stopListening('IXO could not listen.'), LATE_MS);
  const { text, listen: canServer } = await serverStatus();
  clearTimeout(late);
  if (own !== starts) return;
  if (mode === 'interpret' && !text) return note("IXO's translation is not connected on this server yet.");
  let way = forced ?? (await wayFor(mode, canServer));
  if (own !== starts) return;
  if (mode === 'interpret' && way !== 'server' && !language('other')?.code) {
    if (!canServer) return note('Choose the other language - or let them write first, and IXO knows it.');
    way = 'server';
  }
  if (way === 'server' && !canServer) return note(NOT_HERE);
  const side = mode === 'interpret' && way !== 'server' ? speaker : '';
  const hearing = hearingFor(mode, way, language(side || 'mine')?.code ?? '', own, canServer);
  takeMicrophone(letGo);
  try {
    const started = await { app: appEars, device: deviceEars, server: serverEars }[way](hearing);
    // Another press came meanwhile, or the page was left.
    if (own !== starts || document.hidden) {
      started.stop();
      return;
    }
    ears = started;
    earsMode = mode;
    turn = side;
    around.mark();
    note(listeningNote());
  } catch (failure) {
    if (own !== starts) return;
    const isRefused = ['NotAllowedError', 'SecurityError'].includes((failure as Error).name);
    stopListening(isRefused ? '' : (failure as Error).message);
  }
}

function hearingFor(mode: Mode, way: Way, code: string, own: number, canServer: boolean): Hearing {
  /** What stood in the box before the words that are being said. */
  let before = field().value;
  let shown = before;
  const isOwn = (): boolean => own === starts;
  // What the server wrote down is whole, and may be the name of a button.
  const writesItself = (words: string): boolean => mode === 'dictate' && way !== 'server' && orderIn(words) === undefined;
  const follow = (): void => {
    if (field().value === shown) return;
    // The writer typed on: what was said so far stays as it stands there now.
    before = shown = field().value;
    if (saidIn === boxTurn && said) {
      gone = said;
      isKept = true;
    }
  };
  /** Of the utterance under way: what the box shows of it, and what has left with the box, sent or in another chat. */
  let said = '';
  let gone = '';
  let isKept = false;
  let saidIn = boxTurn;
  const stillToWrite = (words: string): string => {
    follow();
    if (saidIn !== boxTurn) {
      gone = said;
      isKept = false;
    }
    saidIn = boxTurn;
    if (!gone) return words;
    if (words.toLowerCase().startsWith(gone.toLowerCase())) return words.slice(gone.length).replace(/^[\s.,;:!?]+/, '');
    // Recognition has changed its mind about words that stand there already.
    return isKept ? words.split(' ').slice(gone.split(' ').length).join(' ') : '';
  };
  return {
    mode,
    code,
    hears(all) {
      const words = stillToWrite(all);
      if (!isOwn() || !words.trim() || !writesItself(words)) return;
      said = all;
      shown = joined(before, words);
      write(shown);
    },
    heard(all) {
      const words = stillToWrite(all);
      said = gone = '';
      if (!isOwn() || !words.trim()) return;
      if (writesItself(words)) write(joined(before, words));
      else {
        if (mode === 'dictate' && field().value !== before) write(before);
        around.take(words);
      }
      before = shown = field().value;
    },
    failed(words) {
      if (isOwn()) stopListening(words);
    },
    lostService() {
      if (!isOwn()) return;
      if (canServer) void listen(mode, { again: true, way: 'server' });
      else stopListening(NOT_HERE);
    },
  };
}

document.addEventListener('visibilitychange', () => {
  if (document.hidden && earsMode) stopListening('IXO stopped listening.');
});
