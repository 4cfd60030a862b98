// Speaks his lines one after another, each by a voice of its own language. His ear is closed until the last has ended.
import { conversation, isSignInShown } from '../conversation.ts';
import { body, isBusyWith, setMode } from '../mode.ts';
import { parts } from '../parts.ts';
import { ixoSpeechLocale } from '../rules/languages.ts';
import { detectLangHint, pickVoiceFor, spokenParts, VOICE_PROFILES } from '../rules/voice.ts';
import { pauseListeningForSpeech, speechIsOver } from './listening.ts';
import { pulseFlap, startFlapFallback, stopFlap } from './mouth.ts';
import { voice } from './voice.ts';
import { voiceProfile } from './voice-profile.ts';

/** Raised whenever he is silenced; what the browser still tells of earlier lines is late. */
let generation = 0;
let pending = 0;
let sounding: SpeechSynthesisUtterance | undefined;

export const lineNowSounding = (): string | undefined => sounding?.text;

const maySpeak = (): boolean => voice.active && !isSignInShown() && !parts.character.matches('.is-dormant');

function atRest(): void {
  if (conversation.busy) return;
  if (isBusyWith('is-talking')) setMode();
  parts.status.textContent = 'Ready when you are';
}

export function speak(text: string): void {
  if (!maySpeak() || !text || !('speechSynthesis' in window) || !('SpeechSynthesisUtterance' in window)) return;
  const { locale } = voice;
  const found = pickVoiceFor(text, speechSynthesis.getVoices(), { locale, profile: voiceProfile() });
  const lang = found?.lang ?? ixoSpeechLocale(detectLangHint(text, locale), locale);
  const { pitch, rate } = VOICE_PROFILES[voiceProfile()]!;
  for (const part of spokenParts(text)) {
    const line = new SpeechSynthesisUtterance(part);
    if (found) line.voice = found;
    queue(Object.assign(line, { lang, pitch, rate }));
  }
}

function queue(line: SpeechSynthesisUtterance): void {
  const own = generation;
  let isSettled = false;
  const isLate = (): boolean => isSettled || own !== generation;

  pending++;
  pauseListeningForSpeech();
  line.onstart = () => {
    if (isLate() || !maySpeak()) return;
    sounding = line;
    body.avatar?.speakStart(line.text);
    setMode('is-talking');
    startFlapFallback();
    parts.status.textContent = 'Talking…';
    pauseListeningForSpeech();
  };
  line.onboundary = ({ name, charIndex }) => {
    if (isLate() || sounding !== line || (name && name !== 'word')) return;
    body.avatar?.boundary(charIndex);
    pulseFlap();
  };
  const ended = (): void => {
    if (isLate()) return;
    isSettled = true;
    pending = Math.max(0, pending - 1);
    if (sounding === line) {
      sounding = undefined;
      body.avatar?.speakEnd();
    }
    stopFlap();
    if (pending > 0) return;
    atRest();
    speechIsOver({ listens: true });
  };
  line.onend = line.onerror = ended;
  try {
    speechSynthesis.speak(line);
  } catch {
    ended();
  }
}

export function cancelIxoSpeech(): void {
  generation++;
  if (pending > 0) speechSynthesis.cancel();
  pending = 0;
  sounding = undefined;
  body.avatar?.speakEnd();
  stopFlap();
  atRest();
  speechIsOver({ listens: false });
}
