const BLOCKS = new Set('P DIV UL OL BLOCKQUOTE H1 H2 H3 H4 H5 H6 TABLE PRE'.split(' '));

/** The lines that a selection touches. Loose words between two line ends become a line of their own, which can carry a style. */
export function linesOf(editor: HTMLElement, range: Range): HTMLElement[] {
  const lines: HTMLElement[] = [];
  let run: Node[] = [];
  /** Answers whether there was something to end. */
  const endRun = (): boolean => {
    if (run.length === 0) return false;
    const line = document.createElement('div');
    run[0]!.parentNode!.insertBefore(line, run[0]!);
    line.append(...run);
    lines.push(line);
    run = [];
    return true;
  };
  for (const node of [...editor.childNodes]) {
    const isTouched = range.intersectsNode(node);
    if (node instanceof HTMLElement && BLOCKS.has(node.tagName)) {
      endRun();
      if (isTouched) lines.push(node);
    } else if (node.nodeName === 'BR') {
      if (endRun()) (node as Element).remove();
    } else if (isTouched) run.push(node);
    else endRun();
  }
  endRun();
  return lines;
}
