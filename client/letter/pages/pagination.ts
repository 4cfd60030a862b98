// Keeps the pages in order while somebody writes. A pass goes through them once, from the first that changed on; in a long letter it
// does the pages at hand at once and the rest a few at a time, so that no letter of a word waits for page 100.

import { state } from '../state.ts';
import { settleDirections } from '../writing/directions.ts';
import { type SavedSelection, saveSelection } from '../writing/saved-selection.ts';
import {
  bodyAround,
  rememberedSelection,
  rememberLetterSelection,
  rememberSaved,
  restoreLetterDocumentSelection,
  withinBlocks,
} from '../writing/selection.ts';
import { chooseWholeLetter, isWholeLetterChosen } from '../writing/whole-letter.ts';
import { updateLetterFooterMeta } from './footer.ts';
import {
  type FlowingPages,
  isUnused,
  keepOnlyLine,
  liftBlocksOutOfParagraphs,
  overflows,
  pullIntoPage,
  pushPageOverflow,
  wrapLooseLetterText,
} from './page-flow.ts';
import {
  applyLetterPageBackground,
  emptyParagraph,
  ensureLetterPageBody,
  insertLetterPages,
  isSoleAutoPlaceholder,
  letterColumn,
  letterPageBodies,
  pageOf,
  pruneEmptyTrailingLetterPages,
} from './pages.ts';
import { matchPieces, rejoinLetterSplitsWithin, tidySplitMarks } from './split-join.ts';

/** The pages are put in order once nothing has changed for so long. */
const REST_MS = 220;
/** Of the first frame a pass takes no more; while nobody writes on, each further part may take twice as long. */
const SLICE_MS = 6;
const LONGEST_SLICE_MS = 48;
let slice = SLICE_MS;

let letterRepaginating = false;
let letterRepaginateTimer = 0;
let letterRepaginateFrame = 0;
let letterMutationObserver: MutationObserver | undefined;

/** The pages that a pass has to look at. */
const changed = new Set<Element>();
/** How high a page was when it was last put in order: its letterhead may have given it another shape since. */
const heights = new WeakMap<Element, number>();
/** The paragraphs in which somebody wrote since then. */
const written = new Set<Node>();
/** Nothing is cut or joined around a character that is still being put together, as in Japanese or with an accent. */
let composing = false;

/** All pages are put in order soon, since something changed what their lines take up. */
export function scheduleLetterRepagination(): void {
  for (const body of letterPageBodies()) changed.add(body);
  repaginateSoon();
}

/** The pages that changed are put in order once they rest. */
export function repaginateSoon(): void {
  slice = SLICE_MS;
  clearTimeout(letterRepaginateTimer);
  letterRepaginateTimer = window.setTimeout(paginateChanged, REST_MS);
}

/** Before the next picture is drawn: what was typed ran over the end of its page. */
export function repaginateNextFrame(): void {
  if (letterRepaginateFrame) return;
  letterRepaginateFrame = requestAnimationFrame(() => {
    letterRepaginateFrame = 0;
    paginateChanged();
  });
}

/** Puts the pages in order now. */
export function flushLetterRepagination(): void {
  clearTimeout(letterRepaginateTimer);
  repaginateLetterDocument();
}

/** Puts all pages in order now, as when their content was replaced. */
export function repaginateLetterDocument(): void {
  for (const body of letterPageBodies()) changed.add(body);
  paginate(Number.POSITIVE_INFINITY);
}

function paginateChanged(): void {
  clearTimeout(letterRepaginateTimer);
  const isDone = paginate(performance.now() + slice);
  slice = isDone ? SLICE_MS : Math.min(2 * slice, LONGEST_SLICE_MS);
  if (!isDone) repaginateNextFrame();
}

/** Until the character is whole, its page may run over its end in sight of everybody. */
export function composeLetter(body: HTMLElement, running: boolean): void {
  if (composing === running) return;
  composing = running;
  body.classList.toggle('composing', running);
  if (!running) repaginateNextFrame();
}

/** One pass; false when it stopped at `until` with pages still to do. */
function paginate(until: number): boolean {
  if (letterRepaginating || composing) return true;
  letterRepaginating = true;
  noteChanges(letterMutationObserver?.takeRecords() ?? []);
  const focused = bodyAround(document.activeElement);
  const selected = focused ? saveSelection() : rememberedSelection();
  const saved = selected && { ...withinBlocks(selected), live: !!focused };
  const isWhole = !!focused && isWholeLetterChosen();
  let isDone = true;
  try {
    isDone = passPages(until, saved);
    if (isDone) pruneEmptyTrailingLetterPages(focused && saved && bodyAround(saved.startContainer)?.parentElement);
  } finally {
    letterRepaginating = false;
  }
  const moved = isDone && state.letterLayout?.place();
  letterMutationObserver?.takeRecords();
  if (moved) scheduleLetterRepagination();
  // Words of its first page may stand on the next one now.
  if (isWhole && chooseWholeLetter()) rememberLetterSelection();
  else if (saved && focused) restoreLetterDocumentSelection(saved, focused);
  else if (saved) rememberSaved(saved);
  updateLetterFooterMeta();
  return isDone;
}

