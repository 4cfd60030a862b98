// What he says, in the bubble over his head, and the language in which he says it.

import { parts } from './parts.ts';
import { ixoSpeechLocale } from './rules/languages.ts';
import { ixoLanguage } from './rules/message-language.ts';

const SHOWN_MS = 15_000;
let hides: ReturnType<typeof setTimeout> | undefined;

export function showBubble(text: string, from: 'ixo' | 'user' = 'ixo'): void {
  clearTimeout(hides);
  parts.line.textContent = text;
  if (from === 'ixo') {
    parts.answer.textContent = text;
    // Over his head it would be cut off.
    parts.panel.classList.toggle('has-long-answer', parts.line.scrollHeight > parts.line.clientHeight);
  }
  parts.bubble.classList.toggle('from-user', from === 'user');
  parts.bubble.classList.add('is-visible');
  hides = setTimeout(() => parts.bubble.classList.remove('is-visible'), SHOWN_MS);
}

export function emptyBubble(): void {
  clearTimeout(hides);
  parts.bubble.classList.remove('is-visible');
  parts.line.textContent = parts.answer.textContent = '';
}

/** The language of the conversation. */
export let conversationLocale = ixoSpeechLocale(navigator.language);

/** Goes on in the language of a message, or in the one that was asked for. */
export function rememberLanguage(text: string, explicit = ''): void {
  conversationLocale = ixoSpeechLocale(explicit || ixoLanguage(text, conversationLocale), conversationLocale);
}
