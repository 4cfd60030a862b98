// The caret on the first and the last line of a page, from which it goes up and down to the pages beside it.

interface Place {
  node: Text;
  offset: number;
}

const measured = document.createRange();

function boxAt(node: Text, offset: number): DOMRect | undefined {
  measured.setStart(node, offset);
  measured.setEnd(node, offset + 1);
  return [...measured.getClientRects()].findLast(({ height, width }) => height && width);
}

/** Where the caret stands on its page, from the page's left edge; nothing when it does not stand on the outermost line. */
export function caretOnOuterLine(body: HTMLElement, first: boolean): number | undefined {
  const range = getSelection()!.getRangeAt(0);
  const caret = [...range.getClientRects()].at(-1);
  const block = first ? body.firstElementChild : body.lastElementChild;
  if (!caret?.height || !block) return undefined;
  const edge = block.getBoundingClientRect();
  const isOutermost = first ? caret.top < edge.top + caret.height / 2 : caret.bottom > edge.bottom - caret.height / 2;
  return isOutermost ? caret.left - body.getBoundingClientRect().left : undefined;
}

/** The place on the first or last line of a page that is nearest to this one, counted from the page's left edge. */
export function placeOnOuterLine(body: HTMLElement, first: boolean, left: number): Place | undefined {
  const wanted = body.getBoundingClientRect().left + left;
  let line: DOMRect | undefined;
  let nearest: (Place & { away: number }) | undefined;
  const take = (node: Text, offset: number, edge: number): void => {
    const away = Math.abs(edge - wanted);
    if (!nearest || away < nearest.away) nearest = { node, offset, away };
  };
  for (const { node, offset } of characters(body, first)) {
    const box = boxAt(node, offset);
    if (!box) continue;
    line ??= box;
    if (Math.abs(box.top - line.top) > line.height / 2) break;
    take(node, offset, box.left);
    take(node, offset + 1, box.right);
  }
  return nearest;
}

/** All characters, from the first on or from the last one back. */
function* characters(body: HTMLElement, first: boolean): Generator<Place> {
  const texts = document.createTreeWalker((first ? body.firstElementChild : body.lastElementChild) ?? body, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (texts.nextNode()) nodes.push(texts.currentNode as Text);
  for (const node of first ? nodes : nodes.reverse())
    for (let count = 0; count < node.length; count += 1) yield { node, offset: first ? count : node.length - 1 - count };
}
