// Places counted in letters, which last when browsers or the history write the elements around them anew.

/** How many letters of an element stand before the caret, or before the end of what is selected; nothing when that is elsewhere. */
export function lettersBeforeCaret(within: Element): number | undefined {
  const selection = getSelection()!;
  if (!selection.rangeCount) return undefined;
  const { endContainer, endOffset } = selection.getRangeAt(0);
  if (!within.contains(endContainer)) return undefined;
  const written = document.createRange();
  written.selectNodeContents(within);
  written.setEnd(endContainer, endOffset);
  return written.toString().length;
}

/** The place behind so many letters. */
export function placeBehind(within: Element, letters: number): [Text, number] | undefined {
  const texts = document.createTreeWalker(within, NodeFilter.SHOW_TEXT);
  for (let left = letters; texts.nextNode(); ) {
    const text = texts.currentNode as Text;
    if (left <= text.length) return [text, left];
    left -= text.length;
  }
  return undefined;
}
