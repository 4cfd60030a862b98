// Pictures under somebody's hand: dragged to another place in the text, or drawn larger by their corner or between two fingers.
import { isLayoutMenuOpen } from '#page/files/picture-layout.ts';
import { follow } from '#ui/gesture.ts';
import { pictureWidth } from '../rules/wrap.ts';
import { changedAround, partAround } from '../text/editor.ts';
import { boxAround, placeAt } from './picture-box.ts';
import { composePictureCap, syncComposePictureTools } from './selected-picture.ts';

/** A press that goes no further is a click. */
const SLACK = 6;
/** Ends what the last press does with a picture, and changes nothing. */
let letGo = (): void => {};

/** Takes the press of a picture or of its corner. */
export function onPicturePress(press: PointerEvent): void {
  const target = press.target as Element;
  const box = boxAround(target);
  const picture = box?.querySelector('img');
  if (!box || !picture || press.button !== 0) return;
  press.preventDefault();
  if (target.closest('.compose-inline-image-remove')) return;
  const isResized = !!target.closest('.compose-inline-image-resize');
  if (isResized || press.pointerType !== 'touch') box.focus({ preventScroll: true });
  if (isResized) resize(press, box, picture);
  else move(press, box);
}

function resize(press: PointerEvent, box: HTMLElement, picture: HTMLImageElement): void {
  const { width } = picture.getBoundingClientRect();
  letGo = follow(press, press.target as HTMLElement, {
    move: ({ x }) => setPictureWidth(picture, pictureWidth(width + x, composePictureCap(box))),
    end() {
      syncComposePictureTools();
      changedAround(box);
    },
  });
}

export function setPictureWidth(picture: HTMLImageElement, width: number): void {
  picture.style.width = `${width}px`;
  picture.style.maxWidth = '';
  picture.parentElement!.style.maxWidth = '';
}

function move(press: PointerEvent, box: HTMLElement): void {
  let isMoving = false;
  letGo = follow(press, box, {
    slack: SLACK,
    move() {
      if (isLayoutMenuOpen()) return;
      isMoving = true;
      box.classList.add('is-moving');
    },
    end({ event }, isTaken) {
      const place = isMoving && !isTaken ? placeFor(box, event) : undefined;
      box.classList.remove('is-moving');
      place?.insertNode(box);
      // An element that is moved loses the focus, and a finger that did not scroll selects it only now.
      if (!isTaken && !isLayoutMenuOpen()) box.focus({ preventScroll: true });
      if (place) changedAround(box);
    },
  });
}

interface Spot {
  x: number;
  y: number;
}
/** The fingers that hold a picture, and the one that sizes it with them. */
const fingers = new Map<number, Spot & { box?: HTMLElement | null }>();
let pinch: { one: number; other: number; distance: number; width: number; picture: HTMLImageElement; box: HTMLElement } | undefined;

const between = (one: Spot, other: Spot): number => Math.hypot(one.x - other.x, one.y - other.y);

function touch(event: PointerEvent): void {
  if (event.pointerType !== 'touch') return;
  const spot = { x: event.clientX, y: event.clientY };
  const first = [...fingers].find(([pointer, { box }]) => pointer !== event.pointerId && box?.isConnected);
  const own = boxAround(event.target);
  if (own) fingers.set(event.pointerId, { ...spot, box: own });
  if (!first || pinch || !(event.target as Element).closest('#composeDialog')) return;
  const [one, { box, ...from }] = first;
  const picture = box!.querySelector('img');
  if (!picture) return;
  event.stopPropagation();
  event.preventDefault();
  letGo();
  // Whoever else follows the first finger lets go as well, such as the layout menu that waits for it.
  picture.dispatchEvent(new PointerEvent('pointercancel', { pointerId: one, pointerType: 'touch', bubbles: true }));
  fingers.set(one, { ...from, box });
  fingers.set(event.pointerId, { ...spot, box: own });
  pinch = { one, other: event.pointerId, distance: between(from, spot) || 1, width: picture.offsetWidth, picture, box: box! };
}

function draw({ pointerId, clientX, clientY }: PointerEvent): void {
  const finger = fingers.get(pointerId);
  if (!finger) return;
  Object.assign(finger, { x: clientX, y: clientY });
  if (!pinch || ![pinch.one, pinch.other].includes(pointerId)) return;
  const { one, other, distance, width, picture, box } = pinch;
  const wanted = (width * between(fingers.get(one)!, fingers.get(other)!)) / distance;
  setPictureWidth(picture, pictureWidth(wanted, composePictureCap(box)));
}

function lift({ pointerId }: PointerEvent): void {
  fingers.delete(pointerId);
  if (!pinch || ![pinch.one, pinch.other].includes(pointerId)) return;
  const { box } = pinch;
  pinch = undefined;
  syncComposePictureTools();
  changedAround(box);
}

/** Once for the page: a second finger, wherever it stands in the composer, sizes the picture under the first one. */
export function bindPicturePinch(): void {
  document.addEventListener('pointerdown', touch, { capture: true, passive: false });
  document.addEventListener('pointermove', draw, { capture: true, passive: true });
  for (const end of ['pointerup', 'pointercancel'] as const) document.addEventListener(end, lift, { capture: true, passive: true });
  // One finger would scroll.
  document
    .querySelector('.compose-document')!
    .addEventListener('touchstart', (event) => pinch && event.preventDefault(), { capture: true, passive: false });
}

/** Where a picture that is let go here would stand: among words, and not within itself. */
function placeFor(box: HTMLElement, { clientX, clientY }: PointerEvent): Range | undefined {
  // What lies under it counts.
  box.style.pointerEvents = 'none';
  const under = document.elementFromPoint(clientX, clientY);
  const place = placeAt(clientX, clientY);
  box.style.pointerEvents = '';
  const part = partAround(under);
  if (!part || !place || !part.contains(place.startContainer) || box.contains(place.startContainer)) return undefined;
  // A file goes with the message as long as its picture stands in the message's own text.
  return box.dataset.attachmentId && !part.matches('.compose-body') ? undefined : place;
}
