// What he says, shown over his head and spoken, and the language in which he says it.
import { writeBubble } from './bubble.ts';
import { conversation } from './conversation.ts';
import { ixoSpeechLocale } from './rules/languages.ts';
import { spokenLanguage } from './rules/message-language.ts';
import { listenAnew } from './voice/listening.ts';
import { speak } from './voice/speech.ts';
import { voice } from './voice/voice.ts';

export function showBubble(text: string, from: 'ixo' | 'user' = 'ixo'): void {
  // A yes answers his last question only.
  conversation.takesWords = false;
  writeBubble(text, from);
  if (from === 'ixo') speak(text);
}

/** Goes on in the language of a message, or in the one that was asked for. */
export function rememberLanguage(text: string, explicit = ''): void {
  const locale = ixoSpeechLocale(explicit || spokenLanguage(text, voice.locale), voice.locale);
  if (locale === voice.locale) return;
  voice.locale = locale;
  listenAnew();
}
