// Whether somebody has gone on since their last press. A window that it asked for may come seconds later: then they keep the keyboard.
import { isCommand } from '#ui/is-command.ts';
import { outermostPage } from '../frames.ts';
import { fieldInUse, isLeftBehind, isWrittenIn } from './keyboard.ts';

declare global {
  interface Window {
    /** In the outermost page, for all of them: since the last press, words were typed or a field was chosen. */
    zuntWritesOn?: boolean;
    /** Likewise: the field that had the keyboard until the last press of a pointer. */
    zuntPressedFrom?: HTMLElement;
  }
}

let later: ReturnType<typeof setTimeout> | undefined;

function note(writesOn: boolean): void {
  clearTimeout(later);
  outermostPage().zuntWritesOn = writesOn;
}

/** What a press or a letter opens in the same turn is what its person waits for. What a script writes is nobody's word. */
const noteAfterwards = (event: Event): void => {
  const field = event.composedPath()[0] as HTMLElement;
  if (!event.isTrusted || field.nodeType !== Node.ELEMENT_NODE || !isWrittenIn(field)) return;
  // Letters can come faster than the time after them, and Enter with them.
  clearTimeout(later);
  later = setTimeout(note, 0, true);
};

const isWrittenInLines = (field: HTMLElement): boolean => field.isContentEditable || field.localName === 'textarea';

/** Whoever begins a new line, copies a word, or steps over one asks for nothing. */
function isPress(event: KeyboardEvent): boolean {
  const { key, isComposing } = event;
  if (isComposing) return false;
  if (key === 'Enter') return isCommand(event) || !isWrittenInLines(event.composedPath()[0] as HTMLElement);
  return key === 'Escape' || /^F\d/.test(key) || (isCommand(event) && /^[^acvxyz]$/i.test(key));
}

export function watchHands(): void {
  const listen = { capture: true };
  addEventListener('input', noteAfterwards, listen);
  addEventListener('keydown', (event) => isPress(event) && note(false), listen);
  addEventListener(
    'pointerdown',
    (event) => {
      outermostPage().zuntPressedFrom = fieldInUse();
      note(false);
      noteAfterwards(event);
    },
    listen,
  );
}

/** The field in which somebody was until they pressed what they pressed last. */
export const pressedFrom = (): HTMLElement | undefined => outermostPage().zuntPressedFrom;

/** What somebody says aloud, or names and leaves by Tab, is awaited like what they press. */
export const noteWish = (): void => note(false);

/**
 * The field of whoever has gone on writing: what opens late leaves it the keyboard. Who talks with the assistant always has, since he opens
 * windows late, and their next sentence belongs in no field of those.
 */
export function writesOn(): HTMLElement | undefined {
  const field = fieldInUse();
  return outermostPage().zuntWritesOn || field?.closest('.ixo-panel') ? field : undefined;
}

/** Whether a window that opens late in this page may begin with the keyboard in one of its fields. */
export const mayTakeKeyboard = (): boolean => !writesOn() && !isLeftBehind();

let isGivenBack = false;
/** Whether the focus that is heard just now raises nothing. */
export const keyboardIsGivenBack = (): boolean => isGivenBack;

/** To the field from which a window took it that has just opened. That window stays in front. */
export function giveBackKeyboard(field?: HTMLElement): void {
  isGivenBack = true;
  field?.focus({ preventScroll: true });
  isGivenBack = false;
}

/** Shows a dialog beside the page. Gives whether the keyboard may begin in it. */
export function showBeside(dialog: HTMLDialogElement): boolean {
  const isFree = mayTakeKeyboard();
  // Even for a moment it would take the word that an input method is composing.
  if (isFree) dialog.show();
  else dialog.open = true;
  return isFree;
}
