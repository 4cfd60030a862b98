// Backspace and Delete take a picture as one letter.
import { $ } from '../dom.ts';
import { putComposeCaret } from '../text/editor.ts';
import { isControl, PICTURE_BOX } from './picture-box.ts';
import { removeComposeImage } from './pictures.ts';

const isPicture = (node: Node): node is HTMLElement => node instanceof HTMLElement && node.matches(PICTURE_BOX);
const picturesIn = (node: Element): HTMLElement[] => [...node.querySelectorAll<HTMLElement>(PICTURE_BOX)];

/** The words of an element, without those on the controls of its pictures. */
function wordsOf(node: Node): string {
  if (!(node instanceof Element)) return node.textContent?.trim() ?? '';
  return isControl(node) ? '' : [...node.childNodes].map(wordsOf).join('');
}

/** The picture right before the caret, or right after it. */
function pictureBeside(editor: HTMLElement, { startContainer, startOffset }: Range, back: boolean): HTMLElement | undefined {
  const next = (node: Node): Node | null => (back ? node.previousSibling : node.nextSibling);
  /** What a neighbour of the caret brings there, blanks between them aside. */
  const reach = (neighbour: Node | null): HTMLElement | undefined => {
    let node = neighbour;
    while (node instanceof Text && !node.data.trim()) node = next(node);
    if (!node || isPicture(node)) return node ?? undefined;
    return node instanceof Element && !wordsOf(node) ? picturesIn(node).at(back ? -1 : 0) : undefined;
  };
  if (startContainer instanceof Text) {
    if (back ? startOffset > 0 : startOffset < startContainer.length) return undefined;
  } else {
    const child = startContainer.childNodes[back ? startOffset - 1 : startOffset];
    if (child && child.nodeName !== 'BR') return reach(child);
  }
  for (let node: Node | null = startContainer; node && node !== editor; node = node.parentNode) if (next(node)) return reach(next(node));
  return undefined;
}

/** Takes a picture out, and the line that held nothing else. */
export function takeOut(box: HTMLElement): void {
  const editor = $('#composeBodyEditor');
  const line = [...editor.children].find((child) => child !== box && child.contains(box));
  removeComposeImage(box);
  if (!line?.isConnected || line === editor.lastChild || wordsOf(line) || picturesIn(line).length > 0) return;
  const isWritten = line.contains(getSelection()?.anchorNode ?? null);
  const next = line.previousElementSibling ?? line.nextElementSibling;
  line.remove();
  if (isWritten && next) putComposeCaret(next);
}

export function onTextKey(event: KeyboardEvent): void {
  const back = event.key === 'Backspace';
  const range = getSelection()?.rangeCount ? getSelection()!.getRangeAt(0) : undefined;
  if (!(back || event.key === 'Delete') || event.isComposing || !range?.collapsed) return;
  const box = pictureBeside($('#composeBodyEditor'), range, back);
  if (!box) return;
  event.preventDefault();
  takeOut(box);
}
