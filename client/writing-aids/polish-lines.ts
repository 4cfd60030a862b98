// The lines of a written text, as they are polished: each comes back in its own place, so that pictures and the layout stay.
import { h } from '#ui/h.ts';

const BLOCKS = new Set('P DIV H1 H2 H3 H4 H5 H6 LI BLOCKQUOTE PRE TD'.split(' '));
const OWN_LINES = new Set('P DIV H1 H2 H3 H4 H5 H6 UL OL LI BLOCKQUOTE PRE TABLE HR SECTION ARTICLE'.split(' '));
const KEEP_OUT =
  '.compose-inline-image, .letter-placed-asset, img, video, iframe, table, [contenteditable=false]:not(.letter-tab, .letter-anchor), [data-letter-recipient-block], [data-letter-auto-metadata]';

export const wordsIn = (element: Element): string => (element.textContent ?? '').replaceAll('\u00a0', ' ');
const isKeptOut = (node: Node): boolean => node instanceof Element && (node.matches(KEEP_OUT) || !!node.querySelector(KEEP_OUT));
const isLoose = (node: Node): boolean =>
  node instanceof Element ? !OWN_LINES.has(node.tagName) && node.tagName !== 'BR' && !isKeptOut(node) : !!node.textContent?.trim();

/** Words that stand loose in the text get a block of their own. */
function wrapLooseLines(root: Element): void {
  for (const child of [...root.childNodes]) {
    if (child.parentNode !== root || !isLoose(child)) continue;
    const block = h('div');
    child.before(block);
    for (let next: ChildNode | null = child; next; ) {
      const following: ChildNode | null = next.nextSibling;
      if (next instanceof Element) {
        if (next.tagName === 'BR') {
          next.remove();
          break;
        }
        if (OWN_LINES.has(next.tagName) || isKeptOut(next)) break;
      }
      block.append(next);
      next = following;
    }
  }
}

/** The blocks of a text that hold words, in their order. */
export function linesOf(root: Element): Element[] {
  const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection()!;
  wrapLooseLines(root);
  // Whoever writes in a moved line goes on at the same letter.
  if (anchorNode instanceof Text && focusNode && root.contains(anchorNode) && getSelection()!.anchorNode !== anchorNode)
    getSelection()!.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
  const found: Element[] = [];
  const walk = (parent: Element): void => {
    for (const child of parent.children) {
      if (child.matches(KEEP_OUT)) continue;
      if (isKeptOut(child) || [...child.children].some(({ tagName }) => BLOCKS.has(tagName))) walk(child);
      else if (BLOCKS.has(child.tagName) && wordsIn(child).trim()) found.push(child);
    }
  };
  walk(root);
  return found;
}

/** Words that look alike. The place of a picture among them parts them in two texts. */
type Piece = [Text, ...Text[]];

const wordsOf = (piece: Piece): string => piece.map(({ data }) => data).join('');
function write(piece: Piece, words: string): void {
  const [first, ...others] = piece;
  // Whoever has set a blank behind the last word begins the next one there.
  first.data = wordsOf(piece).endsWith('\u00a0') ? `${words}\u00a0` : words;
  for (const other of others) other.data = '';
}

/** The pieces of each line of a block: more than one where its looks change. What a tab parts are lines of their own. */
function linesIn(block: Element): Piece[][] {
  const lines: Piece[][] = [[]];
  let anchored: Node | null = null;
  const walk = (node: Node): void => {
    const line = lines.at(-1)!;
    if (node instanceof HTMLBRElement) lines.push([]);
    else if (node instanceof Element && node.matches('.letter-tab')) {
      if (line.length > 0) lines.push([]);
    } else if (node instanceof Element && node.matches('.letter-anchor')) anchored = node.parentNode;
    else if (node instanceof Text) {
      if (!node.data.trim()) return;
      const before = line.at(-1);
      const isParted = !!anchored && anchored === node.parentNode && anchored === before?.[0].parentNode;
      // A picture that was taken out of a sentence leaves two texts.
      if (before && (isParted || node.previousSibling === before.at(-1))) before.push(node);
      else line.push([node]);
      anchored = null;
    } else node.childNodes.forEach(walk);
  };
  block.childNodes.forEach(walk);
  while (lines.length > 1 && lines.at(-1)!.length === 0) lines.pop();
  return lines;
}

