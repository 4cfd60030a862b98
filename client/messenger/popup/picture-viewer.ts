// Pictures, one at a time: turned over with arrows, zoomed with two fingers, a double tap or the wheel.
import { h } from '#ui/h.ts';
import type { AlbumEntry } from '../conversation/album.ts';
import { zoomed } from '../rules/popup-geometry.ts';
import { styled } from './outer-page.ts';
import { buttonOver, fitLarge, openLarge, shutOf } from './popup.ts';
import { fileAt } from './popup-menu.ts';

interface Point {
  x: number;
  y: number;
}
const DOUBLE_TAP = { ms: 320, apart: 30, zoom: 2.5 };
const TAP_STRAY = 10;
const WHEEL = 1.15;
const apart = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);

export function showPictures(pictures: readonly AlbumEntry[], start: number): void {
  const picture = styled(h('img', { draggable: 'false' }), { display: 'block', userSelect: 'none', transition: 'transform 0.12s' });
  // What is drawn on nothing, such as a signature, is to be read, and not the page below.
  styled(picture, { background: '#fff' });
  const node = h('div', {}, picture);
  let shown = start;
  let zoom = 1;
  let moved: Point = { x: 0, y: 0 };

  const zoomTo = (to: number): void => {
    zoom = zoomed(to);
    if (zoom === 1) moved = { x: 0, y: 0 };
    node.classList.toggle('is-zoomed', zoom > 1);
    styled(picture, {
      transform: zoom > 1 ? `translate(${moved.x}px, ${moved.y}px) scale(${zoom})` : '',
      cursor: zoom > 1 ? 'grabbing' : '',
    });
  };
  const show = (index: number): void => {
    shown = (index + pictures.length) % pictures.length;
    const { address, attachment } = pictures[shown]!;
    Object.assign(picture, { src: address, alt: attachment.name });
    zoomTo(1);
  };
  const fit = (): void => fitLarge(picture, picture.naturalWidth, picture.naturalHeight);
  picture.addEventListener('load', fit);

  node.append(shutOf(node));
  const middle = { top: 'calc(50% - 20px)' };
  if (pictures.length > 1)
    node.append(
      buttonOver('previous', 'Previous picture', { ...middle, left: '4px' }, () => show(shown - 1)),
      buttonOver('next', 'Next picture', { ...middle, right: '4px' }, () => show(shown + 1)),
    );
  const { page, signal } = openLarge(node, {
    label: 'Pictures',
    isTight: true,
    resize: fit,
    file: {
      blob: () => fileAt(pictures[shown]!.address, pictures[shown]!.attachment.contentType),
      name: () => pictures[shown]!.attachment.name || 'Picture',
      image: () => picture,
    },
    keys({ key }) {
      if (key === 'ArrowRight') show(shown + 1);
      if (key === 'ArrowLeft') show(shown - 1);
    },
  });
  show(start);

  node.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      zoomTo(event.deltaY < 0 ? zoom * WHEEL : zoom / WHEEL);
    },
    { passive: false },
  );

  const fingers = new Map<number, Point>();
  let pinch: { spread: number; zoom: number } | undefined;
  let pan: Point | undefined;
  let press: Point | undefined;
  let lastTap: (Point & { at: number }) | undefined;

  node.addEventListener('pointerdown', ({ target, pointerId, clientX: x, clientY: y }) => {
    if ((target as Element).closest('button')) return;
    fingers.set(pointerId, { x, y });
    const [first, second] = [...fingers.values()];
    pinch = second && { spread: Math.max(1, apart(first!, second)), zoom };
    press = second ? undefined : { x, y };
    pan = !second && zoom > 1 ? { x: x - moved.x, y: y - moved.y } : undefined;
  });
  // Heard on the page: while the popup is moved, the pointer belongs to its frame.
  const everywhere = { capture: true, signal };
  page.addEventListener(
    'pointermove',
    ({ pointerId, clientX: x, clientY: y }) => {
      if (!fingers.has(pointerId)) return;
      fingers.set(pointerId, { x, y });
      const [first, second] = [...fingers.values()];
      if (pinch && second) zoomTo((pinch.zoom * apart(first!, second)) / pinch.spread);
      else if (pan) {
        moved = { x: x - pan.x, y: y - pan.y };
        zoomTo(zoom);
      }
    },
    everywhere,
  );
  const lifted = ({ type, pointerId, clientX: x, clientY: y, timeStamp: at }: PointerEvent): void => {
    if (!fingers.delete(pointerId)) return;
    const isTap = type === 'pointerup' && press && apart(press, { x, y }) < TAP_STRAY;
    if (fingers.size < 2) pinch = undefined;
    if (fingers.size === 0) pan = undefined;
    press = undefined;
    if (!isTap) return;
    const isSecond = lastTap && at - lastTap.at < DOUBLE_TAP.ms && apart(lastTap, { x, y }) < DOUBLE_TAP.apart;
    lastTap = isSecond ? undefined : { x, y, at };
    if (isSecond) zoomTo(zoom > 1 ? 1 : DOUBLE_TAP.zoom);
  };
  page.addEventListener('pointerup', lifted, everywhere);
  page.addEventListener('pointercancel', lifted, everywhere);
}
