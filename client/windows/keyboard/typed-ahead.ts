// Whoever presses "Reply" writes on at once, while the page of its window is still on its way. What they type waits here, and stands in the
// field with which that page begins, and after a Tab in the next one.
import { isBlank, isCommand } from '#ui/is-command.ts';
import { outermostPage } from '../frames.ts';
import { fieldInUse, holdsKeyboard, isWrittenIn } from './keyboard.ts';

interface TypedAhead {
  /** The window whose page is on its way. */
  win: HTMLElement;
  /** With a tab between those for one field and for the next. */
  words: string;
  /** Whether that page may begin in a field for an amount, which it selects. */
  amounts: boolean;
}
declare global {
  interface Window {
    /** Of the outermost page. */
    zuntTypedAhead?: TypedAhead;
  }
}

/** After that nobody expects their words any more. */
const LONGEST_MS = 30_000;

function forget(): void {
  outermostPage().zuntTypedAhead = undefined;
}

/** From now on, until its page begins in a field or somebody goes elsewhere. */
export function holdWordsFor(win: HTMLElement, { amounts = false } = {}): void {
  const page = outermostPage();
  // What was typed since the press may wait for a window that opens only now.
  const ahead = { win, words: page.zuntTypedAhead?.words ?? '', amounts };
  page.zuntTypedAhead = ahead;
  setTimeout(() => page.zuntTypedAhead === ahead && forget(), LONGEST_MS);
}

/** Whether what is typed now is for a window on its way. */
export function areWordsHeld(): boolean {
  const ahead = outermostPage().zuntTypedAhead;
  return !!ahead && holdsKeyboard(ahead.win);
}

/**
 * After words, Tab leads on in the page that is to come, also past a subject; a third one leads out of the window. Beside an amount stand
 * lists, in which nothing can be chosen ahead.
 */
const leadsOn = ({ key, shiftKey }: KeyboardEvent, { words, amounts }: TypedAhead): boolean =>
  key === 'Tab' && !shiftKey && !amounts && !!words && !words.endsWith('\t\t');

/** Whether a key is no more for the page that is to come: it leads away, or something else takes it by now. */
function isElsewhere(event: KeyboardEvent, ahead: TypedAhead): boolean {
  const { key, target } = event;
  if (key === 'Escape' || (key === 'Tab' && !leadsOn(event, ahead)) || (key.length === 1 && isCommand(event))) return true;
  // Safari hands a key that was pressed while the window's field was taking the keyboard to the page that had it before.
  const isWriting = fieldInUse()?.ownerDocument === document;
  const at = target as HTMLElement;
  // A page that begins at a button or a list asks for no words. What was pressed for it sleeps by now, and Safari may not have drawn that yet.
  return isWriting || (at.tabIndex >= 0 && !at.matches(':disabled')) || !holdsKeyboard(ahead.win);
}

function holdKey(event: KeyboardEvent): void {
  const ahead = outermostPage().zuntTypedAhead;
  if (!ahead || !event.isTrusted || event.defaultPrevented) return;
  if (isElsewhere(event, ahead)) {
    forget();
    return;
  }
  const { key, repeat, target } = event;
  if (key === 'Backspace') ahead.words = ahead.words.replace(/[^\t]$/, '');
  const isBreak = key === 'Enter' && !repeat;
  const written = isBreak ? '\n' : leadsOn(event, ahead) ? '\t' : key.length === 1 ? key : '';
  // Words begin with a letter: a blank before it scrolls, and the Enter that opened the window may still be held.
  if (!written || (!ahead.words && (isBreak || isBlank(event)))) return;
  // A page that begins without a field is read, and there it still does.
  if (ahead.words && !(isBlank(event) && target === document.body)) event.preventDefault();
  ahead.words += written;
}

const FOR_WORDS = 'textarea, input:is(:not([type]), [type="text"], [type="search"], [type="email"])';
const isForWords = (field: HTMLElement): boolean =>
  field.isContentEditable || (field.matches(FOR_WORDS) && !['decimal', 'numeric'].includes(field.inputMode));

/** As the Tab key does, which a script cannot press: the page takes whom it offers there. */
function leadOnFrom(field: HTMLElement): void {
  if (!field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }))) return;
  const others = (field.getRootNode() as Document | ShadowRoot).querySelectorAll<HTMLElement>('*');
  const next = [...others].find(
    (one) =>
      field.compareDocumentPosition(one) === Node.DOCUMENT_POSITION_FOLLOWING &&
      (one.tabIndex >= 0 || one.isContentEditable) &&
      one.checkVisibility({ visibilityProperty: true }) &&
      !one.matches(':disabled, [inert] *'),
  );
  if (next) next.focus();
  else field.blur();
  if (next?.matches('input')) (next as HTMLInputElement).select();
}

let settling: ReturnType<typeof setTimeout> | undefined;

function writeWords(): void {
  clearTimeout(settling);
  settling = undefined;
  const { win, words, amounts } = outermostPage().zuntTypedAhead ?? {};
  if (!win || !fieldInUse()) return;
  forget();
  if (!words || !holdsKeyboard(win)) return;
  for (const [index, part] of words.split('\t').entries()) {
    if (index > 0) leadOnFrom(fieldInUse()!);
    const field = fieldInUse();
    if (!field || !(amounts || isForWords(field))) return;
    // An Enter would have chosen or sent something there. A field that takes several names says what parts them, and after an amount comes
    // another one.
    const amount = part.split('\n').findLast(Boolean);
    const text = amounts ? amount : field.matches('input') ? part.replaceAll('\n', field.dataset.between ?? ' ') : part;
    // An amount, too, stands there as it was typed: without its beginning, “.05” would be 5.
    if (text) field.ownerDocument.execCommand('insertText', false, text);
    if (amounts && part.endsWith('\n')) (field as HTMLInputElement).select();
  }
}

/** A page may choose among its fields in the same turn. */
function settle(): void {
  if (outermostPage().zuntTypedAhead) settling ??= setTimeout(writeWords);
}

/**
 * Whoever presses goes elsewhere, unless they press on what is still empty. The second half of a double press never comes here, and a field
 * has the keyboard before its press is whole.
 */
function leave({ type, target, isTrusted }: Event): void {
  const isEmpty = target === outermostPage().zuntTypedAhead?.win || target === document.body;
  if (isTrusted && (type === 'click' ? !isEmpty : isWrittenIn(target as HTMLElement))) forget();
}

/** Called once in a window. */
export function bringTypedAhead(): void {
  const listen = { capture: true };
  addEventListener('focusin', settle, listen);
  // Its page may have begun by now.
  settle();
  // The next letter comes after the others all the same.
  addEventListener('keydown', () => settling && writeWords(), listen);
  addEventListener('keydown', holdKey);
  for (const press of ['pointerdown', 'click']) addEventListener(press, leave, listen);
}
