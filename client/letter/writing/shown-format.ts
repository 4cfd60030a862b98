// The tools show how the words are written at the caret.
import { $$ } from '#page/dom.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { $ } from '../dom.ts';
import { letterFontFamilies, letterFontSizes } from '../rules/formats.ts';
import { bodyAround } from './selection.ts';

const HAVE_NO_STATE = new Set(['undo', 'redo', 'removeFormat']);
const POINTS_PER_PIXEL = 0.75;

/** Within one element all words are written alike, so that typing asks the browser nothing. */
let shownFor: Element | undefined;

/** After a command also what the next letter will look like. */
export function showNewFormat(): void {
  shownFor = undefined;
  showFormat();
}

const SIDES: Record<string, string> = { justifyLeft: 'left', justifyCenter: 'center', justifyRight: 'right', justifyFull: 'justify' };

/** Firefox takes justified text for text on the left, so the page's own look decides. */
function sideOf(element: Element): string {
  const { textAlign, direction } = getComputedStyle(element);
  const side = textAlign.replace(/^-\w+-/, '');
  const isStart = side === 'start';
  return isStart || side === 'end' ? (isStart === (direction === 'ltr') ? 'left' : 'right') : side;
}

export const showFormat = onceAFrame(() => {
  const { anchorNode } = getSelection()!;
  if (!anchorNode || !bodyAround(anchorNode)) return;
  const element = anchorNode instanceof Element ? anchorNode : anchorNode.parentElement!;
  if (element === shownFor) return;
  shownFor = element;
  for (const button of $$('[data-letter-format]')) {
    const command = button.dataset.letterFormat!;
    const isOn = command in SIDES ? SIDES[command] === sideOf(element) : document.queryCommandState(command);
    if (!HAVE_NO_STATE.has(command)) button.setAttribute('aria-pressed', String(isOn));
  }
  const { fontFamily, fontSize } = getComputedStyle(element);
  const family = fontFamily.split(',')[0]!.replace(/["']/g, '').trim();
  const size = Math.round(Number.parseFloat(fontSize) * POINTS_PER_PIXEL);
  if (letterFontFamilies.includes(family)) $('#letterFontFamily').value = family;
  if (letterFontSizes.includes(size)) $('#letterFontSize').value = String(size);
});
