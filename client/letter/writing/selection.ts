// Where somebody last wrote or selected on a page. The tools use it after the focus has gone to them.
import { topFloatingDialog } from '#windows/floating/window-stack.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { $ } from '../dom.ts';
import { letterColumn } from '../pages/pages.ts';
import { state } from '../state.ts';
import { lengthOf, type SavedSelection, selectSaved } from './saved-selection.ts';

export const bodyAround = (node: Node | null | undefined): HTMLElement | null =>
  (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>('.letter-page-body') ?? null;

export function rememberLetterSelection(): void {
  const selection = getSelection();
  if (selection?.rangeCount && bodyAround(selection.anchorNode)) state.letterSelection = selection.getRangeAt(0).cloneRange();
}

/** The same places, but inside the paragraphs: these may go to another page. */
export function withinBlocks(saved: SavedSelection): SavedSelection {
  for (const edge of ['start', 'end'] as const) {
    const body = saved[`${edge}Container`];
    if (bodyAround(body) !== body || !body.lastChild) continue;
    const block = body.childNodes[saved[`${edge}Offset`]];
    saved[`${edge}Container`] = block ?? body.lastChild;
    saved[`${edge}Offset`] = block ? 0 : lengthOf(body.lastChild);
  }
  return saved;
}

export function rememberedSelection(): SavedSelection | undefined {
  const { letterSelection } = state;
  if (!letterSelection || !bodyAround(letterSelection.startContainer)?.isConnected) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = letterSelection;
  return { startContainer, startOffset, endContainer, endOffset };
}

export function rememberSaved({ startContainer, startOffset, endContainer, endOffset }: SavedSelection): void {
  const range = document.createRange();
  range.setStart(startContainer, Math.min(startOffset, lengthOf(startContainer)));
  range.setEnd(endContainer, Math.min(endOffset, lengthOf(endContainer)));
  state.letterSelection = range;
}

export function restoreLetterSelection(): void {
  const saved = rememberedSelection();
  if (saved) selectSaved(saved);
}

/** The text that is written in, or that was last. */
export function activeLetterPageBody(): HTMLElement {
  const remembered = bodyAround(state.letterSelection?.startContainer);
  return bodyAround(document.activeElement) ?? (remembered?.isConnected ? remembered : $('#letterDocument'));
}

/** Leads the keyboard back to where somebody wrote last. */
export function writeOn(): void {
  if (bodyAround(document.activeElement)) return;
  activeLetterPageBody().focus({ preventScroll: true });
  restoreLetterSelection();
}

/**
 * Whoever opens a letter again, or has it in front, goes on in its text. On a phone they may only read, and its keyboard would cover half of
 * the page.
 */
export function goOnInText(): void {
  const isInFront = topFloatingDialog() === $('#letterCreatorDialog');
  if (isInFront && mayTakeKeyboard() && !matchMedia('(pointer: coarse)').matches) writeOn();
}

/** After a pass: the same characters are selected, on whatever page they stand now. */
export function restoreLetterDocumentSelection(saved: SavedSelection, previousBody: HTMLElement): void {
  const body = bodyAround(saved.startContainer);
  if (!body?.isConnected) return;
  if (document.activeElement !== body) body.focus({ preventScroll: true });
  selectSaved(saved);
  rememberLetterSelection();
  if (body !== previousBody) showCaret();
}

/** Scrolls the pages as little as it takes to see where somebody writes, or until that line is the first. */
export function showCaret(asFirst = false): void {
  const selection = getSelection();
  if (!selection?.focusNode) return;
  const column = letterColumn();
  const caret = caretBox(selection.focusNode, selection.focusOffset);
  const seen = column.getBoundingClientRect();
  const above = caret.top - seen.top - CARET_ROOM;
  const below = caret.bottom - seen.bottom + CARET_ROOM;
  const top = asFirst || above < 0 ? above : Math.max(0, below);
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
  if (top) column.scrollBy({ top, behavior: isCalm ? 'instant' : 'smooth' });
}

/** The line stands a little off the edge. */
const CARET_ROOM = 24;

function caretBox(node: Node, offset: number): DOMRect {
  const range = document.createRange();
  range.setStart(node, offset);
  const box = range.getBoundingClientRect();
  if (box.height) return box;
  const near = node instanceof Element ? (node.childNodes[offset] ?? node.lastChild ?? node) : node.parentElement!;
  return (near instanceof Element ? near : near.parentElement!).getBoundingClientRect();
}
