// The tools for the selected picture, and what selects one.
import { bindLayoutMenu, type LayoutState } from '#page/picture-layout.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { $ } from '../dom.ts';
import { widthAt, wrapNamed } from '../rules/wrap.ts';
import { changedAround, ensureComposeWritingLine, partAround, putComposeCaret, returnToWriting, selectRange } from '../text/editor.ts';
import { takeOut } from './picture-beside.ts';
import { applyComposeWrap, boxAround, floats, PICTURE_BOX, wrapOfBox } from './picture-box.ts';
import { anchorComposePicture } from './picture-lines.ts';
import { onPicturePress, setPictureWidth } from './picture-moves.ts';
import { removeComposeImage, wordsBeside, writeBefore, writeBehind } from './pictures.ts';
import { composePictureCap, selectComposeImage, selectedComposeImage, syncComposePictureTools } from './selected-picture.ts';

/** Changes the selected picture; without one there is nothing to change. */
function withSelected(change: (box: HTMLElement) => void): void {
  const box = selectedComposeImage();
  if (!box) return;
  change(box);
  changedAround(box);
}

const chooseWrap = (): void =>
  withSelected((box) => {
    const wrap = wrapNamed($('#composePictureWrap').value);
    anchorComposePicture(box, wrap);
    applyComposeWrap(box, wrap, wrapOfBox(box).side);
    ensureComposeWritingLine();
    syncComposePictureTools();
  });

/** One that is moved would lose the keyboard. */
const goOnAtPicture = (): void => selectedComposeImage()?.focus({ preventScroll: true });
const afterWrap = afterChoice($('#composePictureWrap'), goOnAtPicture);
const afterSize = afterChoice($('#composePictureSize'), goOnAtPicture);

const changeSide = (): void =>
  withSelected((box) => {
    const { wrap, side } = wrapOfBox(box);
    applyComposeWrap(box, wrap, side === 'right' ? 'left' : 'right');
  });

const changeSize = (): void =>
  withSelected((box) => {
    const picture = box.querySelector('img');
    if (picture) setPictureWidth(picture, widthAt(Number($('#composePictureSize').value), composePictureCap(box)));
  });

/** A click on the page beside or below the words writes on at their end. */
function onPageClick({ target, currentTarget }: Event): void {
  const box = boxAround(target);
  if (box && (target as Element).closest('.compose-inline-image-remove')) takeOut(box);
  if (target !== currentTarget) return;
  const editor = $('#composeBodyEditor');
  editor.focus({ preventScroll: true });
  putComposeCaret(editor.lastElementChild ?? editor);
}

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

/** With a picture selected, Delete takes it out, and writing goes on without it. */
function onKey(event: KeyboardEvent): void {
  const box = selectedComposeImage();
  if (!box || MODIFIERS.has(event.key) || !(event.target as Element).closest('.compose-document')) return;
  if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    event.stopPropagation();
    removeComposeImage(box);
  } else if (event.key === 'Escape') {
    // The next one is for the composer.
    event.preventDefault();
    event.stopPropagation();
    selectComposeImage(null);
    returnToWriting();
  } else if (event.target !== box) selectComposeImage(null);
  else writeBeside(box, event);
}

const LEADS_BACK = /(?:Left|Up|Home)$/;

/** Whoever writes on or pastes with a picture selected does so behind it; the arrows lead to either side of it. Ctrl+A selects the text. */
function writeBeside(box: HTMLElement, event: KeyboardEvent): void {
  const { key } = event;
  const isCommand = event.ctrlKey || event.metaKey || event.altKey;
  const leads = /^(?:Arrow|Home|End|Page)/.test(key);
  // Firefox and Safari would cut the words that were selected before.
  if (isCommand && key.toLowerCase() === 'x') event.preventDefault();
  if (!leads && (isCommand ? !/^[av]$/i.test(key) : key !== 'Enter' && key.length > 1)) return;
  if (key.startsWith('Arrow') && !isCommand) event.preventDefault();
  selectComposeImage(null);
  const isFarKey = /(?:Up|Down|Home|End)$/.test(key) || (key === 'ArrowLeft' && isOutOfLine(box));
  const goesFar = key.startsWith('Page') || (isCommand && isFarKey);
  const selectsBack = event.shiftKey && LEADS_BACK.test(key);
  if (isCommand && key.toLowerCase() === 'a') selectTextAround(box);
  else if (goesFar && !selectsBack) goFar(box, event);
  else if (goesFar || /^Arrow(?:Left|Up)$/.test(key)) writeBefore(pastPictures(box, 'previousSibling', isOutOfLine).last);
  else if (key === 'Home' && box.dataset.wrap === 'inline') {
    const { last, next } = pastPictures(box, 'previousSibling');
    writeBefore(last);
    // Right beside a picture, Firefox would go into it.
    if (next) putComposeCaret(next);
    else event.preventDefault();
  } else {
    const { last, next } = pastPictures(box, 'nextSibling', (...both) => key === 'End' || isOutOfLine(...both));
    writeBehind(last);
    // Where the line ends or begins there, Chromium and Safari would go to another line, and Firefox into the picture.
    const isThere = key === 'End' ? !next : key === 'Home' && !pastPictures(box, 'previousSibling').next;
    if (isThere) event.preventDefault();
  }
}

