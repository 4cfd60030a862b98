// The keys while a picture is selected: Delete takes it out, and whoever writes on does so beside it.

import { isCommand } from '#ui/is-command.ts';
import { partAround, putComposeCaret, returnToWriting, selectRange } from '../text/editor.ts';
import { boxAround, floats, PICTURE_BOX } from './picture-box.ts';
import { removeComposeImage } from './pictures.ts';
import { selectComposeImage, selectedComposeImage } from './selected-picture.ts';
import { wordsBeside, writeBefore, writeBehind } from './write-beside.ts';

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

export function onPictureKey(event: KeyboardEvent): void {
  const box = selectedComposeImage();
  if (!box || MODIFIERS.has(event.key) || !(event.target as Element).closest('.compose-document')) return;
  if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    event.stopPropagation();
    removeComposeImage(box);
  } else if (event.key === 'Escape') {
    // The next one is for the composer.
    event.preventDefault();
    event.stopPropagation();
    selectComposeImage(null);
    returnToWriting();
  } else if (event.target !== box) selectComposeImage(null);
  else goOnBeside(box, event);
}

/** Puts the caret where the browser goes on with the same key. A key that has done its work by then is kept from the browser. */
function goOnBeside(box: HTMLElement, event: KeyboardEvent): void {
  // Firefox and Safari would cut the words that were selected before.
  if (isCommand(event) && event.key.toLowerCase() === 'x') event.preventDefault();
  const go = wayOf(box, event);
  if (!go) return;
  if (event.key.startsWith('Arrow') && !isCommand(event)) event.preventDefault();
  selectComposeImage(null);
  go(box, event);
}

const LEADS = /^(?:Arrow|Home|End|Page)/;
const LEADS_BACK = /(?:Left|Up|Home)$/;

type Way = (box: HTMLElement, event: KeyboardEvent) => void;

/** Where a key leads from a picture. With one that leads nowhere it stays selected. */
function wayOf(box: HTMLElement, event: KeyboardEvent): Way | undefined {
  const { key } = event;
  if (!LEADS.test(key)) {
    if (isCommand(event)) return { a: selectTextAround, v: goBehind }[key.toLowerCase() as 'a' | 'v'];
    return key === 'Enter' || key.length <= 1 ? goBehind : undefined;
  }
  const isFarKey = /(?:Up|Down|Home|End)$/.test(key) || (key === 'ArrowLeft' && isOutOfLine(box));
  if (key.startsWith('Page') || (isCommand(event) && isFarKey)) return event.shiftKey && LEADS_BACK.test(key) ? goBefore : goFar;
  if (key === 'Home') return goToLineStart;
  if (key === 'End') return goToLineEnd;
  return LEADS_BACK.test(key) ? goBefore : goBehind;
}

const goBefore = (box: HTMLElement): void => writeBefore(pastPictures(box, 'previousSibling', isOutOfLine).last);
const goBehind = (box: HTMLElement): void => writeBehind(pastPictures(box, 'nextSibling', isOutOfLine).last);

// Where the line begins or ends beside the picture, Chromium and Safari would go to another line, and Firefox into the picture.
function goToLineStart(box: HTMLElement, event: KeyboardEvent): void {
  const { last, next } = pastPictures(box, 'previousSibling');
  if (!next) event.preventDefault();
  if (box.dataset.wrap !== 'inline') {
    goBehind(box);
    return;
  }
  writeBefore(last);
  // Right beside a picture, Firefox would go into it.
  if (next) putComposeCaret(next);
}
function goToLineEnd(box: HTMLElement, event: KeyboardEvent): void {
  const { last, next } = pastPictures(box, 'nextSibling');
  if (!next) event.preventDefault();
  writeBehind(last);
}

/** The browser does so itself with Ctrl+A, but between two pictures Chromium and Safari would find the whole page. */
function selectTextAround(box: HTMLElement): void {
  const text = partAround(box);
  text?.focus({ preventScroll: true });
  if (text) getSelection()?.selectAllChildren(text);
}

/** From the nearest words the browser goes on by itself, such as to the end of the text. Past the last picture on that way there may be none. */
function goFar(box: HTMLElement, event: KeyboardEvent): void {
  const text = partAround(box)!;
  const pictures = [...text.querySelectorAll<HTMLElement>(PICTURE_BOX)];
  const isBack = LEADS_BACK.test(event.key);
  const outermost = (isBack ? pictures[0] : pictures.at(-1))!;
  const onward = wordsBeside(/^(?:Home|End)$/.test(event.key) ? outermost : box, isBack ? 'previousNode' : 'nextNode');
  // A text that begins with a picture at its side has its first words beside it.
  const words = onward ?? (isBack && floats(outermost) ? wordsBeside(outermost, 'nextNode') : undefined);
  text.focus({ preventScroll: true });
  if (words) {
    // With Shift the selection begins at the picture. Between two pictures there is no place for that: there it begins at the words.
    if (event.shiftKey) words.setStartBefore(box);
    selectRange(words);
  } else {
    event.preventDefault();
    if (isBack) writeBefore(outermost);
    else writeBehind(outermost);
  }
}

/** Between two pictures there is a place for words only where both stand in the line. */
const isOutOfLine = (...pictures: HTMLElement[]): boolean => pictures.some(({ dataset }) => dataset.wrap !== 'inline');

/** The last of the pictures that stand side by side, and what comes next in their line. Browsers leave empty texts between them. */
function pastPictures(box: HTMLElement, way: 'previousSibling' | 'nextSibling', goesOn = (..._: HTMLElement[]): boolean => true) {
  let last = box;
  let next = box[way];
  while (next && (next instanceof Text ? !next.data : next instanceof HTMLElement && boxAround(next) === next && goesOn(last, next))) {
    if (next instanceof HTMLElement) last = next;
    next = next[way];
  }
  return { last, next: next?.nodeName === 'BR' ? null : next };
}