export const keepsItsLook = (block: Element): boolean => linesIn(block).every((pieces) => pieces.length <= 1);

/** What is sent of a block: its lines, without the breaks of its markup. */
export const textOf = (block: Element): string =>
  linesIn(block)
    .map(([piece]) => (piece ? wordsOf(piece) : '').replaceAll('\u00a0', ' ').replace(/\s+/g, ' ').trim())
    .join('\n');

/** Puts words back into a block, which keeps its looks. False when they do not fit. */
function putWords(block: Element, words: string): boolean {
  const answer = words.split('\n');
  while (answer.length > 1 && !answer.at(-1)!.trim()) answer.pop();
  const lines = linesIn(block);
  if (lines.length === answer.length && lines.every(([piece], at) => piece || !answer[at]!.trim())) {
    for (const [at, [piece]] of lines.entries()) if (piece) write(piece, answer[at]!);
    return true;
  }
  const pieces = lines.flat();
  if (pieces.length !== 1) return false;
  const [first, ...others] = pieces[0]!;
  for (const other of others) other.remove();
  first.replaceWith(...answer.flatMap((line, at) => (at ? [h('br'), line] : [line])));
  return true;
}

/** A paragraph that stands on two pages, in the pieces that the letter has made of it. */
export interface CutParagraph {
  pieces: readonly Element[];
  whole: Element;
  words: string;
}

/** The pieces of each paragraph, one after the other. */
export function paragraphsOf(blocks: readonly Element[]): Element[][] {
  const paragraphs: Element[][] = [];
  for (const block of blocks) {
    const cut = (paragraphs.at(-1)?.at(-1) as HTMLElement | undefined)?.dataset.letterContinues;
    if (cut && cut === (block as HTMLElement).dataset.letterContinued) paragraphs.at(-1)!.push(block);
    else paragraphs.push([block]);
  }
  return paragraphs;
}

/** Puts the whole paragraph in the place of its pieces, unless somebody has written in them; the letter cuts it again where it must. */
export function joinPieces({ pieces, whole, words }: CutParagraph): void {
  if (!pieces.every(({ isConnected }) => isConnected) || pieces.map(({ textContent }) => textContent).join('') !== words) return;
  const isWriting = !!writtenIn(pieces);
  const [first, ...others] = pieces;
  first!.replaceWith(whole);
  for (const other of others) other.remove();
  if (isWriting) writeOnBehind(whole);
}

/** The one of these blocks in which somebody writes. */
const writtenIn = (blocks: readonly Element[]): Element | undefined =>
  blocks.find((block) => block.contains(getSelection()?.focusNode ?? null));

function writeOnBehind(block: Element): void {
  const last = linesIn(block)
    .flat()
    .at(-1)
    ?.findLast(({ data }) => data);
  if (last) getSelection()!.collapse(last, last.data.replace(/[^\S\u00a0]+$/, '').length);
}

interface Applied {
  changed: number;
  undo(): void;
}

/** Gives each block its words, unless somebody has written in it meanwhile. */
export function applyAnswer(blocks: readonly Element[], sent: readonly string[], words: readonly string[]): Applied {
  const before: { block: Element; children: Node[]; html: string }[] = [];
  const writing = writtenIn(blocks);
  for (const [at, block] of blocks.entries()) {
    if (!block.isConnected || textOf(block) !== sent[at]) continue;
    const children = [...block.childNodes].map((child) => child.cloneNode(true));
    if (putWords(block, words[at]!)) before.push({ block, children, html: block.innerHTML });
  }
  if (before.some(({ block }) => block === writing)) writeOnBehind(writing!);
  return {
    changed: before.length,
    undo() {
      for (const { block, children, html } of before) {
        if (!block.isConnected || block.innerHTML !== html) continue;
        const isWriting = !!writtenIn([block]);
        block.replaceChildren(...children);
        if (isWriting) writeOnBehind(block);
      }
    },
  };
}
