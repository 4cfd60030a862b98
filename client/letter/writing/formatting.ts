// What the tools do to the selected words.

import { liftBlocksOutOfParagraphs, wrapLooseLetterText } from '../pages/page-flow.ts';
import { letterColumn, letterPageBodies } from '../pages/pages.ts';
import { isContinuation } from '../pages/split-join.ts';
import { letterFontFamilies, letterFontSizes } from '../rules/formats.ts';
import { stepLetterHistory } from './history-steps.ts';
import { savedPoint, saveSelection, selectSaved } from './saved-selection.ts';
import { rememberLetterSelection, withinBlocks, writeOn } from './selection.ts';
import { showNewFormat } from './shown-format.ts';
import { lettersBeforeCaret, placeBehind } from './text-places.ts';
import { choosePage, chooseWholeLetter, isWholeLetterChosen } from './whole-letter.ts';

/** Browsers know seven sizes only. The largest one marks what gets the chosen points. */
const MARKER = '7';

const LISTS = new Set(['insertUnorderedList', 'insertOrderedList']);

/** Where nothing is selected, the marker comes with the next letter that is typed. */
let chosenSize = '';

export function formatLetter(command: string, value?: string): void {
  if (command === 'undo' || command === 'redo') {
    stepLetterHistory(command === 'undo');
    return;
  }
  if (command === 'fontName' && !letterFontFamilies.includes(value ?? '')) return;
  if (command === 'fontSize' && !letterFontSizes.includes(Number(value))) return;
  writeOn();
  if (command === 'fontSize') {
    chosenSize = `${Number(value)}pt`;
    letterColumn().style.setProperty('--letter-next-size', chosenSize);
  }
  const isWhole = isWholeLetterChosen();
  formatChosen(command, value);
  if (isWhole) formatOtherPages(command, value);
  rememberLetterSelection();
  showNewFormat();
}

/** As the first page looks by now, whatever they looked like before. */
function formatOtherPages(command: string, value?: string): void {
  const isOn = document.queryCommandState(command);
  for (const body of letterPageBodies().slice(1)) {
    choosePage(body);
    formatChosen(command, value);
    if (document.queryCommandState(command) !== isOn) formatChosen(command, value);
  }
  chooseWholeLetter();
}

function formatChosen(command: string, value?: string): void {
  if (command === 'fontSize') {
    document.execCommand('fontSize', false, MARKER);
    settleFontSizes();
  } else if (command === 'hiliteColor') runWithCss(command, value);
  else if (command.startsWith('justify')) {
    keepNextLook(() => runWithCss(command));
    alignOverleaf();
  } else if (LISTS.has(command)) keepNextLook(() => makeList(command));
  else if (command !== 'removeFormat' || !clearEmptyLine()) document.execCommand(command, false, value);
}

/** Else some browsers leave it out, or write it down in a way of their own. */
function runWithCss(command: string, value?: string): void {
  document.execCommand('styleWithCSS', false, 'true');
  document.execCommand(command, false, value);
  document.execCommand('styleWithCSS', false, 'false');
}

/** A paragraph that goes on overleaf is aligned as one. */
function alignOverleaf(): void {
  const paragraphs: HTMLElement[][] = [];
  for (const block of letterPageBodies().flatMap((body) => [...body.children] as HTMLElement[])) {
    const before = paragraphs.at(-1);
    if (before && isContinuation(before.at(-1)!, block)) before.push(block);
    else paragraphs.push([block]);
  }
  for (const pieces of paragraphs) {
    const chosen = pieces.find((piece) => getSelection()!.containsNode(piece, true));
    if (chosen) for (const piece of pieces) piece.style.textAlign = chosen.style.textAlign;
  }
}

const ON_OR_OFF = ['bold', 'italic', 'underline', 'strikeThrough'];
const CHOSEN = ['fontSize', 'fontName', 'foreColor'];

/** What was chosen for the next letter, browsers forget when its line changes: it would look as the line before does. */
function keepNextLook(change: () => void): void {
  const isCaret = getSelection()!.isCollapsed;
  const [states, values] = [ON_OR_OFF.map((one) => document.queryCommandState(one)), CHOSEN.map((one) => document.queryCommandValue(one))];
  change();
  if (!isCaret) return;
  for (const [index, one] of ON_OR_OFF.entries()) if (document.queryCommandState(one) !== states[index]) document.execCommand(one);
  for (const [index, one] of CHOSEN.entries())
    if (values[index] && document.queryCommandValue(one) !== values[index]) document.execCommand(one, false, values[index]);
}

const LINE = 'li, p, div, blockquote, h1, h2, h3, h4, h5, h6';
const lineAround = (node: Node | null): Element | null => (node instanceof Element ? node : node?.parentElement)?.closest(LINE) ?? null;

/** A new line looks as the one before it did. Browsers clear only words, and it has none. */
function clearEmptyLine(): boolean {
  const line = lineAround(getSelection()!.anchorNode);
  if (!line || line.textContent || !getSelection()!.isCollapsed) return false;
  line.replaceChildren(document.createElement('br'));
  selectSaved(savedPoint(line, 0));
  return true;
}

function makeList(command: string): void {
  const line = lineAround(getSelection()!.anchorNode);
  const before = line && getSelection()!.isCollapsed ? lettersBeforeCaret(line) : 0;
  document.execCommand(command);
  const found = saveSelection();
  const saved = found && withinBlocks(found);
  for (const body of letterPageBodies()) {
    // What comes out of a list stands loose on its page.
    wrapLooseLetterText(body);
    liftBlocksOutOfParagraphs(body);
  }
  if (!saved) return;
  // Some browsers write the line anew and leave the caret at its start, wherever it was.
  const made = lineAround(saved.startContainer);
  const place = before && made && placeBehind(made, before);
  selectSaved(place ? savedPoint(...place) : saved);
}

/** What carries the marker gets the chosen size. */
export function settleFontSizes(): void {
  const marked = letterColumn().querySelectorAll(`font[size="${MARKER}"]`);
  if (marked.length === 0) return;
  const saved = saveSelection();
  for (const font of marked) {
    const sized = document.createElement('span');
    sized.style.fontSize = chosenSize;
    font.replaceWith(sized);
    font.removeAttribute('size');
    // Its colour and its typeface are still wanted.
    if (font.attributes.length > 0) sized.append(font);
    else sized.append(...font.childNodes);
  }
  if (saved) selectSaved(saved);
}
