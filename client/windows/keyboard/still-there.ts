// Whether somebody is still where they were at a press, or has gone on with something else meanwhile.
import { fieldInUse, inUse, isWrittenIn } from './keyboard.ts';

const wordsIn = (element?: HTMLElement): string =>
  !element || !isWrittenIn(element) ? '' : element.isContentEditable ? element.textContent! : (element as HTMLInputElement).value;

/**
 * Called at a press; what it gives says later whether its person is still there. An answer takes the focus, and scrolls, only then: while
 * nothing has the keyboard, or what had it at the press, with the same words in it. `document.hasFocus()` does not tell, since it is also
 * true around a panel in which somebody writes.
 */
export function stillThere(): () => boolean {
  const at = inUse();
  const words = wordsIn(at);
  // A second press on a button that sleeps by then leads there.
  const around = at?.parentElement?.closest('[tabindex]');
  return () => {
    const now = inUse();
    return !now || now === around || (now === at && wordsIn(now) === words);
  };
}

/** Until nobody has typed in a field for so long, for a question that opens by itself. */
export async function untilHandsRest(milliseconds: number): Promise<void> {
  for (let field = fieldInUse(); field; ) {
    const words = wordsIn(field);
    await new Promise((resolve) => setTimeout(resolve, milliseconds));
    const now = fieldInUse();
    if (!now || (now === field && wordsIn(now) === words)) return;
    field = now;
  }
}

let touches: number | undefined;

function countTouches(): number {
  touches = 0;
  const note = (): void => {
    touches! += 1;
  };
  for (const touch of ['click', 'input']) addEventListener(touch, note, { capture: true });
  return touches;
}

/** Called at a press; what it gives says later whether nothing else was pressed or typed in this page since: then it may show another place. */
export function untouched(): () => boolean {
  const before = touches ?? countTouches();
  return () => touches === before;
}
