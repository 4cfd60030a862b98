// Whoever pastes writes on behind it. Browsers leave the caret before some of what other programs wrote, or choose it, and the next words
// would come before it or in its place.
import { composeEditableContainers, lettersBefore, putCaretAfter } from './editor.ts';

const picturesIn = (part: HTMLElement): Element[] => [...part.querySelectorAll('img')];

/** What stands behind the place where it goes. */
let behind = { letters: 0, pictures: 0 };

export function notePastePlace(): void {
  const place = getSelection()!.getRangeAt(0).cloneRange();
  place.collapse(false);
  const part = composeEditableContainers().find((one) => one.contains(place.startContainer))!;
  behind = {
    letters: part.textContent.length - lettersBefore(part, place),
    pictures: picturesIn(part).filter((picture) => place.comparePoint(picture, 0) > 0).length,
  };
}

export function goBehindPasted(part: HTMLElement): void {
  const selection = getSelection()!;
  // Set anew, a caret leaves a link in Firefox, but behind a dividing line it slips into the next paragraph elsewhere.
  if (!selection.isCollapsed || selection.anchorNode instanceof Text) selection.collapseToEnd();
  const { textContent: all } = part;
  const before = all.slice(0, all.length - behind.letters);
  // Other programs end with a line break that nobody sees.
  if (lettersBefore(part, selection.getRangeAt(0)) < before.length) putCaretAfter(part, before.replace(/\n\s*$/, '').length);
  const picture = picturesIn(part).at(-1 - behind.pictures);
  const caret = selection.getRangeAt(0);
  if (picture && caret.comparePoint(picture, 0) > 0) caret.setStartAfter(picture);
}
