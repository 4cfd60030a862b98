// The writing tools show what holds where somebody writes: pressed buttons, the font and its size.
import { $$ } from '#page/dom.ts';
import { $ } from './dom.ts';
import { bodyAround } from './selection.ts';

const TOGGLES = new Set([
  'bold',
  'italic',
  'underline',
  'strikeThrough',
  'justifyLeft',
  'justifyCenter',
  'justifyRight',
  'justifyFull',
  'insertUnorderedList',
  'insertOrderedList',
]);
/** Nobody looks at the tools between two keystrokes. */
const REST_MS = 120;
const POINTS_PER_PIXEL = 0.75;

let rest = 0;
function soon(): void {
  clearTimeout(rest);
  rest = window.setTimeout(showToolStates, REST_MS);
}

function showToolStates(): void {
  const { focusNode } = getSelection()!;
  const body = bodyAround(focusNode);
  if (!body) return;
  for (const button of $$('#letterFormatToolbar [data-letter-format]')) {
    const command = button.dataset.letterFormat!;
    if (TOGGLES.has(command)) button.ariaPressed = String(document.queryCommandState(command));
  }
  const { fontFamily, fontSize } = getComputedStyle(focusNode instanceof Element ? focusNode : focusNode!.parentElement!);
  show($('#letterFontFamily'), fontFamily.split(',')[0]!.replaceAll('"', ''));
  show($('#letterFontSize'), String(Math.round(Number.parseFloat(fontSize) * POINTS_PER_PIXEL)));
  show($('#letterLineSpacing'), body.style.lineHeight || '1.15');
}

function show(choice: HTMLSelectElement, value: string): void {
  if (choice.value !== value && [...choice.options].some((option) => option.value === value)) choice.value = value;
}

document.addEventListener('selectionchange', soon);
for (const event of ['click', 'change']) $('#letterFormatToolbar').addEventListener(event, soon);
