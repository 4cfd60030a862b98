// Real tabs in a letter: each is one mark in the text that leads to the next stop.
import { h } from '#ui/h.ts';
import { bodyAround } from '../writing/selection.ts';

const isTab = (node: Node | null | undefined): node is HTMLElement => node instanceof HTMLElement && node.classList.contains('letter-tab');

export function letterTab(back: boolean): void {
  const selection = getSelection();
  const body = bodyAround(selection?.anchorNode);
  if (!selection?.rangeCount || !body) return;
  const range = selection.getRangeAt(0);
  if (back ? !takeBack(range, body) : !insert(range, selection)) return;
  body.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: back ? 'deleteContentBackward' : 'insertText' }));
}

function insert(range: Range, selection: Selection): boolean {
  range.deleteContents();
  const tab = h('span', { class: 'letter-tab', contenteditable: 'false' }, '\t');
  range.insertNode(tab);
  // At an end of a text the browser parts off an empty one, which would stand between the tab and the next word.
  tab.parentNode!.normalize();
  // The line that kept an empty paragraph open is no longer needed.
  if (tab.nextSibling instanceof HTMLBRElement && !tab.nextSibling.nextSibling) tab.nextSibling.remove();
  selection.collapse(tab.parentNode, [...tab.parentNode!.childNodes].indexOf(tab) + 1);
  return true;
}

function takeBack({ startContainer: node, startOffset: offset }: Range, body: HTMLElement): boolean {
  if (node instanceof Text && offset > 0) {
    if (node.data[offset - 1] !== '\t') return takeIndent(node, body);
    node.deleteData(offset - 1, 1);
    return true;
  }
  let before: Node | null = node instanceof Element ? (node.childNodes[offset - 1] ?? null) : null;
  for (let from: Node | null = node; !before && from && from !== body; from = from.parentNode) before = from.previousSibling;
  while (before && !isTab(before) && before.lastChild) before = before.lastChild;
  if (!isTab(before)) return takeIndent(node, body);
  before.remove();
  return true;
}

/** The first tab of a line with nothing but blanks before it. */
function takeIndent(node: Node, body: HTMLElement): boolean {
  const block = [...body.children].find((child) => child.contains(node));
  const tab = block?.querySelector('.letter-tab');
  if (!block || !tab) return false;
  const before = document.createRange();
  before.setStart(block, 0);
  before.setEndBefore(tab);
  if (before.toString().trim()) return false;
  tab.remove();
  return true;
}
