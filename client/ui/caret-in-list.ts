/**
 * Where an empty line of a list was deleted, Firefox leaves the caret between two lines, and writes what is typed next in front of the
 * list. It belongs at the end of the line before.
 */
export function settleCaretInList(): void {
  const selection = getSelection();
  const list = selection?.anchorNode;
  if (!selection?.isCollapsed || !(list instanceof HTMLElement) || !list.matches('ul, ol')) return;
  const before = list.childNodes[selection.anchorOffset - 1];
  const line = before ?? list.firstChild;
  if (!line) return;
  const place = document.createRange();
  place.selectNodeContents(line);
  // A line's last break only holds it open.
  if (line.lastChild instanceof HTMLBRElement) place.setEndBefore(line.lastChild);
  place.collapse(!before);
  selection.removeAllRanges();
  selection.addRange(place);
}
