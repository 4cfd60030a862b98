// What he answers without the server, and where that ends.
import { ixoArabicUnsafeNavigation } from './arabic.ts';
import { ixoRequestedLanguage, ixoSpeechLocale } from './languages.ts';
import { REPLY_TEXTS } from './reply-texts.ts';
import { hasQuotes, namesOutsideFirm, normalised, wholeWord } from './words.ts';

interface IxoLanguageSwitch {
  /** The speech locale. */
  language: string;
  reply: string;
}

const textsIn = new Map(
  Object.entries(REPLY_TEXTS).map(([language, texts]) => [
    language,
    new Map(Object.entries({ ...texts, 'authorised:messages': texts.chat! })),
  ]),
);

/** The answer in a language; in any that he has no texts for, the English one. */
export function ixoLocalizedReply(id: string, english: string, language: string): string {
  const texts = textsIn.get(language);
  return texts?.get(id) ?? texts?.get('generic') ?? english;
}

export function ixoLanguageChange(message: unknown): IxoLanguageSwitch | undefined {
  const code = ixoRequestedLanguage(message);
  if (!code) return;
  const reply = ixoLocalizedReply('language', 'Of course. We can continue in English. How can I help?', code);
  return { language: ixoSpeechLocale(code), reply };
}

const REFUSED = wholeWord(
  'nicht|kein(?:e|en|em|er|es)?|fehler|ohne|passwort|quellcode|non|senza|errore|password|ne|pas|sans|erreur|mot de passe|' +
    'no|sin|error|contraseña|não|sem|falha|palavra-passe',
);

/** A negation, a secret, a quotation or somebody else's firm: the server answers, and nothing opens by itself. */
export function ixoUnsafeNavigation(message: unknown): boolean {
  const text = normalised(message);
  return ixoArabicUnsafeNavigation(message) || hasQuotes(text) || namesOutsideFirm(text) || REFUSED.test(text);
}
