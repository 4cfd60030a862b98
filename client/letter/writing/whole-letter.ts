// Ctrl+A chooses the whole letter. Browsers choose within one page alone: there it is the first page's text, and that of the others is
// marked beside it and goes its way.

import { h } from '#ui/h.ts';
import { emptyParagraph, letterColumn, letterPageBodies } from '../pages/pages.ts';
import { rejoinLetterSplitsWithin } from '../pages/split-join.ts';
import { isHistoryPending, recordLetterHistory } from './history.ts';

const MARK = 'letter-chosen';

function contentsOf(body: Node): Range {
  const contents = document.createRange();
  contents.selectNodeContents(body);
  return contents;
}

/** From its first letter on, whose look the tools show. */
export function choosePage(body: HTMLElement): void {
  let start: Node = body;
  while (start.firstChild instanceof Text || start.firstChild?.hasChildNodes()) start = start.firstChild;
  const last = body.lastElementChild ?? body;
  body.focus({ preventScroll: true });
  getSelection()!.setBaseAndExtent(start, 0, last, last.childNodes.length);
}

/** False where there is one page, or where the browser could not show what is chosen: then it is the page at hand. */
export function chooseWholeLetter(): boolean {
  const [first, ...others] = letterPageBodies();
  if (others.length === 0 || !CSS.highlights) return false;
  choosePage(first!);
  CSS.highlights.set(MARK, new Highlight(...others.map(contentsOf)));
  return true;
}

/** Asked before each change: whoever has pressed elsewhere since means that place alone. */
export function isWholeLetterChosen(): boolean {
  if (!CSS.highlights?.has(MARK)) return false;
  const selection = getSelection()!;
  const [first] = letterPageBodies();
  const isChosen = !selection.isCollapsed && first!.contains(selection.anchorNode) && first!.contains(selection.focusNode);
  return isChosen && selection.getRangeAt(0).toString() === first!.textContent;
}

export function unmarkLetter(): void {
  if (!isWholeLetterChosen()) CSS.highlights?.delete(MARK);
}

/** What is written or deleted now takes the place of the whole letter: the browser sees to the first page. */
export function clearOtherPages(): void {
  if (!isWholeLetterChosen()) return;
  // Undoing leads back to the letter as it was chosen.
  if (isHistoryPending()) recordLetterHistory();
  CSS.highlights.delete(MARK);
  for (const body of letterPageBodies().slice(1)) body.replaceChildren(emptyParagraph());
}

export function copyWholeLetter(event: ClipboardEvent): void {
  if (!isWholeLetterChosen()) return;
  event.preventDefault();
  const copy = h('div', { class: 'letter-page-body' }, ...letterPageBodies().map((body) => contentsOf(body).cloneContents()));
  rejoinLetterSplitsWithin(copy);
  // Browsers write down as text what they show.
  letterColumn().append(copy);
  getSelection()!.selectAllChildren(copy);
  event.clipboardData!.setData('text/plain', String(getSelection()));
  event.clipboardData!.setData('text/html', copy.innerHTML);
  copy.remove();
  chooseWholeLetter();
  if (event.type !== 'cut') return;
  clearOtherPages();
  document.execCommand('delete');
}
