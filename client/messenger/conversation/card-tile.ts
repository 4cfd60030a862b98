// A business card among the pictures of a message. It stands still, and is turned by hand.

import { whenBroken } from '#page/files/second-try.ts';
import { follow } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { chatPlace } from '../place.ts';
import { mediaAddress } from '../rules/message-text.ts';
import type { AlbumEntry } from './album.ts';
import { holdPlace } from './natural-size.ts';

/** A press that moves less turns the card over. */
const PULL = 6;
const DEGREES = 0.6;
const HALF = 180;

export function cardTile(tile: HTMLElement, { message, attachment, index, address }: AlbumEntry): void {
  if (attachment.faces?.length !== 2) {
    tile.append(stillPicture(tile, address));
    return;
  }
  const side = (face: number, alt: string): HTMLImageElement =>
    h('img', { src: mediaAddress(message, index, chatPlace(), `/face/${face}`), alt, draggable: 'false', loading: 'lazy' });
  const front = side(0, 'Front');
  holdPlace(tile, front, address);
  const card = h('span', { class: 'chat-card-sides' }, front, side(1, 'Back'));
  tile.append(card);
  letTurn(tile, card);
}

function letTurn(tile: HTMLElement, card: HTMLElement): void {
  let angle = 0;
  const turn = (to: number, isHeld: boolean): void => {
    card.classList.toggle('is-held', isHeld);
    card.style.transform = `rotateY(${to}deg)`;
  };
  tile.addEventListener('pointerdown', (press) => {
    if (press.button !== 0) return;
    const from = angle;
    let farthest = 0;
    follow(press, tile, {
      move({ x }) {
        farthest = Math.max(farthest, Math.abs(x));
        if (farthest < PULL) return;
        angle = from + DEGREES * x;
        turn(angle, true);
      },
      end(_, isTaken) {
        angle = Math.round(angle / HALF) * HALF + (farthest < PULL && !isTaken ? HALF : 0);
        turn(angle, false);
      },
    });
  });
  tile.addEventListener('click', ({ detail }) => {
    // The keyboard pressed it.
    if (detail > 0) return;
    angle += HALF;
    turn(angle, false);
  });
}

/** The first picture of a moving one. */
function stillPicture(tile: HTMLElement, address: string): HTMLElement {
  const surface = h('canvas', { role: 'img', 'aria-label': 'Front' });
  const picture = new Image();
  holdPlace(tile, picture, address);
  picture.addEventListener('load', () => {
    Object.assign(surface, { width: picture.naturalWidth, height: picture.naturalHeight });
    surface.getContext('2d')?.drawImage(picture, 0, 0);
  });
  picture.src = address;
  // It stands in no page, which would bring it again.
  whenBroken(picture);
  return surface;
}
