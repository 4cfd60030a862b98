// For whoever rewords the letter's text from outside: its paragraphs whole, and one step back.
import { h } from '#ui/h.ts';
import { rejoinLetterSplitsWithin } from '../pages/split-join.ts';
import type { LetterStep } from '../services.ts';
import { state } from '../state.ts';
import { recordLetterHistory } from './history.ts';
import { stepLetterHistory } from './history-steps.ts';

/** A copy of a paragraph that a page's end has cut, in one piece. */
export function wholeParagraph(pieces: readonly Element[]): Element {
  const paragraph = h('div', {}, ...pieces.map((piece) => piece.cloneNode(true)));
  rejoinLetterSplitsWithin(paragraph);
  return paragraph.firstElementChild!;
}

/** Records the letter as it stands, before it is reworded. */
export function letterStep(): LetterStep {
  recordLetterHistory();
  let revision = -1;
  return {
    reworded() {
      revision = state.letterDocumentRevision;
    },
    takeBack() {
      const isLast = revision === state.letterDocumentRevision;
      if (isLast) stepLetterHistory(true);
      return isLast;
    },
  };
}
