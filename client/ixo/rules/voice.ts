// Which of the device's voices speaks a line, and how. A voice of another language never does.
import { ixoSpeechLocale } from './languages.ts';
import { ixoLanguage } from './message-language.ts';

interface IxoVoiceProfile {
  pitch: number;
  rate: number;
  /** Which of the comparable voices. */
  preferRavav: number;
}

export const VOICE_PROFILES: readonly IxoVoiceProfile[] = [
  { pitch: 1, rate: 1, preferRavav: 0 },
  { pitch: 1.08, rate: 1.03, preferRavav: 1 },
  { pitch: 0.9, rate: 0.97, preferRavav: 2 },
  { pitch: 1.03, rate: 1.08, preferRavav: 3 },
];

/** What tells a language by its letters alone. Japanese mixes Chinese signs with its own, so it is asked first. */
const LANG_HINT_PATTERNS: readonly [code: string, letters: RegExp][] = [
  ['ja', /[\u3040-\u30ff]/],
  ['zh', /[\u4e00-\u9fff]/],
  ['ko', /[\uac00-\ud7af]/],
  ['ru', /[\u0400-\u04ff]/],
  ['ar', /[\u0600-\u06ff]/],
  ['he', /[\u0590-\u05ff]/],
  ['el', /[\u0370-\u03ff]/],
  ['th', /[\u0e00-\u0e7f]/],
  ['hi', /[\u0900-\u097f]/],
];

export const detectLangHint = (text: string, locale: string): string =>
  LANG_HINT_PATTERNS.find(([, letters]) => letters.test(text))?.[0] ?? ixoLanguage(text, locale);

/** Some browsers break off after 14 seconds, tell nothing of it, and say nothing more. So long a part is surely shorter. */
const MOST_SPOKEN = 160;
/** Signs that each stand for a syllable or a word. */
const MOST_SIGNS = 50;
const SIGNS = /[\u3040-\u30ff\u4e00-\u9fff\uac00-\ud7af]/;
/** Where a voice rests, the best place first. */
const RESTS = [/^.*(?:[.!?…:](?=\s)|[。！？])/s, /^.*(?:[,;](?=\s)|[、，])/s, /^.*\S(?=\s)/s];

/** A line in parts that are spoken one after another. */
export function spokenParts(text: string): string[] {
  const most = SIGNS.test(text) ? MOST_SIGNS : MOST_SPOKEN;
  const parts: string[] = [];
  let rest = text.trim();
  while (rest.length > most) {
    const near = rest.slice(0, most);
    const part = RESTS.map((end) => near.match(end)?.[0]).find(Boolean) ?? near;
    parts.push(part);
    rest = rest.slice(part.length).trim();
  }
  return [...parts, rest];
}

interface Voice {
  name: string;
  lang?: string;
  localService?: boolean;
}

function voiceQualityScore({ name, localService }: Voice): number {
  const isGood = /natural|neural|premium|enhanced|studio/i.test(name);
  const isPoor = /compact|espeak|robot/i.test(name);
  return (isGood ? 3 : 0) + (localService === false ? 1 : 0) - (isPoor ? 3 : 0);
}

export function pickVoiceFor<Found extends Voice>(
  text: string,
  voices: readonly Found[],
  { locale, profile }: { locale: string; profile: number },
): Found | undefined {
  const hint = detectLangHint(text, locale);
  const wanted = ixoSpeechLocale(hint, locale).toLowerCase();
  const language = hint || wanted.split('-')[0]!;
  const rank = (voice: Voice): number => voiceQualityScore(voice) + (voice.lang?.toLowerCase() === wanted ? 1 : 0);
  const pool = voices.filter(({ lang }) => lang?.toLowerCase().startsWith(language)).sort((one, other) => rank(other) - rank(one));
  const best = pool[0] && voiceQualityScore(pool[0]);
  const comparable = pool.filter((voice) => voiceQualityScore(voice) >= best! - 1);
  return comparable[Math.min(VOICE_PROFILES[profile]!.preferRavav, comparable.length - 1)];
}
