// Beside a picture there is not always a place for the caret. Here writing goes on before one or behind it all the same.
import { h } from '#ui/h.ts';
import { partAround, putComposeCaret, selectRange, writingLine } from '../text/editor.ts';
import { boxAround } from './picture-box.ts';

/**
 * Puts the caret behind a picture. Where that ends its line there is no place for one: writing goes on in an empty line below, which in a
 * list's point or a table's cell is one of its own.
 */
export function writeBehind(box: HTMLElement): void {
  const part = partAround(box);
  const line = box.parentElement === part ? box : box.parentElement;
  part?.focus({ preventScroll: true });
  const isLast = endsLine(box);
  if (isLast && line?.parentElement === part) {
    const next = line!.nextElementSibling;
    if (!next || next.textContent?.trim() || next.querySelector('img')) line!.after(writingLine());
    putComposeCaret(line!.nextElementSibling!);
    return;
  }
  const place = document.createRange();
  place.setStartAfter(box);
  if (isLast) place.insertNode(h('br'));
  place.collapse(true);
  selectRange(place);
}

/** Puts the caret before a picture. Where that begins its line there is no place for one: writing goes on at the end of the line above. */
export function writeBefore(box: HTMLElement): void {
  partAround(box)?.focus({ preventScroll: true });
  const place = document.createRange();
  place.setStartBefore(box);
  const above = endsLine(box, 'previousNode') ? wordsBeside(box, 'previousNode', false) : place;
  if (above) {
    selectRange(above);
    return;
  }
  const line = writingLine();
  (box.closest('p, h1, h2, h3, h4, h5, h6') ?? box).before(line);
  putComposeCaret(line);
}

const isWords = (node: Node): boolean => node.nodeName === 'BR' || (node instanceof Text && /[^ \t\r\n]/.test(node.data));

/** The caret's place in the nearest words or empty line before a picture or behind it. */
export function wordsBeside(box: HTMLElement, way: 'previousNode' | 'nextNode', isPastPictures = true): Range | undefined {
  const nodes = document.createTreeWalker(partAround(box)!);
  nodes.currentNode = box;
  for (let node = nodes[way](); node; node = nodes[way]()) {
    const other = boxAround(node instanceof Element ? node : node.parentElement);
    if (other && other !== box && !isPastPictures) return;
    if (other || !isWords(node)) continue;
    const place = document.createRange();
    if (node instanceof Text) place.setStart(node, way === 'nextNode' ? 0 : node.length);
    else place.setStartBefore(node);
    return place;
  }
}

/** No words stand beside it on this side, down to the next line, point or cell. */
function endsLine(box: HTMLElement, way: 'previousNode' | 'nextNode' = 'nextNode'): boolean {
  const words = wordsBeside(box, way)?.startContainer;
  return box.dataset.wrap !== 'inline' && (!words || blockAround(words) !== blockAround(box.parentElement!));
}

function blockAround(place: Node): Element {
  let block = place instanceof Element ? place : place.parentElement!;
  while (getComputedStyle(block).display === 'inline') block = block.parentElement!;
  return block;
}