function flowingPages(): FlowingPages {
  const bodies = letterPageBodies();
  const show = (index: number): void => void applyLetterPageBackground(pageOf(bodies[index]!), index).catch(() => {});
  return {
    bodies,
    ensure(index) {
      if (!bodies[index]) {
        bodies[index] = ensureLetterPageBody(index);
        show(index);
      }
      changed.add(bodies[index]);
      return bodies[index];
    },
    insert(index, count) {
      const added = insertLetterPages(index, count);
      bodies.splice(index + 1, 0, ...added);
      for (const body of added) changed.add(body);
      for (let later = index + 1; later < bodies.length; later += 1) show(later);
    },
  };
}

function passPages(until: number, saved?: SavedSelection): boolean {
  const pages = flowingPages();
  const { bodies } = pages;
  for (const body of bodies) if (heights.get(body) !== body.clientHeight) changed.add(body);
  for (const [index, body] of bodies.entries()) {
    if (!changed.has(body)) continue;
    fillPage(pages, index, saved);
    changed.delete(body);
    heights.set(body, body.clientHeight);
    if (performance.now() > until && changed.size > 0) return false;
  }
  changed.clear();
  written.clear();
  return true;
}

/** Brings one page in order with the next one. */
function fillPage(pages: FlowingPages, index: number, saved?: SavedSelection): void {
  const { bodies } = pages;
  const body = bodies[index]!;
  const next = bodies[index + 1];
  putIntoBlocks(body, saved);
  settleDirections(body.children);
  tidySplitMarks(body);
  matchPieces(body, textAfter(bodies, index));
  const tail = next?.firstElementChild;
  let again = written.has(body.lastElementChild!) || (!!tail && written.has(tail));
  while (!overflows(body)) {
    const from = sourceFor(bodies, index, saved);
    const source = bodies[from];
    if (source) putIntoBlocks(source, saved);
    if (!source || !pullIntoPage(body, source, from < state.letterReservedPages, saved, again)) break;
    if (source.hasChildNodes()) keepOnlyLine(source);
    else source.append(emptyParagraph());
    for (const page of bodies.slice(index + 1, from + 1)) changed.add(page);
    again = false;
  }
  pushPageOverflow(pages, index, saved);
  if (!body.hasChildNodes()) body.append(emptyParagraph());
  matchPieces(body, textAfter(bodies, index));
}

/** Only whole blocks go from page to page. */
function putIntoBlocks(body: HTMLElement, saved?: SavedSelection): void {
  wrapLooseLetterText(body);
  liftBlocksOutOfParagraphs(body);
  rejoinLetterSplitsWithin(body, saved);
}

/** The page that this one takes text from: the next one, or a later one when those between were emptied. A letterhead's own page stays. */
function sourceFor(bodies: readonly HTMLElement[], index: number, saved?: SavedSelection): number {
  let from = index + 1;
  while (from >= state.letterReservedPages && from < bodies.length && isUnused(bodies[from]!, saved)) from += 1;
  return from;
}

/** The next page with any text: in the middle of a pass the one between may have been emptied. */
function textAfter(bodies: readonly HTMLElement[], index: number): HTMLElement | undefined {
  for (let page = index + 1; page < bodies.length; page += 1) if (!isSoleAutoPlaceholder(bodies[page]!)) return bodies[page];
  return undefined;
}

function noteChanges(records: readonly MutationRecord[]): boolean {
  let any = false;
  for (const { target } of records) {
    const body = bodyAround(target);
    if (!body) continue;
    any = true;
    changed.add(body);
    // The page before may have room for it now.
    const before = pageOf(body).previousElementSibling?.querySelector('.letter-page-body');
    if (before) changed.add(before);
    let block: Node | null = target;
    while (block && block.parentNode !== body) block = block.parentNode;
    if (block) written.add(block);
  }
  return any;
}

/** Follows every change of the pages' texts, whoever makes it. */
export function observeLetterPagesForRepagination(): void {
  if (letterMutationObserver) return;
  letterMutationObserver = new MutationObserver((records) => {
    if (noteChanges(records)) repaginateSoon();
  });
  letterMutationObserver.observe(letterColumn(), { childList: true, characterData: true, subtree: true });
}
