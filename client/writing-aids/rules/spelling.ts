/** Finds a word as a whole: no letter, number or underscore of any script stands beside it. */
function spellingPattern(word: string): RegExp {
  const literal = word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`(?<![\\p{L}\\p{N}_])${literal}(?![\\p{L}\\p{N}_])`, 'gu');
}

/** Where the word stands, the last place first, so that what is replaced moves no earlier place. The word at the caret is left out. */
export function placesOf(text: string, word: string, caret: number | undefined): number[] {
  return [...text.matchAll(spellingPattern(word))]
    .map(({ index }) => index)
    .filter((start) => caret === undefined || caret < start || caret > start + word.length)
    .reverse();
}

/** Two letters in a row, of any script, are worth a look. */
export const hasWords = (text: string): boolean => /\p{L}{2}/u.test(text);
