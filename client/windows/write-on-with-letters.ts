import { fieldInUse } from './frames.ts';

/**
 * Whoever has pressed a button with a pointer and writes on does so in the text: on the button, or where it fell asleep under the pointer,
 * their words would be lost, and the first blank would press it once more. A blank alone still does. What has fields of its own, or hears
 * letters, stands `elsewhere`.
 */
export function writeOnWithLetters(place: EventTarget, elsewhere: string, goOn: (from: Element) => unknown): void {
  let isByPointer = false;
  place.addEventListener(
    'pointerdown',
    () => {
      isByPointer = true;
    },
    { capture: true },
  );
  place.addEventListener(
    'keydown',
    (event) => {
      const { key, altKey, ctrlKey, metaKey, target } = event as KeyboardEvent;
      if (key === 'Tab' || key.startsWith('Arrow')) isByPointer = false;
      const from = target as Element;
      const isWritten = key.length === 1 && !altKey && !ctrlKey && !metaKey && (key !== ' ' || from.matches('dialog'));
      if (!isByPointer || !isWritten || fieldInUse() || from.closest(elsewhere)) return;
      goOn(from);
      // The letter is a word's by now. The assistant, for one, would take a T for himself.
      if (fieldInUse()) event.stopPropagation();
    },
    { capture: true },
  );
}
