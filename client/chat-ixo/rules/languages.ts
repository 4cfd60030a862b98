export interface Language {
  /** In English: shown, and exchanged with the server. */
  name: string;
  /** For speech and spelling; empty where none is known. */
  code: string;
}

const TABLE =
  'English en-GB, German de-DE, Spanish es-ES, French fr-FR, Italian it-IT, Portuguese pt-PT, Dutch nl-NL, Polish pl-PL, Czech cs-CZ, ' +
  'Slovak sk-SK, Hungarian hu-HU, Romanian ro-RO, Bulgarian bg-BG, Croatian hr-HR, Serbian sr-RS, Slovenian sl-SI, Greek el-GR, ' +
  'Turkish tr-TR, Russian ru-RU, Ukrainian uk-UA, Arabic ar-SA, Hebrew he-IL, Persian fa-IR, Hindi hi-IN, Urdu ur-PK, Bengali bn-IN, ' +
  'Chinese zh-CN, Cantonese zh-HK, Japanese ja-JP, Korean ko-KR, Thai th-TH, Vietnamese vi-VN, Indonesian id-ID, Malay ms-MY, ' +
  'Filipino fil-PH, Swahili sw-KE, Swedish sv-SE, Norwegian nb-NO, Danish da-DK, Finnish fi-FI, Albanian sq-AL, Catalan ca-ES';

/** What is offered, in this order; the first of two that fit counts. A language chosen by another name joins it until the page ends. */
export const LANGUAGES: Language[] = TABLE.split(', ').map((row) => {
  const [name = '', code = ''] = row.split(' ');
  return { name, code };
});

export function languageNamed(name: string): Language | undefined {
  const wanted = name.trim().toLowerCase();
  return LANGUAGES.find((language) => language.name.toLowerCase() === wanted);
}

/** Also one that is not offered, when it can be a language's name. */
export function languageFor(name: string): Language | undefined {
  const trimmed = name.trim();
  return languageNamed(trimmed) ?? (/^[\p{L}\p{M} ()'’-]{2,40}$/u.test(trimmed) ? { name: trimmed, code: '' } : undefined);
}

/** The language of a browser that names it by a tag such as "de-AT". */
export function deviceLanguage(tag: string | undefined): Language {
  const [wanted] = (tag || 'en').toLowerCase().split('-');
  return LANGUAGES.find(({ code }) => code.split('-')[0] === wanted) ?? LANGUAGES[0]!;
}
