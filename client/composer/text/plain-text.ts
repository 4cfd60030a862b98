// What a formatted text says, in lines as they are seen. Reading it never makes the browser lay out the page.
import { raised } from '#mail/rules/raised.ts';
import { isControl } from '../pictures/picture-box.ts';

const PARAGRAPHS = new Set('P H1 H2 H3 H4 H5 H6 UL OL BLOCKQUOTE PRE TABLE'.split(' '));
const LINES = new Set('DIV LI TR HR SECTION ARTICLE HEADER FOOTER'.split(' '));

const isCellOfWords = (node: Element | null): boolean =>
  !!node?.matches('td, th') && !!node.textContent?.trim() && !node.querySelector('p, div, ul, ol, table');

function writtenBefore(cell: Element): Element | null {
  let before = cell.previousElementSibling;
  while (before && !before.textContent?.trim()) before = before.previousElementSibling;
  return before;
}

export function readPlainText(root: Element): string {
  let text = '';
  /** How many line ends must stand before the next word. */
  let wanted = 0;
  const endLine = (lines: number): void => {
    wanted = Math.max(wanted, lines);
  };
  const write = (words: string): void => {
    if (wanted > 0 && text) text = `${text.trimEnd()}${'\n'.repeat(wanted)}`;
    wanted = 0;
    text += /\s$/.test(text) ? words.replace(/^ /, '') : words;
  };
  /** What styles say of the words in an element: that they stand above the line, or in lines as they were typed. */
  const read = (node: Node, isRaised = false, isTyped = false): void => {
    if (node.nodeType === Node.TEXT_NODE) {
      for (const [at, line] of (isTyped ? node.nodeValue!.split('\n') : [node.nodeValue!]).entries()) {
        if (at > 0) wanted += 1;
        const words = line.replace(/[ \t\r\n]+/g, ' ');
        if (words.trim() || (words && wanted === 0)) write(isRaised ? raised(words) : words);
      }
    } else if (node instanceof Element && !isControl(node)) {
      const { display, verticalAlign, whiteSpace } = (node as HTMLElement).style ?? {};
      if (display === 'none') return;
      if (node.tagName === 'BR') {
        wanted += 1;
        return;
      }
      // The cells of a row stay apart. Those that hold paragraphs end as these do.
      if (isCellOfWords(node) && isCellOfWords(writtenBefore(node))) write(' | ');
      const lines = PARAGRAPHS.has(node.tagName) ? 2 : LINES.has(node.tagName) || display === 'block' ? 1 : 0;
      endLine(lines);
      const above = isRaised || node.tagName === 'SUP' || verticalAlign === 'super';
      const typed = whiteSpace ? /^(?:pre|break)/.test(whiteSpace) : isTyped || node.tagName === 'PRE';
      for (const child of node.childNodes) read(child, above, typed);
      endLine(lines);
    }
  };
  for (const child of root.childNodes) read(child);
  return text.replaceAll('\u00a0', ' ').trim();
}
