// Finds drawings by words, the best match first.
import type { Drawn } from './drawn.ts';

const wordsOf = (text: string): string[] => text.toLowerCase().match(/\p{L}+/gu) ?? [];

export function matchingDrawings(drawings: readonly Drawn[], query: string): Drawn[] {
  const wanted = wordsOf(query);
  const score = ({ label, words }: Drawn): number => {
    const held = wordsOf(`${label} ${words}`);
    const title = wordsOf(label);
    return wanted.reduce((sum, word) => {
      if (!held.some((one) => one === word || (word.length > 2 && one.startsWith(word)))) return sum;
      return sum + (title.includes(word) ? 3 : 2);
    }, 0);
  };
  return drawings
    .map((drawing) => ({ drawing, points: score(drawing) }))
    .filter(({ points }) => points > 0)
    .sort((one, other) => other.points - one.points)
    .map(({ drawing }) => drawing);
}
