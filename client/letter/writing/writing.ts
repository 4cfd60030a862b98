// What happens when somebody writes on a page.

import { settleCaretInList } from '#ui/caret-in-list.ts';
import { choosesAll } from '#ui/is-command.ts';
import { isWrittenIn } from '#windows/keyboard/keyboard.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { overflows } from '../pages/page-flow.ts';
import { composeLetter, repaginateNextFrame, repaginateSoon } from '../pages/pagination.ts';
import { tidySplitMarks } from '../pages/split-join.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { state } from '../state.ts';
import { tidyLetterAutoRows } from './auto-rows.ts';
import { crossLetterPageBoundary, goToLetterEdge, joinPiecesBeforeInput } from './caret.ts';
import { settleDirections } from './directions.ts';
import { settleFontSizes } from './formatting.ts';
import { recordLetterHistory } from './history.ts';
import { stepLetterHistory } from './history-steps.ts';
import { dragLetterText, dropPlainLetterText, pastePlainLetterText, putBackBlanks, TAB } from './plain-text.ts';
import { bodyAround, rememberLetterSelection } from './selection.ts';
import { showFormat, showNewFormat } from './shown-format.ts';
import { chooseWholeLetter, clearOtherPages, copyWholeLetter, unmarkLetter } from './whole-letter.ts';

/** Listens for all pages of the column, also for those still to come. */
export function bindLetterPageBodyEvents(column: HTMLElement): void {
  const on = <Name extends keyof HTMLElementEventMap>(name: Name, action: (event: HTMLElementEventMap[Name]) => void): void =>
    column.addEventListener(name, (event) => bodyAround(event.target as Node) && action(event));
  // The first key after a list starts a paragraph like any other.
  column.addEventListener('focusin', () => document.execCommand('defaultParagraphSeparator', false, 'p'), { once: true });
  document.addEventListener('selectionchange', showFormat);
  // Who chooses words with the mouse may let go beside the text, and a finger on a phone tells of nothing else.
  document.addEventListener('selectionchange', () => bodyAround(document.activeElement) && rememberLetterSelection());
  document.addEventListener('selectionchange', unmarkLetter);
  on('beforeinput', handleLetterHistoryInput);
  on('beforeinput', ({ target, inputType, isComposing }) => {
    // Safari tells of a new look and of a list here, too.
    if (!/^(?:insert(?!.*List$)|delete)/.test(inputType)) return;
    // Dragged words are the browser's for the page at hand.
    if (!/(?:Drag|Drop)$/.test(inputType)) clearOtherPages();
    // The place to which words are dragged has to stay while they are taken away.
    if (!isComposing && inputType !== 'deleteByDrag') joinPiecesBeforeInput(bodyAround(target as Node)!);
  });
  on('keyup', ({ ctrlKey, metaKey }) => {
    rememberLetterSelection();
    if (ctrlKey || metaKey) showNewFormat();
  });
  on('mouseup', () => {
    tabLeaves = false;
    rememberLetterSelection();
  });
  // Also with a picture in hand, or from the button that changed the letter. A field beside it has steps of its own.
  column.closest('dialog')!.addEventListener('keydown', (event) => {
    const target = event.target as HTMLElement;
    if (column.contains(target) || !isWrittenIn(target)) stepByKey(event);
  });
  on('keydown', handleLetterBodyKeydown);
  addEventListener('keydown', noteEscape, { capture: true });
  for (const take of ['copy', 'cut'] as const) on(take, copyWholeLetter);
  on('paste', pastePlainLetterText);
  on('dragstart', dragLetterText);
  // Browsers tell of no end where the words' old place is gone.
  for (const end of ['drop', 'dragend', 'mousedown'] as const) document.addEventListener(end, dragLetterText);
  on('drop', dropPlainLetterText);
  on('input', handleLetterBodyInput);
  on('compositionstart', ({ target }) => {
    const body = bodyAround(target as Node)!;
    clearOtherPages();
    joinPiecesBeforeInput(body);
    composeLetter(body, true);
  });
  for (const end of ['compositionend', 'focusout'] as const) {
    on(end, ({ target }) => {
      const body = bodyAround(target as Node)!;
      composeLetter(body, false);
      if (end === 'compositionend') tidyWritten(body);
    });
  }
}

/** What a key may have left behind. A character that is still being composed must not be touched. */
function tidyWritten(body: HTMLElement): void {
  settleCaretInList();
  tidySplitMarks(body);
  settleDirections([...body.children].filter((block) => block.contains(getSelection()!.anchorNode)));
  settleFontSizes();
  tidyLetterAutoRows(body);
}

/** The browser's own undo knows nothing of pages. */
function handleLetterHistoryInput(event: InputEvent): void {
  if (event.inputType !== 'historyUndo' && event.inputType !== 'historyRedo') return;
  event.preventDefault();
  stepLetterHistory(event.inputType === 'historyUndo');
}

/** After Escape the tab key leads on through the controls, over the other pages too, until somebody writes again. */
let tabLeaves = false;

/** Heard before what else that key ends, such as the offers under the words. */
function noteEscape({ key, isComposing }: KeyboardEvent): void {
  if (!isComposing && key !== 'Tab' && key !== 'Shift') tabLeaves = key === 'Escape';
}

function stepByKey(event: KeyboardEvent): void {
  const { key, shiftKey, altKey, ctrlKey, metaKey, isComposing } = event;
  const letter = key.toLowerCase();
  if (isComposing || altKey || !(ctrlKey || metaKey) || (letter !== 'z' && letter !== 'y')) return;
  event.preventDefault();
  stepLetterHistory(letter === 'z' && !shiftKey);
}

function handleLetterBodyKeydown(event: KeyboardEvent): void {
  const { key, shiftKey, altKey, ctrlKey, metaKey, isComposing } = event;
  if (isComposing) return;
  if (key === 'Tab' && tabLeaves) return;
  if (key === 'Tab') {
    event.preventDefault();
    if (!shiftKey) clearOtherPages();
    if (state.letterLayout) state.letterLayout.tab(shiftKey);
    else if (!shiftKey) document.execCommand('insertText', false, TAB);
  } else if (shiftKey || altKey) return;
  else if (choosesAll(event)) {
    if (chooseWholeLetter()) event.preventDefault();
  } else if (ctrlKey || metaKey) goToLetterEdge(event);
  else crossLetterPageBoundary(event);
}

function handleLetterBodyInput(event: Event): void {
  const body = bodyAround(event.target as Node)!;
  if (!(event instanceof InputEvent && event.isComposing)) tidyWritten(body);
  if (event instanceof InputEvent && event.inputType === 'insertFromDrop') putBackBlanks();
  invalidateLetterCertification();
  // A browser's own correction is at the caret, and a part of what is typed.
  if (!event.isTrusted && event instanceof InputEvent && event.inputType === 'insertReplacementText') recordLetterHistory(true);
  updateLetterFooterMeta();
  if (overflows(body)) repaginateNextFrame();
  else repaginateSoon();
}
