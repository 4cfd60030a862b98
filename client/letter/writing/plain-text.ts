// What is pasted or dropped into a letter comes in as words alone, so that no other program's looks get into it.

import { caretAt } from '#ui/caret-at.ts';
import { letterColumn, letterPageBodies } from '../pages/pages.ts';
import { isSplittable } from '../pages/split-join.ts';
import { LETTER_TEXT_LIMIT } from '../rules/formats.ts';
import { placeLetterCaret } from './caret.ts';
import { bodyAround, writeOn } from './selection.ts';
import { clearOtherPages } from './whole-letter.ts';

/** A tab without stops: the character itself would be shown as a blank. */
export const TAB = '\u00A0'.repeat(4);

/** Office programs send a picture of the words along with them, and file managers the names of the files. */
export function carriesFilesOnly(transfer: DataTransfer | null): boolean {
  if (!transfer?.types.includes('Files')) return false;
  const names = new Set(Array.from(transfer.files, ({ name }) => name));
  const lines = transfer
    .getData('text/plain')
    .split(/[\r\n]+/)
    .filter(Boolean);
  return lines.every((line) => names.has(line.slice(Math.max(line.lastIndexOf('/'), line.lastIndexOf('\\')) + 1)));
}

export function pastePlainLetterText(event: ClipboardEvent): void {
  // Files are the window's to place, here as where they are dropped.
  if (carriesFilesOnly(event.clipboardData)) event.preventDefault();
  else insertPlainLetterText(event, event.clipboardData);
}

/** Words of the letter are being dragged. */
let isOwn = false;
export const dragLetterText = ({ type }: Event): void => {
  isOwn = type === 'dragstart';
};

/** Dropped files are the window's to place. The letter's own words are the browser's to move, with their looks. */
export function dropPlainLetterText(event: DragEvent): void {
  if (isOwn) noteBlanks();
  if (isOwn || carriesFilesOnly(event.dataTransfer)) return;
  const { startContainer, startOffset } = caretAt(event.clientX, event.clientY) ?? {};
  const body = bodyAround(startContainer);
  if (body) placeLetterCaret(body, startContainer!, startOffset!);
  insertPlainLetterText(event, event.dataTransfer);
}

/** The cuts at which a paragraph goes on overleaf behind a blank. */
let blankCuts: string[] = [];
const cutPieces = (): HTMLElement[] => [...letterColumn().querySelectorAll('[data-letter-continues]')].filter(isSplittable);

function noteBlanks(): void {
  const pieces = cutPieces().filter(({ textContent }) => textContent!.endsWith(' '));
  blankCuts = pieces.map(({ dataset }) => dataset.letterContinues!);
}

/** Browsers that move words into such a piece take the blank at its end away: the words on both sides of the cut would become one. */
export function putBackBlanks(): void {
  for (const piece of cutPieces())
    if (blankCuts.includes(piece.dataset.letterContinues!) && !/\s$/.test(piece.textContent!)) piece.append(' ');
}

/** Puts the words where somebody writes, as many as the letter has room for. */
function insertPlainLetterText(event: Event, transfer: DataTransfer | null): void {
  event.preventDefault();
  const written = letterPageBodies().reduce((sum, body) => sum + body.textContent!.length, 0);
  const text = (transfer?.getData('text/plain') ?? '').slice(0, Math.max(0, LETTER_TEXT_LIMIT - written));
  if (!text) return;
  writeOn();
  clearOtherPages();
  const [first, ...more] = text.replaceAll('\t', TAB).split(/\r\n|\r|\n/) as [string, ...string[]];
  const last = more.pop();
  if (first) document.execCommand('insertText', false, first);
  if (last === undefined) return;
  document.execCommand('insertParagraph');
  insertLines(more);
  if (last) document.execCommand('insertText', false, last);
}

/**
 * Puts whole lines before the one with the caret, which they look like. Browsers take half a minute for the lines that another program's
 * document has, and one of them makes a single paragraph of them all.
 */
function insertLines(lines: readonly string[]): void {
  const { anchorNode } = getSelection()!;
  const body = bodyAround(anchorNode);
  if (!body || lines.length === 0) return;
  const around: Element[] = [];
  for (let node = anchorNode; node && node !== body; node = node.parentNode)
    if (node instanceof Element && !(node instanceof HTMLBRElement)) around.unshift(node);
  const place = around.findIndex(
    (element) => element.matches('li, p, div, h1, h2, h3, h4, h5, h6') && !element.querySelector('li, p, div'),
  );
  const line = around[place];
  if (!line) return;
  const together = document.createDocumentFragment();
  for (const words of lines) {
    const [outer, ...inner] = around.slice(place).map((element) => element.cloneNode(false) as Element);
    let innermost = outer!;
    for (const element of inner) {
      innermost.append(element);
      innermost = element;
    }
    innermost.append(keepBlanks(words) || document.createElement('br'));
    together.append(outer!);
  }
  line.before(together);
}

/** Blanks at the start, and beside each other, would not be seen. */
const keepBlanks = (words: string): string => words.replace(/^ | (?= )/g, '\u00A0');
