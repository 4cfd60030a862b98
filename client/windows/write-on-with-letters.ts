import { fieldInUse } from './frames.ts';

const FLOATS = 'dialog, [role="dialog"], [popover]';

const places: Element[] = [];
/** The place of the last press: a button that fell asleep has left the keyboard to the page. What floats over a place belongs to it. */
let pressed: Element | undefined;

function notePress(target: Element): void {
  const around = places.filter((place) => place.contains(target));
  const innermost = around.find((place) => !around.some((other) => other !== place && place.contains(other)));
  if (innermost || !target.closest(FLOATS)) pressed = innermost;
}

/**
 * Whoever has pressed a button with a pointer and writes on does so in the text: on the button, or where it fell asleep under the pointer,
 * their words would be lost, and the first blank would press it once more. A blank alone still does. What has fields of its own, or hears
 * letters, stands `elsewhere`.
 */
export function writeOnWithLetters(place: Element, elsewhere: string, goOn: (from: Element) => unknown): void {
  let isByPointer = false;
  places.push(place);
  addEventListener(
    'pointerdown',
    ({ target }) => {
      isByPointer = true;
      notePress(target as Element);
    },
    { capture: true },
  );
  addEventListener(
    'keydown',
    (event) => {
      const { key, altKey, ctrlKey, metaKey } = event;
      if (key === 'Tab' || key.startsWith('Arrow')) isByPointer = false;
      const from = event.target as Element;
      const isWritten = key.length === 1 && !altKey && !ctrlKey && !metaKey && (key !== ' ' || from.matches('dialog'));
      if (!isByPointer || !isWritten || fieldInUse() || from.closest(elsewhere)) return;
      if (from === document.body ? pressed !== place : !place.contains(from)) return;
      goOn(from);
      // The letter is a word's by now. The assistant, for one, would take a T for himself.
      if (fieldInUse()) event.stopPropagation();
    },
    { capture: true },
  );
}
