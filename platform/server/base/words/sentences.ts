// Where a sentence ends, and which words are none: plain rules that change a text leave figures and addresses as they are.

const SHORTENED =
  /(?:^|[\s(])(?:dr|mr|mrs|ms|prof|st|nr|ca|approx|vs|dipl|mag|inc|co|ltd|str|tel|art|abs|inkl|exkl|zzgl|evtl|ggf|vgl|e\.g|i\.e|z\.b|u\.a|bzw)\.$/i;
/** "24. Dezember", "im 14. Stock", "No. 12". */
const COUNTED =
  /(?:\d\.\s+(?:Jän|Jan|Feb|Mär|Apr|Mai|Jun|Jul|Aug|Sep|Okt|Nov|Dez|Stock|Etage|Bezirk|Jahr|Quartal|Woche)\p{Ll}*|(?<!\p{L})no\.\s+\d+)$/iu;

/** The sentences of a line, each with the blanks behind it. A stop inside "4.500", or behind "Dr", ends none. */
export function sentencesOf(line: string): string[] {
  const sentences: string[] = [];
  let begin = 0;
  for (const { index, 0: stop } of line.matchAll(/(?<![.!?])[.!?]+["”“’')]*\s+/g)) {
    const end = index + stop.length;
    const next = line[end];
    if (next === undefined || /\p{Ll}/u.test(next) || SHORTENED.test(line.slice(Math.max(begin, index - 8), index + 1))) continue;
    if (COUNTED.test(line.slice(Math.max(begin, index - 3), end) + /^[\p{L}\d]+/u.exec(line.slice(end, end + 12))?.[0])) continue;
    sentences.push(line.slice(begin, end));
    begin = end;
  }
  return begin < line.length ? [...sentences, line.slice(begin)] : sentences;
}

/** A mail or web address, and whatever else has a sign within it. */
export const isAddress = (word: string): boolean => /:\/\/|@|[\p{L}\p{N}]\.\p{L}/u.test(word);

/** Changes the words of a text, and leaves its addresses letter by letter. */
export function besideAddresses(text: string, change: (words: string, isLast: boolean) => string): string {
  if (!/[.@]/.test(text)) return change(text, true);
  const parts: { words: string; stays: boolean }[] = [];
  for (const words of text.split(/(?<!\s)(?=\s)|(?<=\s)(?!\s)/)) {
    const stays = isAddress(words);
    const last = parts.at(-1);
    if (last && !last.stays && !stays) last.words += words;
    else parts.push({ words, stays });
  }
  return parts.map(({ words, stays }, place) => (stays ? words : change(words, place === parts.length - 1))).join('');
}
