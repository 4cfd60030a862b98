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

/** Where the caret stands among the lines of the letter; nothing when it is elsewhere. */
export const caretAmong = (lines: readonly { line: Element; start: number }[]): number | undefined =>
  lines.map(({ line, start }) => start + (lettersBeforeCaret(line) ?? Number.NaN)).find((letters) => letters >= 0);

/** The place behind so many letters. */
export function placeBehind(within: Element, letters: number): [Node, number] {
  const texts = document.createTreeWalker(within, NodeFilter.SHOW_TEXT);
  for (let left = letters; texts.nextNode(); ) {
    const text = texts.currentNode as Text;
    if (left <= text.length) return [text, left];
    left -= text.length;
  }
  return [within, 0];
}

/** The lines that people wrote, with where each begins in the text of the whole letter: a line more is a letter more. */
export function linesOfLetter(bodies: readonly Element[]): { text: string; lines: { line: Element; start: number }[] } {
  const lines: { line: Element; start: number }[] = [];
  let text = '';
  for (const line of bodies.flatMap((body) =>
    [...body.children].flatMap((block) => (block.matches('ul, ol') ? [...block.children] : block)),
  )) {
    if (!(line as HTMLElement).dataset.letterContinued) text += '\n';
    lines.push({ line, start: text.length });
    text += line.textContent;
  }
  return { text, lines };
}
