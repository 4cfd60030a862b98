// Font, size and line spacing: for the selected words, or for the whole message when none are. The message's own three selects stay,
// hidden, and hold what holds for all of it.
import './tools.css';
import { afterChoice } from '#ui/after-choice.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { applyComposeFont, changed, composeFontSize, returnToWriting, selectRange } from './editor.ts';
import { menuAtButton } from './menu-at-button.ts';
import { linesOf } from './text-lines.ts';

/** The last selection in the message's own text. */
let remembered: Range | undefined;

/** False when the selection is elsewhere. */
function rememberWords(): boolean {
  const { anchorNode, focusNode, rangeCount } = getSelection()!;
  const editor = $('#composeBodyEditor');
  if (!rangeCount || !editor.contains(anchorNode) || !editor.contains(focusNode)) return false;
  remembered = getSelection()!.getRangeAt(0).cloneRange();
  return true;
}

function pickedWords(): Range | undefined {
  // The browser tells of a new selection a moment late.
  rememberWords();
  return remembered && !remembered.collapsed && $('#composeBodyEditor').contains(remembered.commonAncestorContainer)
    ? remembered
    : undefined;
}

const stackOf = (option: HTMLOptionElement | undefined): string => option?.dataset.stack || 'Arial, sans-serif';

/** Styles the picked words, else the whole message. */
function style(words: (range: Range) => void, whole: () => void): void {
  const range = pickedWords();
  if (range) {
    $('#composeBodyEditor').focus({ preventScroll: true });
    selectRange(range);
    words(range);
  } else {
    whole();
    applyComposeFont();
    returnToWriting();
  }
  changed();
  showTextTools();
}

function chooseFont(option: HTMLOptionElement): void {
  style(
    () => {
      document.execCommand('styleWithCSS', false, 'true');
      document.execCommand('fontName', false, stackOf(option));
      document.execCommand('styleWithCSS', false, 'false');
    },
    () => {
      $('#composeFont').value = option.value;
    },
  );
}

/** The largest of the browsers' own sizes marks the words that get one of ours. */
const MARK = 'font[size="7"]';

function chooseSize(value: string): void {
  style(
    () => {
      const editor = $('#composeBodyEditor');
      const before = new Set(editor.querySelectorAll(MARK));
      document.execCommand('styleWithCSS', false, 'false');
      document.execCommand('fontSize', false, '7');
      const selection = getSelection()!;
      const marked = [...editor.querySelectorAll(MARK)].filter((mark) => !before.has(mark) || selection.containsNode(mark, true));
      const spans = marked.map((mark) => {
        const span = h('span', {}, ...mark.childNodes);
        for (const inner of span.querySelectorAll<HTMLElement>('[style*="font-size"]')) inner.style.fontSize = '';
        span.style.fontSize = composeFontSize(value);
        mark.replaceWith(span);
        return span;
      });
      if (spans.length === 0) return;
      const range = document.createRange();
      range.setStart(spans[0]!, 0);
      range.setEnd(spans.at(-1)!, spans.at(-1)!.childNodes.length);
      selectRange(range);
    },
    () => {
      $('#composeFontSize').value = value;
    },
  );
}

function chooseLine(value: string): void {
  const editor = $('#composeBodyEditor');
  style(
    (range) => {
      for (const line of linesOf(editor, range)) line.style.lineHeight = value;
    },
    () => {
      $('#composeLineHeight').value = value;
      for (const element of editor.querySelectorAll<HTMLElement>('[style]')) element.style.lineHeight = '';
    },
  );
}

const fontButton = h('button', {
  id: 'composeFontPick',
  class: 'plain-select',
  type: 'button',
  title: 'Font',
  'aria-label': 'Font',
  'aria-haspopup': 'listbox',
  'aria-expanded': 'false',
});
const fontList = h('span', { id: 'composeFontList', class: 'menu glass compose-font-list', role: 'listbox', 'aria-label': 'Font' });

/** A select of the tools that offers what the message's own does. */
function copyOf(select: HTMLSelectElement, id: string, choose: (value: string) => void): HTMLSelectElement {
  const copy = select.cloneNode(true) as HTMLSelectElement;
  copy.id = id;
  const goOn = afterChoice(copy, returnToWriting);
  copy.addEventListener('change', () => {
    choose(copy.value);
    goOn();
  });
  select.before(copy);
  select.hidden = true;
  return copy;
}
let sizePick: HTMLSelectElement;
let linePick: HTMLSelectElement;

/** Puts the tools in the places of the message's own selects. */
export function installTextTools(): void {
  const fonts = $('#composeFont');
  menuAtButton(fontButton, fontList);
  fontList.append(
    ...[...fonts.options].map((option) => {
      const choice = h('button', { type: 'button', role: 'option', dataset: { font: option.value } }, option.text);
      choice.style.fontFamily = stackOf(option);
      choice.addEventListener('click', () => chooseFont(option));
      return choice;
    }),
  );
  fonts.before(h('span', { class: 'compose-font-pick' }, fontButton, fontList));
  fonts.hidden = true;
  sizePick = copyOf($('#composeFontSize'), 'composeSizePick', chooseSize);
  linePick = copyOf($('#composeLineHeight'), 'composeLinePick', chooseLine);
  document.addEventListener('selectionchange', () => {
    if (rememberWords()) showTextTools();
  });
  showTextTools();
}

/** Shows what stands where somebody writes. */
export function showTextTools(): void {
  const editor = $('#composeBodyEditor');
  const found = { family: '', size: '', line: '' };
  let node = remembered && editor.contains(remembered.startContainer) ? remembered.startContainer : undefined;
  for (; node && node !== editor; node = node.parentNode ?? undefined) {
    if (!(node instanceof HTMLElement)) continue;
    found.family ||= node.style.fontFamily || node.getAttribute('face') || '';
    found.size ||= node.style.fontSize.endsWith('px') ? node.style.fontSize.slice(0, -2) : '';
    found.line ||= node.style.lineHeight;
  }
  const fonts = $('#composeFont');
  const family = found.family.split(',')[0]!.replace(/["']/g, '').trim().toLowerCase();
  const named = [...fonts.options].find(
    ({ value, text }) => family && (value.toLowerCase() === family || family.startsWith(text.toLowerCase())),
  );
  const font = named ?? fonts.selectedOptions[0] ?? fonts.options[0]!;
  if (fontButton.textContent !== font.text) {
    fontButton.textContent = font.text;
    fontButton.ariaLabel = `Font: ${font.text}`;
    fontButton.style.fontFamily = stackOf(font);
    for (const choice of fontList.children) choice.ariaSelected = String((choice as HTMLElement).dataset.font === font.value);
  }
  showIn(sizePick, found.size, $('#composeFontSize').value);
  showIn(linePick, found.line, $('#composeLineHeight').value);
}

function showIn(pick: HTMLSelectElement, found: string, whole: string): void {
  const value = [...pick.options].some((option) => option.value === found) ? found : whole;
  if (pick.value !== value) pick.value = value;
}
