// Who writes on while an answer rewords the letter goes on at the same letter.
import { isKeyboardElsewhere } from '#windows/keyboard/keyboard.ts';
import { $ } from '../dom.ts';
import { letterPageBodies } from '../pages/pages.ts';
import { savedPoint, selectSaved } from './saved-selection.ts';
import { bodyAround, rememberLetterSelection, rememberSaved } from './selection.ts';
import { caretAmong, linesOfLetter, placeBehind } from './text-places.ts';

/** Notes where the caret stands, by the line of a copy that is to be reworded and takes the letter's place. What it gives puts it there. */
export function keepCaretIn(copy: Element): () => void {
  // A keyboard that still composes a word would write it anew.
  document.querySelector<HTMLElement>('.letter-page-body.composing')?.blur();
  const letters = caretAmong(linesOfLetter(letterPageBodies()).lines);
  const found = letters === undefined ? undefined : linesOfLetter([copy]).lines.findLast(({ start }) => start <= letters);
  if (!found) return () => {};
  const { line, start } = found;
  const behind = line.textContent!.length - (letters! - start);
  // Firefox names the field also once the keyboard has gone on to another page.
  const isWriting = !!bodyAround(document.activeElement) && !isKeyboardElsewhere($('#letterCreatorDialog'));
  return () => {
    const body = bodyAround(line);
    if (!body) return;
    const point = savedPoint(...placeBehind(line, Math.max(0, line.textContent!.length - behind)));
    if (!isWriting) return rememberSaved(point);
    body.focus({ preventScroll: true });
    selectSaved(point);
    rememberLetterSelection();
  };
}
