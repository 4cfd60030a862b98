// One folding of letters for every search: whoever looks for "jose" or "strasse" finds José and Straße, however their letters are put
// together.

/** Letters that stay one piece when their accents are taken off, and Arabic ones that keyboards and people write in two ways. */
const WHOLE: Readonly<Record<string, string>> = {
  ...{ ß: 'ss', æ: 'ae', œ: 'oe', ø: 'o', ł: 'l', đ: 'd', ı: 'i', ς: 'σ' },
  ...{ ى: 'ي', ی: 'ي', ک: 'ك', ة: 'ه' },
};
/** Also what people leave out who write Arabic (hamza, vowel signs, the line that widens a word), Hebrew (points) or Hindi (the dot below). */
const ACCENTS = /[\u0300-\u036f\u0591-\u05bd\u05bf\u05c1\u05c2\u05c4\u05c5\u05c7\u0640\u064b-\u0655\u0670\u093c]/g;
const APOSTROPHES = /[‘’‛ʼʹ′´]/g;
const isPlain = (text: string): boolean => !/[^\0-\x7f]/.test(text);

/** Japanese input methods write letters, digits and signs as wide as a Japanese letter. */
export const withoutWideSigns = (text: string): string =>
  text.replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0));

/** A text as searches compare it. What holds for words holds for the text in which they are looked for. */
export function searchable(text: string): string {
  if (isPlain(text)) return text.toLowerCase();
  const bare = withoutWideSigns(text).normalize('NFD').replace(ACCENTS, '').normalize('NFC').toLowerCase();
  return bare.replace(APOSTROPHES, "'").replace(/[ßæœøłđıςىیکة]/g, (letter) => WHOLE[letter]!);
}

/** Whether a text is in a script where one or two letters are a word or a name. Most of these have no blanks between the words. */
export const hasShortWords = (text: string): boolean =>
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}]/u.test(text);

/** Where words that were made `searchable` stand in a text as it is written. */
export function placeOfWords(text: string, words: string): { from: number; to: number } | undefined {
  const at = words ? searchable(text).indexOf(words) : -1;
  if (at < 0) return undefined;
  if (isPlain(text)) return { from: at, to: at + words.length };
  // A letter can be longer there than here, or shorter.
  const lengthTo = (end: number): number => searchable(text.slice(0, end)).length;
  let from = 0;
  while (lengthTo(from + 1) <= at) from += 1;
  let to = from + 1;
  while (to < text.length && (lengthTo(to) < at + words.length || lengthTo(to + 1) === lengthTo(to))) to += 1;
  return { from, to };
}
