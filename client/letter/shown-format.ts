// The tools show how the words are written at the caret.
import { $$ } from '#page/dom.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { $ } from './dom.ts';
import { letterFontFamilies, letterFontSizes } from './rules/formats.ts';
import { bodyAround } from './selection.ts';

const HAVE_NO_STATE = new Set(['undo', 'redo', 'removeFormat']);
const POINTS_PER_PIXEL = 0.75;

export const showFormat = onceAFrame(() => {
  const { anchorNode } = getSelection()!;
  if (!anchorNode || !bodyAround(anchorNode)) return;
  for (const button of $$('[data-letter-format]')) {
    const command = button.dataset.letterFormat!;
    if (!HAVE_NO_STATE.has(command)) button.setAttribute('aria-pressed', String(document.queryCommandState(command)));
  }
  const element = anchorNode instanceof Element ? anchorNode : anchorNode.parentElement!;
  const { fontFamily, fontSize } = getComputedStyle(element);
  const family = fontFamily.split(',')[0]!.replace(/["']/g, '').trim();
  const size = Math.round(Number.parseFloat(fontSize) * POINTS_PER_PIXEL);
  if (letterFontFamilies.includes(family)) $('#letterFontFamily').value = family;
  if (letterFontSizes.includes(size)) $('#letterFontSize').value = String(size);
});
