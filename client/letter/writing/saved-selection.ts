// Where somebody writes, kept while the paragraphs around it are cut and joined.

/** Offsets count characters in a text, and children in an element. */
export interface SavedSelection {
  startContainer: Node;
  startOffset: number;
  endContainer: Node;
  endOffset: number;
  /** It was drawn from its end to its start, and grows there. */
  backward?: boolean;
  /** Somebody writes there now. */
  live?: boolean;
}

export const savedPoint = (node: Node, offset: number): SavedSelection => ({
  startContainer: node,
  startOffset: offset,
  endContainer: node,
  endOffset: offset,
});

export function saveSelection(): SavedSelection | undefined {
  const selection = getSelection();
  if (!selection?.rangeCount) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const backward = !selection.isCollapsed && selection.focusNode === startContainer && selection.focusOffset === startOffset;
  return { startContainer, startOffset, endContainer, endOffset, backward };
}

/** What stood in `from`, at `least` or behind it, stands in `to` now, `shift` further on. */
export function moveSaved(saved: SavedSelection | undefined, from: Node, least: number, to: Node, shift: number): void {
  if (!saved) return;
  for (const edge of ['start', 'end'] as const) {
    if (saved[`${edge}Container`] !== from || saved[`${edge}Offset`] < least) continue;
    saved[`${edge}Container`] = to;
    saved[`${edge}Offset`] += shift;
  }
}

/** What stood at this very place stands elsewhere now. */
export function pinSaved(saved: SavedSelection | undefined, from: Node, offset: number, to: Node, toOffset: number): void {
  if (!saved) return;
  for (const edge of ['start', 'end'] as const) {
    if (saved[`${edge}Container`] !== from || saved[`${edge}Offset`] !== offset) continue;
    saved[`${edge}Container`] = to;
    saved[`${edge}Offset`] = toOffset;
  }
}

/** A node goes: what stood in it stands in its place now. */
export function leaveNode(saved: SavedSelection | undefined, node: Node): void {
  const parent = node.parentNode;
  if (!saved || !parent) return;
  const index = indexOf(node);
  for (const edge of ['start', 'end'] as const) {
    const container = saved[`${edge}Container`];
    if (node.contains(container)) {
      saved[`${edge}Container`] = parent;
      saved[`${edge}Offset`] = index;
    } else if (container === parent && saved[`${edge}Offset`] > index) saved[`${edge}Offset`] -= 1;
  }
}

export function indexOf(node: Node): number {
  let index = 0;
  for (let before = node.previousSibling; before; before = before.previousSibling) index += 1;
  return index;
}

export const lengthOf = (node: Node): number => (node instanceof CharacterData ? node.length : node.childNodes.length);

/** Selects it again, unless it is selected: the browser would forget what it keeps for the next letter, such as bold. */
export function selectSaved({ startContainer, startOffset, endContainer, endOffset, backward }: SavedSelection): void {
  const start = Math.min(startOffset, lengthOf(startContainer));
  const end = Math.min(endOffset, lengthOf(endContainer));
  const [anchor, anchorOffset, focus, focusOffset] = backward
    ? ([endContainer, end, startContainer, start] as const)
    : ([startContainer, start, endContainer, end] as const);
  const selection = getSelection()!;
  const isThere =
    selection.anchorNode === anchor &&
    selection.anchorOffset === anchorOffset &&
    selection.focusNode === focus &&
    selection.focusOffset === focusOffset;
  if (!isThere) selection.setBaseAndExtent(anchor, anchorOffset, focus, focusOffset);
}
