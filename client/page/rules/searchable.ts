// One folding of letters for every search: whoever looks for "jose" or "strasse" finds José and Straße, however their letters are put
// together.

/** Letters that stay one piece when their accents are taken off. */
const WHOLE: Readonly<Record<string, string>> = { ß: 'ss', æ: 'ae', œ: 'oe', ø: 'o', ł: 'l', đ: 'd', ı: 'i', ς: 'σ' };
const ACCENTS = /[\u0300-\u036f]/g;
const APOSTROPHES = /[‘’‛ʼʹ′´]/g;
const isPlain = (text: string): boolean => !/[^\0-\x7f]/.test(text);

/** A text as searches compare it. What holds for words holds for the text in which they are looked for. */
export function searchable(text: string): string {
  if (isPlain(text)) return text.toLowerCase();
  const bare = text.normalize('NFD').replace(ACCENTS, '').normalize('NFC').toLowerCase();
  return bare.replace(APOSTROPHES, "'").replace(/[ßæœøłđıς]/g, (letter) => WHOLE[letter]!);
}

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
