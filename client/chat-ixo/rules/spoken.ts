// What an utterance is: an order to IXO, a press on a button, or words to write.

const GREETING = '(?:(?:hey|okay|ok|hallo|hello|hola)\\s+)?';
const NAME = '(?:i\\.?\\s?x\\.?\\s?o\\.?|ikso)(?![\\p{L}\\p{N}])[\\s,.:!-]*';

/** The wake phrase at its beginning; what follows is the order. */
const WAKE = new RegExp(`^\\s*${GREETING}${NAME}`, 'iu');
/** Nothing but one of the buttons over the writing box. */
const POLISH = new RegExp(`^\\s*${GREETING}(?:${NAME})?(improve|verbessern|translate|übersetzen)[\\s.!]*$`, 'iu');

export const orderIn = (words: string): string | undefined => (WAKE.test(words) ? words.replace(WAKE, '').trim() : undefined);

export function polishIn(words: string): 'improve' | 'translate' | undefined {
  const [, word] = POLISH.exec(words) ?? [];
  if (!word) return undefined;
  return /^(?:improve|verbessern)$/iu.test(word) ? 'improve' : 'translate';
}

/** Spoken words after written ones. */
export const joined = (before: string, words: string): string => (before.trim() ? `${before.trimEnd()} ${words.trim()}` : words.trim());

interface DeviceVoice {
  lang: string;
}

/** The device's voice for a language, of its own region first. */
export function voiceFor<Voice extends DeviceVoice>(code: string, voices: readonly Voice[]): Voice | undefined {
  if (!code) return undefined;
  const wanted = code.toLowerCase();
  const base = wanted.split('-')[0];
  return (
    voices.find(({ lang }) => lang.toLowerCase() === wanted) ?? voices.find(({ lang }) => lang.toLowerCase().split(/[-_]/)[0] === base)
  );
}