/** The browser does so itself with Ctrl+A, but between two pictures Chromium and Safari would find the whole page. */
function selectTextAround(box: HTMLElement): void {
  const text = partAround(box);
  text?.focus({ preventScroll: true });
  if (text) getSelection()?.selectAllChildren(text);
}

/** From the nearest words the browser goes on by itself, such as to the end of the text. Past the last picture on that way there may be none. */
function goFar(box: HTMLElement, event: KeyboardEvent): void {
  const text = partAround(box)!;
  const pictures = [...text.querySelectorAll<HTMLElement>(PICTURE_BOX)];
  const isBack = LEADS_BACK.test(event.key);
  const outermost = (isBack ? pictures[0] : pictures.at(-1))!;
  const onward = wordsBeside(/^(?:Home|End)$/.test(event.key) ? outermost : box, isBack ? 'previousNode' : 'nextNode');
  // A text that begins with a picture at its side has its first words beside it.
  const words = onward ?? (isBack && floats(outermost) ? wordsBeside(outermost, 'nextNode') : undefined);
  text.focus({ preventScroll: true });
  if (words) {
    // With Shift the selection begins at the picture. Between two pictures there is no place for that: there it begins at the words.
    if (event.shiftKey) words.setStartBefore(box);
    selectRange(words);
  } else {
    event.preventDefault();
    if (isBack) writeBefore(outermost);
    else writeBehind(outermost);
  }
}

/** Between two pictures there is a place for words only where both stand in the line. */
const isOutOfLine = (...pictures: HTMLElement[]): boolean => pictures.some(({ dataset }) => dataset.wrap !== 'inline');

/** The last of the pictures that stand side by side, and what comes next in their line. Browsers leave empty texts between them. */
function pastPictures(box: HTMLElement, way: 'previousSibling' | 'nextSibling', goesOn = (..._: HTMLElement[]): boolean => true) {
  let last = box;
  let next = box[way];
  while (next && (next instanceof Text ? !next.data : next instanceof HTMLElement && boxAround(next) === next && goesOn(last, next))) {
    if (next instanceof HTMLElement) last = next;
    next = next[way];
  }
  return { last, next: next?.nodeName === 'BR' ? null : next };
}

/** What the layouts of letters mean for a mail. */
const EMAIL_ONLY = {
  move: 'text',
  disabled: ['behind', 'front', 'text', 'page'],
  note: 'In an email a picture stands with its text. Behind, In front of text and a fixed place on the page are for letters.',
} satisfies Partial<LayoutState>;

/** Once for the page: the layout menu of every picture. */
export function bindPictureLayout(): void {
  bindLayoutMenu(document.querySelector<HTMLElement>('.compose-document')!, {
    selector: PICTURE_BOX,
    state: (box) => ({ ...EMAIL_ONLY, wrap: wrapOfBox(box).wrap }),
    pick(box, value) {
      box.focus({ preventScroll: true });
      selectComposeImage(box);
      $('#composePictureWrap').value = value;
      chooseWrap();
      box.focus({ preventScroll: true });
    },
  });
}

/** Once for the page: a picture is selected by a press or by the focus that enters it. */
export function bindPictureSelection(): void {
  const capture = { capture: true };
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!(target as Element).closest?.('#composeToolbar')) selectComposeImage(boxAround(target));
    },
    capture,
  );
  document.addEventListener('focusin', ({ target }) => {
    const box = boxAround(target);
    if (box) selectComposeImage(box);
  });
  document.addEventListener('keydown', onKey, capture);
}

export const pictureControls: readonly WiringRow[] = [
  { control: '.compose-document', event: 'pointerdown', action: (event) => onPicturePress(event as PointerEvent) },
  click('.compose-document', onPageClick),
  {
    control: '#composePictureWrap',
    event: 'change',
    action() {
      chooseWrap();
      afterWrap();
    },
  },
  click('#composePictureSide', changeSide),
  { control: '#composePictureSize', event: 'input', action: changeSize },
  { control: '#composePictureSize', event: 'change', action: afterSize },
  click('#composePictureRemove', () => withSelected(removeComposeImage)),
];
