// The letter's lines as the drafting service rewords them. Each answer goes back into its own line, so that lists, alignment, empty lines,
// the date and the address stay as they are.
import { h } from '#ui/h.ts';
import { isSoleAutoPlaceholder, letterPageBodies } from '../pages/pages.ts';
import { rejoinLetterSplitsWithin } from '../pages/split-join.ts';
import { linesIn, type WrittenLine } from '../writing/written-words.ts';

/** The date, the reference and the recipient's address. */
export const LETTER_HEAD = '[data-letter-auto-metadata], [data-letter-recipient-block]';

interface WrittenLetter {
  /** A copy, in which no paragraph is cut by a page's end. */
  content: HTMLElement;
  lines: WrittenLine[];
}

export function writtenLetter(left = LETTER_HEAD): WrittenLetter {
  const content = h('div');
  for (const body of letterPageBodies()) if (!isSoleAutoPlaceholder(body)) content.append(...body.cloneNode(true).childNodes);
  rejoinLetterSplitsWithin(content);
  return { content, lines: linesIn(content, left) };
}

/** Between two lines stands an empty one, for a paragraph has lines of its own. */
export const letterText = ({ lines }: WrittenLetter): string => lines.map(({ words }) => words).join('\n\n');

/** Puts words into a line, in the look that all of it has; pictures keep their places in it. */
export function reword(line: HTMLElement, words: string): void {
  const marks = line.querySelectorAll('.letter-anchor');
  let inner: Element = line;
  while (inner.childNodes.length === 1 && inner.firstElementChild?.matches('span, b, strong, i, em, u, font'))
    inner = inner.firstElementChild;
  inner.replaceChildren(...marks, ...words.split('\n').flatMap((part, place) => (place > 0 ? [h('br'), part] : part)));
}
