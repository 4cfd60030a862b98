// The languages he speaks: when somebody asks for one, and the locale that voice and ear then use.
import { ixoArabicText } from './arabic.ts';
import { normalised, withoutAddress, withoutEndSigns } from './words.ts';

const LOCALES = new Map(
  Object.entries({ en: 'en-GB', de: 'de-DE', it: 'it-IT', fr: 'fr-FR', es: 'es-ES', pt: 'pt-PT', ar: 'ar-SA' } as Record<string, string>),
);

const NAMES = new Map<string, string>(
  Object.entries({
    ar: 'arabic arabisch arabo arabe árabe',
    en: 'english englisch inglese anglais inglés inglês',
    de: 'german deutsch tedesco allemand alemán alemão',
    it: 'italian italiano italienisch italien',
    fr: 'french français französisch francese francés francês',
    es: 'spanish español spanisch spagnolo espagnol espanhol',
    pt: 'portuguese português portugues portugiesisch portoghese portugais',
  }).flatMap(([code, names]) => names.split(' ').map((name) => [name, code])),
);

const PLEASE_IN_ARABIC = '(?:من فضلك|لو سمحت)';
const IN_ARABIC = new RegExp(
  `^(?:(?:(?:تحدث|تكلم|احك|اجب|رد|كلمني)(?: معي)?(?: ${PLEASE_IN_ARABIC})?|اريد ان نتحدث|اريد التحدث|لنواصل الحديث) )?` +
    `(?:ب|باللغة )?(?:العربية|عربية|عربي)(?: ${PLEASE_IN_ARABIC})?$`,
);

const SPEAK = [
  '(?:please )?(?:speak|talk to me in|answer in|switch to)',
  '(?:sprich|sprechen sie|antworte)(?: bitte)?(?: auf)?',
  '(?:parla|parli|rispondi)(?: in)?',
  '(?:parle|parlez|réponds|répondez)(?: en)?',
  '(?:habla|hable|responde)(?: en)?',
  '(?:fala|fale|responde)(?: em)?',
].join('|');
const IN_A_LANGUAGE = new RegExp(`^(?:(?:${SPEAK}) )?(\\p{L}+)(?: (?:bitte|please|per favore|s'il vous plaît|por favor))?$`, 'u');

/** The language that a message asks for when it asks for nothing else, or ''. */
export function ixoRequestedLanguage(message: unknown): string {
  if (IN_ARABIC.test(ixoArabicText(message))) return 'ar';
  const text = withoutAddress(withoutEndSigns(normalised(message).trim()));
  return NAMES.get(IN_A_LANGUAGE.exec(text)?.[1] ?? '') ?? '';
}

const isArabicLocale = (locale: string): boolean => /^ar-[a-z]{2}$/i.test(locale);

/** The locale for a language however it is named. A regional Arabic stays as it is. */
export function ixoSpeechLocale(language: unknown, fallback = 'en-GB'): string {
  const name = String(language ?? '').trim();
  const code = ixoRequestedLanguage(name) || name.toLowerCase();
  if (code === 'ar' && isArabicLocale(fallback)) return fallback;
  const [, spoken, region] = /^([a-z]{2,3})-([a-z]{2})$/i.exec(name) ?? [];
  return spoken && region ? `${spoken.toLowerCase()}-${region.toUpperCase()}` : (LOCALES.get(code) ?? fallback);
}

export const languageOf = (locale: string): string => locale.toLowerCase().split('-')[0]!;
