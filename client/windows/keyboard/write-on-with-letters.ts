import { isBlank, isCommand } from '#ui/is-command.ts';
import { fieldInUse } from './keyboard.ts';
import { areWordsHeld } from './typed-ahead.ts';

/** A panel that only rises as a sheet on small screens is part of the page on others. */
const FLOATS = 'dialog, [role="dialog"], :popover-open';

const places: Element[] = [];
/**
 * The last press, and its place: a button that fell asleep has left the keyboard to the page, and Safari never gives it to one. What floats
 * over a place belongs to it.
 */
let pressed: { target: Element; place?: Element } | undefined;

function notePress(target: Element): void {
  const around = places.filter((place) => place.contains(target));
  const innermost = around.find((place) => !around.some((other) => other !== place && place.contains(other)));
  if (innermost || !target.closest(FLOATS)) pressed = { target, place: innermost };
}

/** Whoever ticks something in a panel that stays open looks there, and not at what lies below. */
function isInOpenFloat(target: Element, place: Element): boolean {
  const float = target.closest(FLOATS);
  return !!float && !float.contains(place) && float.checkVisibility();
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
      const { key } = event;
      if (key === 'Tab' || key.startsWith('Arrow')) isByPointer = false;
      const from = event.target as Element;
      const isWritten = key.length === 1 && !isCommand(event) && (!isBlank(event) || from.matches('dialog'));
      if (!isByPointer || !isWritten || fieldInUse() || areWordsHeld() || from.closest(elsewhere)) return;
      const isPages = from === document.body;
      if (isPages ? pressed?.place !== place || isInOpenFloat(pressed.target, place) : !place.contains(from)) return;
      goOn(isPages ? pressed!.target : from);
      // The letter is a word's by now. The assistant, for one, would take a T for himself.
      if (fieldInUse()) event.stopPropagation();
    },
    { capture: true },
  );
}
