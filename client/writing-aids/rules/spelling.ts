/** Finds a word as a whole: no letter, number or underscore of any script stands beside it. */
function spellingPattern(word: string): RegExp {
  const literal = word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`(?<![\\p{L}\\p{N}_])${literal}(?![\\p{L}\\p{N}_])`, 'gu');
}

/** Addresses, tags, codes and names of users and files hold only as they are written. Words in capitals may be names, too. */
const EXACT = /[@#/\\_\d]|\p{L}\p{Lu}|\p{L}\.\p{L}/u;

/** Where the word stands, the last place first, so that what is replaced moves no earlier place. The word at the caret is left out. */
export function placesOf(text: string, word: string, caret: number | undefined): number[] {
  const exact = [...text.matchAll(/\S+/g)].filter(([part]) => EXACT.test(part));
  return [...text.matchAll(spellingPattern(word))]
    .map(({ index }) => index)
    .filter((start) => caret === undefined || caret < start || caret > start + word.length)
    .filter((start) => !exact.some(({ index, 0: part }) => start >= index && start < index + part.length))
    .reverse();
}

/** Two letters in a row, of any script, are worth a look. */
export const hasWords = (text: string): boolean => /\p{L}{2}/u.test(text);
