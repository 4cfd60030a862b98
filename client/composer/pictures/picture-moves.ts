// Pictures under somebody's hand: dragged to another place in the text, or drawn larger by their corner.
import { isLayoutMenuOpen } from '#page/picture-layout.ts';
import { caretAt } from '#ui/caret-at.ts';
import { follow } from '#ui/gesture.ts';
import { pictureWidth } from '../rules/wrap.ts';
import { changed, composeEditableContainers } from '../text/editor.ts';
import { boxAround } from './picture-box.ts';
import { composePictureCap, syncComposePictureTools } from './selected-picture.ts';

/** A press that goes no further is a click. */
const SLACK = 6;

/** Takes the press of a picture or of its corner. */
export function onPicturePress(press: PointerEvent): void {
  const target = press.target as Element;
  const box = boxAround(target);
  const picture = box?.querySelector('img');
  if (!box || !picture || press.button !== 0) return;
  press.preventDefault();
  if (target.closest('.compose-inline-image-remove')) return;
  box.focus({ preventScroll: true });
  if (target.closest('.compose-inline-image-resize')) resize(press, box, picture);
  else move(press, box);
}

function resize(press: PointerEvent, box: HTMLElement, picture: HTMLImageElement): void {
  const { width } = picture.getBoundingClientRect();
  follow(press, press.target as HTMLElement, {
    move: ({ x }) => setPictureWidth(picture, pictureWidth(width + x, composePictureCap(box))),
    end() {
      syncComposePictureTools();
      tellText(box);
    },
  });
}

export function setPictureWidth(picture: HTMLImageElement, width: number): void {
  picture.style.width = `${width}px`;
  picture.style.maxWidth = '';
}

function move(press: PointerEvent, box: HTMLElement): void {
  let isMoving = false;
  follow(press, box, {
    slack: SLACK,
    move() {
      if (isLayoutMenuOpen()) return;
      isMoving = true;
      box.classList.add('is-moving');
    },
    end({ event }, isTaken) {
      const place = isMoving && !isTaken ? placeFor(box, event) : undefined;
      box.classList.remove('is-moving');
      if (!place) return;
      place.insertNode(box);
      // An element that is moved loses the focus.
      box.focus({ preventScroll: true });
      tellText(box);
    },
  });
}

/** Where a picture that is let go here would stand: among words, and not within itself. */
function placeFor(box: HTMLElement, { clientX, clientY }: PointerEvent): Range | undefined {
  // What lies under it counts.
  box.style.pointerEvents = 'none';
  const under = document.elementFromPoint(clientX, clientY);
  const place = caretAt(clientX, clientY);
  box.style.pointerEvents = '';
  const part = composeEditableContainers().find((one) => one.contains(under));
  if (!part || !place || !part.contains(place.startContainer) || box.contains(place.startContainer)) return undefined;
  // A file goes with the message as long as its picture stands in the message's own text.
  return box.dataset.attachmentId && !part.matches('.compose-body') ? undefined : place;
}

function tellText(box: HTMLElement): void {
  const part = composeEditableContainers().find((one) => one.contains(box));
  if (part) changed(part);
}
