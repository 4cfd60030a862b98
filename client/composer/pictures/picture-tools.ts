// The tools for the selected picture, and what selects one.
import { bindLayoutMenu, type LayoutState } from '#page/files/picture-layout.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { $ } from '../dom.ts';
import { widthAt, wrapNamed } from '../rules/wrap.ts';
import { changedAround, ensureComposeWritingLine, putComposeCaret } from '../text/editor.ts';
import { takeOut } from './picture-beside.ts';
import { applyComposeWrap, boxAround, PICTURE_BOX, wrapOfBox } from './picture-box.ts';
import { onPictureKey } from './picture-keys.ts';
import { anchorComposePicture } from './picture-lines.ts';
import { onPicturePress, setPictureWidth } from './picture-moves.ts';
import { removeComposeImage } from './pictures.ts';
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

/** Once for the page: a picture is selected by a press or by the focus that enters it. A finger may only scroll, until it is lifted. */
export function bindPictureSelection(): void {
  const capture = { capture: true };
  document.addEventListener(
    'pointerdown',
    ({ target, pointerType }) => {
      const box = boxAround(target);
      if ((box && pointerType === 'touch') || (target as Element).closest?.('#composeToolbar')) return;
      selectComposeImage(box);
    },
    capture,
  );
  document.addEventListener('focusin', ({ target }) => {
    const box = boxAround(target);
    if (box) selectComposeImage(box);
  });
  document.addEventListener('keydown', onPictureKey, capture);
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
