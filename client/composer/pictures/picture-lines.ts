// Which line of the text a picture stands in, and where it goes when it is to stand beside words.
import { $ } from '../dom.ts';
import type { Wrap } from '../rules/wrap.ts';
import { PICTURE_BOX } from './picture-box.ts';

const tags = (names: string): ReadonlySet<string> => new Set(names.split(' '));
/** What ends a run of loose words. */
const COMPOSE_LINE_BREAKS = tags('P DIV BLOCKQUOTE H1 H2 H3 H4 H5 H6 UL OL TABLE PRE HR BR');
/** Blocks that are one line of words, or hold several. */
const COMPOSE_TEXT_LINES = tags('P DIV BLOCKQUOTE H1 H2 H3 H4 H5 H6');

interface TextLine {
  /** The element that is this line; none for loose words. */
  block?: HTMLElement;
  nodes: readonly Node[];
}

const isA = (node: Node, names: ReadonlySet<string>): node is HTMLElement => node instanceof HTMLElement && names.has(node.tagName);
const holdsLines = (block: HTMLElement): boolean =>
  [...COMPOSE_LINE_BREAKS].some((tag) => tag !== 'BR' && block.getElementsByTagName(tag).length > 0);

function composeLines(container: Node): TextLine[] {
  const lines: TextLine[] = [];
  let loose: Node[] = [];
  const endRun = (): void => {
    if (loose.length > 0) lines.push({ nodes: loose });
    loose = [];
  };
  for (const node of container.childNodes) {
    if (!isA(node, COMPOSE_LINE_BREAKS)) {
      loose.push(node);
      continue;
    }
    endRun();
    if (isA(node, COMPOSE_TEXT_LINES) && holdsLines(node)) lines.push(...composeLines(node));
    else if (node.tagName !== 'BR') lines.push({ block: node, nodes: [node] });
  }
  endRun();
  return lines;
}

const isTextLine = ({ block }: TextLine): boolean => !block || COMPOSE_TEXT_LINES.has(block.tagName);
const hasWords = (line: TextLine): boolean => isTextLine(line) && line.nodes.some((node) => !!node.textContent?.trim());

/** Brings a picture to the words that it is to stand beside. */
export function anchorComposePicture(box: HTMLElement, wrap: Wrap): void {
  const editor = $('#composeBodyEditor');
  if (wrap === 'topbottom' || !editor.contains(box)) return;
  const lines = composeLines(editor);
  const at = lines.findIndex(({ nodes }) => nodes.some((node) => node.contains(box)));
  const own = lines[at];
  if (!own) return;
  let target = own;
  let isAbove = false;
  if (own.nodes.some((node) => !!node.textContent?.trim())) {
    if (wrap === 'inline' || !isTextLine(own)) return;
  } else {
    const below = lines.slice(at + 1).find(hasWords);
    const above = lines.slice(0, at).findLast(hasWords);
    if (!below && !above) return;
    target = below ?? above!;
    isAbove = !below;
  }
  const first = target.nodes[0]!;
  const last = target.nodes.at(-1)!;
  if (wrap === 'inline' && isAbove) target.block ? target.block.append(box) : last.parentNode!.insertBefore(box, last.nextSibling);
  else if (target.block) target.block.prepend(box);
  else if (first !== box) first.parentNode!.insertBefore(box, first);
  if (own !== target && at < lines.length - 1) removeIfEmpty(own.nodes.filter((node) => node !== box));
}

/** The line that a picture has left goes when nothing stands in it any more. */
function removeIfEmpty(nodes: readonly Node[]): void {
  const holds = (node: Node): boolean =>
    !!node.textContent?.trim() || (node instanceof Element && (node.matches(PICTURE_BOX) || !!node.querySelector(PICTURE_BOX)));
  if (!nodes.some(holds)) for (const node of nodes) node.parentNode?.removeChild(node);
}
