// The words of the letter, line by line, as somebody reads them aloud.
import { letterPageBodies } from '../pages/pages.ts';

const LINES = 'p, div, li, h1, h2, h3, h4, h5, h6, blockquote, td, th';

export interface WrittenLine {
  line: HTMLElement;
  words: string;
}

/** Every line that says something, but none in what `left` names. */
export const linesIn = (content: Element, left?: string): WrittenLine[] =>
  [...content.querySelectorAll<HTMLElement>(LINES)]
    .filter((line) => !line.querySelector(LINES) && !(left && line.closest(left)))
    .map((line) => ({ line, words: wordsOf(line) }))
    .filter(({ words }) => words !== '');

function wordsOf(line: HTMLElement): string {
  const copy = line.cloneNode(true) as HTMLElement;
  for (const lineBreak of copy.querySelectorAll('br')) lineBreak.replaceWith('\n');
  return copy.textContent!.replace(/\n{2,}/g, '\n').trim();
}

/** What each page says: its pictures say nothing to whoever can't see them. */
export const letterPageWords = (): string[] =>
  letterPageBodies().map((body) =>
    linesIn(body)
      .map(({ words }) => words)
      .join('\n'),
  );
