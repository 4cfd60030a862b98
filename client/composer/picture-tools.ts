// The tools for the selected picture, and what selects one.
import { click, type WiringRow } from '#page/wiring.ts';
import { $ } from './dom.ts';
import { changed, composeEditableContainers, ensureComposeWritingLine } from './editor.ts';
import { applyComposeWrap, boxAround, wrapOfBox } from './picture-box.ts';
import { anchorComposePicture } from './picture-lines.ts';
import { onPicturePress, setPictureWidth } from './picture-moves.ts';
import { removeComposeImage } from './pictures.ts';
import { widthAt, wrapNamed } from './rules/wrap.ts';
import { composePictureCap, selectComposeImage, selectedComposeImage, syncComposePictureTools } from './selected-picture.ts';

/** Changes the selected picture; without one there is nothing to change. */
function withSelected(change: (box: HTMLElement) => void): void {
  const box = selectedComposeImage();
  if (!box) return;
  change(box);
  const part = composeEditableContainers().find((one) => one.contains(box));
  if (part) changed(part);
}

const chooseWrap = (): void =>
  withSelected((box) => {
    const wrap = wrapNamed($('#composePictureWrap').value);
    anchorComposePicture(box, wrap);
    applyComposeWrap(box, wrap, wrapOfBox(box).side);
    ensureComposeWritingLine();
    syncComposePictureTools();
  });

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

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

/** With a picture selected, Delete takes it out, and writing goes on without it. */
function onKey(event: KeyboardEvent): void {
  const box = selectedComposeImage();
  if (!box || MODIFIERS.has(event.key) || !(event.target as Element).closest('.compose-document')) return;
  if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    event.stopPropagation();
    removeComposeImage(box);
  } else if (event.target !== box) selectComposeImage(null);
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
  { control: '#composePictureWrap', event: 'change', action: chooseWrap },
  click('#composePictureSide', changeSide),
  { control: '#composePictureSize', event: 'input', action: changeSize },
  click('#composePictureRemove', () => withSelected(removeComposeImage)),
];
