import { whenHandsAreFree } from './free-hands.ts';
import { isWrittenIn } from './keyboard.ts';

/** A tap's click comes so long after it has moved the focus. */
const CLICK_MS = 100;

/**
 * Marks a page in which somebody writes: on a small screen its sheet then gives the bars' room to the field. The mark changes after a press,
 * never with the focus: the bars that come or go would take the button from under it.
 */
export function markWriting(): void {
  const mark = whenHandsAreFree(() => {
    const { activeElement, documentElement } = document;
    documentElement.classList.toggle('is-writing', activeElement instanceof HTMLElement && isWrittenIn(activeElement));
  });
  for (const turn of ['focusin', 'focusout']) addEventListener(turn, () => setTimeout(mark, CLICK_MS));
}
