// What he says, shown over his head and spoken, and the language in which he says it.
import { writeBubble } from './bubble.ts';
import { ixoSpeechLocale } from './rules/languages.ts';
import { ixoLanguage } from './rules/message-language.ts';
import { listenAnew } from './voice/listening.ts';
import { speak } from './voice/speech.ts';
import { voice } from './voice/voice.ts';

export function showBubble(text: string, from: 'ixo' | 'user' = 'ixo'): void {
  writeBubble(text, from);
  if (from === 'ixo') speak(text);
}

/** Goes on in the language of a message, or in the one that was asked for. */
export function rememberLanguage(text: string, explicit = ''): void {
  const locale = ixoSpeechLocale(explicit || ixoLanguage(text, voice.locale), voice.locale);
  if (locale === voice.locale) return;
  voice.locale = locale;
  listenAnew();
}
