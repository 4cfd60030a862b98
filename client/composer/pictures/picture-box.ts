// A picture in the text stands in a box that the caret takes as one character. Its controls are no part of the message.
import './pictures.css';
import { caretAt } from '#ui/caret-at.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { isFloating, type Side, type Wrap, wrapLayout, wrapNamed, wrapOf } from '../rules/wrap.ts';

export const PICTURE_BOX = '.compose-inline-image';
const CONTROLS = '.compose-inline-image-resize, .compose-inline-image-wrap-select, .compose-inline-image-remove';

export function removeControls(root: Element): void {
  for (const control of root.querySelectorAll(CONTROLS)) control.remove();
}
export const isControl = (element: Element): boolean => element.matches(CONTROLS);

export const boxAround = (place: EventTarget | null): HTMLElement | null =>
  place instanceof Element ? place.closest<HTMLElement>(PICTURE_BOX) : null;

/** The caret's place under a point. A picture is one character: over it, that is the place behind it. */
export function placeAt(x: number, y: number): Range | undefined {
  const place = caretAt(x, y);
  const within = place?.startContainer;
  const box = boxAround(within instanceof Element ? within : (within?.parentElement ?? null));
  if (place && box) {
    place.setStartAfter(box);
    place.collapse(true);
  }
  return place;
}

/** How a picture stands among the words, and at which side of them. */
export const wrapOfBox = ({ dataset }: HTMLElement): { wrap: Wrap; side: Side } => ({
  wrap: wrapNamed(dataset.wrap),
  side: dataset.side === 'right' ? 'right' : 'left',
});

export function applyComposeWrap(box: HTMLElement, wrap: Wrap, side: Side = 'left'): void {
  const looks = wrapLayout(wrap, side);
  Object.assign(box.style, looks.box);
  const picture = box.querySelector('img');
  if (picture) Object.assign(picture.style, looks.picture);
  Object.assign(box.dataset, { wrap, side });
}

const LABEL = 'Picture: drag to move, drag its lower right corner to resize; Remove is in the writing tools';

/** Makes a box of a span that holds a picture. The picture's own style says how it stands, so that one that was kept stays as it was. */
export function bindComposeImageControls(box: HTMLElement, picture: HTMLImageElement): void {
  // The box keeps to the picture's width, so that its handles stand at the picture's corners. With `:has([style])` in the sheet, browsers
  // would style whole rooms anew at each style that a script sets.
  box.style.maxWidth = picture.style.maxWidth === '480px' ? 'min(100%, 480px)' : '';
  removeControls(box);
  box.contentEditable = 'false';
  box.tabIndex = 0;
  box.ariaLabel = LABEL;
  box.append(
    h('span', { class: 'compose-inline-image-resize', 'aria-hidden': 'true' }),
    h(
      'button',
      { class: 'compose-inline-image-remove', type: 'button', contenteditable: 'false', title: 'Remove', 'aria-label': 'Remove' },
      icon('i-x'),
    ),
  );
  picture.draggable = false;
  const { wrap, side } = wrapOf(picture.style);
  applyComposeWrap(box, wrap, side);
}

export const floats = (box: HTMLElement): boolean => isFloating(box.dataset.wrap);
